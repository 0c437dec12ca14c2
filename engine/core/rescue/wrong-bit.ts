// Mends data in which a single byte or bit is wrong, by the checksum that was saved with it.
import { crc32, inflate } from '#core/bytes/codecs.ts';
import { decodeXmlPart } from '#core/bytes/utf8-part.ts';
import { readableLength } from '#core/xml/readable.ts';
import { bitsThatGive, bitsThatKeepPlaces, flip } from './changed-bits.ts';
import { type InflatedSymbols, inflatedSymbols } from './deflate-symbols.ts';
import { wrongByte } from './wrong-byte.ts';

export interface CheckedData {
  /** 0 stored, 8 deflated. */
  readonly method: number;
  readonly data: Uint8Array;
  /** What it inflates to. */
  readonly size: number;
  readonly crc: number;
}

/** How many bytes trials may still inflate, whatever the number of damaged entries. */
export interface RepairBudget {
  inflatedBytes: number;
}

/** The bytes as they were saved, where one wrong byte of stored data or one wrong bit of deflated data explains the checksum. */
export function mendedData(entry: CheckedData, budget: RepairBudget): Uint8Array | undefined {
  if (entry.method === 8) return withoutWrongBit(entry, budget);
  if (entry.method !== 0 || entry.data.length !== entry.size) return undefined;
  const fix = wrongByte(entry.data, entry.crc);
  return fix && entry.data.with(fix.offset, fix.value);
}

/** Even a tiny trial takes its time. */
const leastCost = 4096;
/** Looking through more takes too much memory. */
const mostMended = 64 * 1024 * 1024;

function withoutWrongBit({ data, size, crc }: CheckedData, budget: RepairBudget): Uint8Array | undefined {
  if (size === 0 || size > Math.min(mostMended, budget.inflatedBytes)) return undefined;
  const read = inflatedSymbols(data, size + 4096);
  const trial = data.slice();
  for (const bit of likelyBits(data, read, size, crc)) {
    budget.inflatedBytes -= Math.max(size, leastCost);
    if (budget.inflatedBytes < 0) return undefined;
    flip(trial, bit);
    const part = inflated(trial, size);
    if (part?.length === size && crc32(part) === crc) return part.slice();
    flip(trial, bit);
  }
  return undefined;
}

function inflated(data: Uint8Array, size: number): Uint8Array | undefined {
  try {
    return inflate(data, size);
  } catch {
    return undefined;
  }
}

/** The bits that may be the wrong one, those first that lie just before the place where the damage shows. */
function* likelyBits(data: Uint8Array, read: InflatedSymbols, size: number, crc: number): Iterable<number> {
  const { bytes, starts, places, isWhole } = read;
  if (isWhole && bytes.length === size) yield* bitsThatKeepPlaces(data, read, crc);
  const text = decodeXmlPart(bytes);
  const sound = utf8Length(text.slice(0, readableLength(text)));
  const next = places.findIndex(place => place > sound);
  // What can't be read may have begun within the last symbol, or in the codes of a block.
  const shown = next < 0 ? Math.min(data.length * 8, (starts.at(-1) ?? 0) + 4096) : starts[next]!;
  const isLikely = isWhole ? bitsThatGive(data, read, size - bytes.length) : undefined;
  for (let bit = shown - 1; bit >= 0; bit--) if (isLikely?.has(bit) ?? true) yield bit;
  for (let bit = shown; bit < data.length * 8; bit++) if (isLikely?.has(bit) ?? true) yield bit;
}

const utf8Length = (text: string) => new TextEncoder().encode(text).length;
