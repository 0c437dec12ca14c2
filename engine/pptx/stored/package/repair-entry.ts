// Marks the parts of a presentation that are damaged, and mends those in which a single byte or bit is wrong.
import { crc32 } from '#core/bytes/codecs.ts';
import { remembered } from '#core/lists/remembered.ts';
import { type CheckedData, mendedData, type RepairBudget } from '#core/rescue/wrong-bit.ts';
import { noteDamagedPart } from './damage-marks.ts';

/** The budget that a read of a package starts with: about a second of trials. */
export function newRepairBudget(): RepairBudget {
  return { inflatedBytes: 64 * 1024 * 1024 };
}

/**
 * Above this size a changed byte that fits the checksum may fit by chance: it stays, since it does no harm, but the
 * part still counts as damaged.
 */
const provenBytes = 160 * 1024;

/**
 * The bytes to keep for an entry that was inflated to `part`: the same when their checksum is right, else mended ones
 * where exactly one change makes it right. What isn't sound is marked.
 */
export function checkedPart(part: Uint8Array, entry: CheckedData, budget: RepairBudget): Uint8Array {
  if (crc32(part) === entry.crc) return part;
  const mended = mendedOnce(entry, budget);
  if (mended === undefined) {
    noteDamagedPart(part, 'damaged');
    return part;
  }
  const kept = mended.slice();
  noteDamagedPart(kept, kept.length > provenBytes ? 'damaged' : 'recovered');
  return kept;
}

const mendedIn = remembered((_: ArrayBufferLike): Map<string, Uint8Array | undefined> => new Map());

/** As `mendedData`; an entry that is read again is not searched again. */
function mendedOnce(entry: CheckedData, budget: RepairBudget): Uint8Array | undefined {
  const { data, crc, method } = entry;
  const known = mendedIn(data.buffer);
  const key = [data.byteOffset, data.length, crc, method].join(':');
  if (known.has(key)) return known.get(key);
  const mended = mendedData(entry, budget);
  // A later read may have the budget that is missing now.
  if (mended || budget.inflatedBytes >= entry.size) known.set(key, mended);
  return mended;
}
