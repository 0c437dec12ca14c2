// Inflates recovered entries within bounds: a small file must not fill the memory.
import { Inflate } from 'fflate';
import { crc32 } from '#core/bytes/crc32.ts';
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

const INFLATE_SLICE = 64 * 1024;

/** The entry's bytes, or nothing when they can't be used. Fails with `OverBudget` alone. */
export function entryContent(
  { data, method, flags, crc }: Omit<LocalEntry, 'name'>,
  budget: InflationBudget,
): Uint8Array | undefined {
  if (flags & 1 || (method !== 0 && method !== 8)) return undefined;
  let content: Uint8Array;
  try {
    content = method === 0 ? data.slice() : boundedInflate(data, budget);
  } catch (error) {
    if (error instanceof OverBudget) throw error;
    return undefined;
  }
  if (content.length > budget.entry) return undefined;
  if (content.length > budget.left) throw new OverBudget();
  budget.left -= content.length;
  return crc >= 0 && crc32(content) !== crc >>> 0 ? undefined : content;
}

/** Stops as soon as the output crosses one of the bounds. */
function boundedInflate(data: Uint8Array, budget: InflationBudget): Uint8Array {
  const pieces: Uint8Array[] = [];
  let size = 0;
  const inflate = new Inflate(piece => {
    size += piece.length;
    if (size > budget.left) throw new OverBudget();
    if (size > budget.entry) throw new Error('The part is larger than a repair holds.');
    pieces.push(piece);
  });
  for (let at = 0; at === 0 || at < data.length; at += INFLATE_SLICE) {
    inflate.push(data.subarray(at, at + INFLATE_SLICE), at + INFLATE_SLICE >= data.length);
  }
  const whole = new Uint8Array(size);
  let at = 0;
  for (const piece of pieces) {
    whole.set(piece, at);
    at += piece.length;
  }
  return whole;
}
