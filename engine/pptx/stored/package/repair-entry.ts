// Mends an entry in which a single byte or bit is wrong, by the checksum that was saved with it.
import { crc32 } from '#core/bytes/codecs.ts';
import { remembered } from '#core/lists/remembered.ts';
import type { ZipEntry } from '#core/zip/directory.ts';
import { noteDamagedPart } from './damage-marks.ts';

/** Inflates raw deflate data to at most `size` bytes; may fail. */
export type InflateEntry = (data: Uint8Array, size: number) => Uint8Array;

/** How many bytes the trials of one read may still inflate, whatever the number of damaged entries. */
export interface RepairBudget {
  inflatedBytes: number;
}

/** The budget that a read of a package starts with: about a second of trials. */
export function newRepairBudget(): RepairBudget {
  return { inflatedBytes: 64 * 1024 * 1024 };
}

/**
 * Above this size a changed byte that fits the checksum may fit by chance: it stays, since it does no harm, but the
 * part still counts as damaged.
 */
const provenBytes = 160 * 1024;

type Entry = Pick<ZipEntry, 'method' | 'data' | 'size' | 'crc'>;

/**
 * The bytes to keep for an entry that was inflated to `part`: the same when their checksum is right, else mended ones
 * where exactly one change makes it right. What isn't sound is marked.
 */
export function checkedPart(
  part: Uint8Array,
  entry: Entry,
  inflate: InflateEntry,
  budget: RepairBudget,
): Uint8Array {
  if (crc32(part) === entry.crc) return part;
  const mended = recoverDamagedEntryOnce(entry, inflate, budget);
  if (mended === undefined) {
    noteDamagedPart(part, 'damaged');
    return part;
  }
  const kept = mended.slice();
  noteDamagedPart(kept, kept.length > provenBytes ? 'damaged' : 'recovered');
  return kept;
}

const mendedIn = remembered((_: ArrayBufferLike): Map<string, Uint8Array | undefined> => new Map());

/** As `recoverDamagedEntry`; an entry that is read again is not searched again. */
function recoverDamagedEntryOnce(
  entry: Entry,
  inflate: InflateEntry,
  budget: RepairBudget,
): Uint8Array | undefined {
  const { data, crc, method } = entry;
  const known = mendedIn(data.buffer);
  const key = [data.byteOffset, data.length, crc, method].join(':');
  if (known.has(key)) return known.get(key);
  // A later read may have the budget that is missing now.
  if (method === 8 && trialCost(entry) > budget.inflatedBytes) return undefined;
  const mended = recoverDamagedEntry(entry, inflate, budget);
  known.set(key, mended);
  return mended;
}

/** The part's bytes as they were saved, where exactly one wrong byte or bit explains the checksum. */
function recoverDamagedEntry(
  entry: Entry,
  inflate: InflateEntry,
  budget: RepairBudget,
): Uint8Array | undefined {
  if (entry.method === 8) return recoverSingleDeflateBit(entry, inflate, budget);
  if (entry.method !== 0 || entry.data.length !== entry.size) return undefined;
  const fix = recoverSingleByte(entry.data, entry.crc);
  return fix && entry.data.with(fix.offset, fix.value);
}

/** One trial for each bit; even that of a tiny part takes its time. */
function trialCost({ data, size }: Entry): number {
  return data.length * 8 * Math.max(size, 4096);
}

/** Tries every flip of one bit of the compressed data. */
function recoverSingleDeflateBit(
  entry: Entry,
  inflate: InflateEntry,
  budget: RepairBudget,
): Uint8Array | undefined {
  const { data, size, crc } = entry;
  if (data.length === 0 || size === 0 || trialCost(entry) > budget.inflatedBytes) return undefined;
  budget.inflatedBytes -= trialCost(entry);
  const trial = data.slice();
  let fit: Uint8Array | undefined;
  for (let bit = 0; bit < data.length * 8; bit++) {
    const at = bit >> 3;
    trial[at] = data[at]! ^ (1 << (bit & 7));
    const part = attempt(() => inflate(trial, size));
    if (part?.length === size && crc32(part) === crc) {
      if (fit !== undefined) return undefined;
      fit = part.slice();
    }
    trial[at] = data[at]!;
  }
  return fit;
}

function attempt<T>(work: () => T): T | undefined {
  try {
    return work();
  } catch {
    return undefined;
  }
}

/** The one byte whose change gives the bytes the expected checksum; nothing when none or several do. */
function recoverSingleByte(
  data: Uint8Array,
  crc: number,
): { readonly offset: number; readonly value: number } | undefined {
  let syndrome = (crc32(data) ^ crc) >>> 0;
  if (syndrome === 0) return undefined;
  const { steps, byteOfTop } = crcSteps();
  let fix: { offset: number; value: number } | undefined;
  // What a wrong byte leaves in the checksum is carried on by every byte after it; this walks it back.
  for (let offset = data.length - 1; offset >= 0; offset--) {
    const error = byteOfTop[syndrome >>> 24]!;
    if (error !== 0 && steps[error] === syndrome) {
      if (fix !== undefined) return undefined;
      fix = { offset, value: data[offset]! ^ error };
    }
    syndrome = (((syndrome ^ steps[error]!) << 8) | error) >>> 0;
  }
  return fix !== undefined && crc32(data.with(fix.offset, fix.value)) === crc ? fix : undefined;
}

let made: { readonly steps: Uint32Array; readonly byteOfTop: Uint8Array } | undefined;

/** The checksum's step for each byte, and which byte's step has a given top byte. */
function crcSteps() {
  if (made === undefined) {
    const steps = Uint32Array.from({ length: 256 }, (_, byte) => {
      let step = byte;
      for (let bit = 0; bit < 8; bit++) step = step & 1 ? 0xedb88320 ^ (step >>> 1) : step >>> 1;
      return step >>> 0;
    });
    const byteOfTop = new Uint8Array(256);
    steps.forEach((step, byte) => {
      byteOfTop[step >>> 24] = byte;
    });
    made = { steps, byteOfTop };
  }
  return made;
}
