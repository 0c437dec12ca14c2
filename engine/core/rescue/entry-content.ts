// Inflates recovered entries within bounds: a small file must not fill the memory.
import { Inflate } from 'fflate';
import { crc32 } from '#core/bytes/crc32.ts';
import { joinArrays } from '#core/bytes/join-arrays.ts';
import type { LocalEntry } from './local-entries.ts';

export interface InflationBudget {
  /** What the whole package may still inflate to. */
  left: number;
  /** What one entry may inflate to. */
  readonly entry: number;
}

/** The package holds more than a repair may inflate: the repair as a whole ends. */
export class OverBudget extends Error {
  override name = 'OverBudget';
}

export interface EntryContent {
  readonly bytes: Uint8Array;
  /** These are the bytes that were saved. Else some are missing or wrong, from a place on that nobody knows. */
  readonly isSound: boolean;
}

const INFLATE_SLICE = 64 * 1024;
/** Everything of a slice is lost in which the damage lies. */
const SALVAGED_SLICE = 128;

/** What is left of the entry, or nothing when it can't be read at all. Fails with `OverBudget` alone. */
export function entryContent(
  { data, method, flags, crc }: Pick<LocalEntry, 'data' | 'method' | 'flags' | 'crc'>,
  budget: InflationBudget,
): EntryContent | undefined {
  if (flags & 1 || (method !== 0 && method !== 8)) return undefined;
  const whole = method === 0 ? data.slice() : boundedInflate(data, budget, INFLATE_SLICE);
  const bytes = whole ?? boundedInflate(data, budget, SALVAGED_SLICE, true);
  if (!bytes || bytes.length > budget.entry) return undefined;
  if (bytes.length > budget.left) throw new OverBudget();
  budget.left -= bytes.length;
  return { bytes, isSound: whole !== undefined && (crc < 0 || crc32(bytes) === crc >>> 0) };
}

/** Stops as soon as the output crosses one of the bounds. Nothing for damaged data, unless that is `salvaged`. */
function boundedInflate(
  data: Uint8Array,
  budget: InflationBudget,
  slice: number,
  salvaged = false,
): Uint8Array | undefined {
  const pieces: Uint8Array[] = [];
  let size = 0;
  const inflate = new Inflate(piece => {
    size += piece.length;
    if (size > budget.left) throw new OverBudget();
    if (size > budget.entry) throw new Error('The part is larger than a repair holds.');
    pieces.push(piece);
  });
  try {
    for (let at = 0; at === 0 || at < data.length; at += slice) {
      inflate.push(data.subarray(at, at + slice), at + slice >= data.length);
    }
  } catch (error) {
    if (error instanceof OverBudget) throw error;
    if (!salvaged || size > budget.entry) return undefined;
  }
  return joinArrays(pieces);
}
