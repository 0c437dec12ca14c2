// Inflates data and remembers where each letter or copy begins in it, so that one can ask what a changed bit would do.

/** The symbols by the next 15 bits: each with the number of its own bits in the lowest four. */
interface Codes {
  readonly letters: Uint16Array;
  readonly distances: Uint16Array;
}

/** A letter, a copy of earlier bytes, or the end of a block. */
export interface DeflateSymbol {
  /** The bit behind it. */
  end: number;
  /** How many bytes it gives: none at the end of a block. */
  length: number;
  /** How far back the copied bytes lie; 0 for a letter. */
  distance: number;
  letter: number;
}

export interface InflatedSymbols {
  /** What the data holds up to its end, or up to where it can't be read. */
  readonly bytes: Uint8Array;
  readonly isWhole: boolean;
  /** The first bit of each symbol, and where its bytes lie. */
  readonly starts: readonly number[];
  readonly places: readonly number[];
  readonly codes: readonly Codes[];
}

const longestCode = 15;
const endOfBlock = 256;

function bitsAt(data: Uint8Array, bit: number, count: number): number {
  const at = bit >> 3;
  const three = data[at]! | (data[at + 1]! << 8) | (data[at + 2]! << 16);
  return (three >>> (bit & 7)) & ((1 << count) - 1);
}

/** Every index that begins with a symbol's code leads to it. */
function codesOf(lengths: ArrayLike<number>): Uint16Array {
  const table = new Uint16Array(1 << longestCode);
  let code = 0;
  for (let length = 1; length <= longestCode; length++, code <<= 1) {
    for (let symbol = 0; symbol < lengths.length; symbol++) {
      if (lengths[symbol] !== length) continue;
      let first = 0;
      for (let bit = 0; bit < length; bit++) if (code & (1 << bit)) first |= 1 << (length - 1 - bit);
      for (let at = first; at < table.length; at += 1 << length) table[at] = (symbol << 4) | length;
      code++;
    }
  }
  return table;
}

const usual: Codes = {
  letters: codesOf(Array.from({ length: 288 }, (_, at) => (at < 144 ? 8 : at < 256 ? 9 : at < 280 ? 7 : 8))),
  distances: codesOf(new Uint8Array(30).fill(5)),
};

/** Reads the symbol that begins at this bit; false where there is none. */
export function readSymbol(data: Uint8Array, start: number, codes: Codes, into: DeflateSymbol): boolean {
  const found = codes.letters[bitsAt(data, start, longestCode)]!;
  const symbol = found >> 4;
  let bit = start + (found & 15);
  into.distance = 0;
  into.letter = symbol;
  into.length = symbol === endOfBlock ? 0 : 1;
  if (found === 0 || symbol > 285) return false;
  if (symbol > endOfBlock) {
    const more = symbol < 265 || symbol === 285 ? 0 : (symbol - 261) >> 2;
    const step = (symbol - 257) & 3;
    const base = symbol < 265 ? symbol - 254 : symbol === 285 ? 258 : ((4 + step) << more) + 3;
    into.length = base + bitsAt(data, bit, more);
    bit += more;
    const far = codes.distances[bitsAt(data, bit, longestCode)]!;
    const place = far >> 4;
    if (far === 0 || place > 29) return false;
    bit += far & 15;
    const farther = place < 4 ? 0 : (place - 2) >> 1;
    into.distance = (place < 4 ? place : (2 + (place & 1)) << farther) + 1 + bitsAt(data, bit, farther);
    bit += farther;
  }
  into.end = bit;
  return bit <= data.length * 8;
}

const lengthOrder = [16, 17, 18, 0, 8, 7, 9, 6, 10, 5, 11, 4, 12, 3, 13, 2, 14, 1, 15];

/** The codes that a block brings along, and the bit behind them. */
function ownCodes(
  data: Uint8Array,
  start: number,
): { readonly codes: Codes; readonly end: number } | undefined {
  let bit = start;
  const take = (count: number) => {
    bit += count;
    return bitsAt(data, bit - count, count);
  };
  const letters = take(5) + 257;
  const distances = take(5) + 1;
  const ofLengths = new Uint8Array(19);
  for (const at of lengthOrder.slice(0, take(4) + 4)) ofLengths[at] = take(3);
  const table = codesOf(ofLengths);
  const lengths: number[] = [];
  while (lengths.length < letters + distances) {
    const found = table[bitsAt(data, bit, longestCode)]!;
    if (found === 0 || bit > data.length * 8) return undefined;
    bit += found & 15;
    const symbol = found >> 4;
    if (symbol < 16) lengths.push(symbol);
    else {
      const count = symbol === 16 ? take(2) + 3 : symbol === 17 ? take(3) + 3 : take(7) + 11;
      const repeated = symbol === 16 ? (lengths.at(-1) ?? 0) : 0;
      for (let each = 0; each < count; each++) lengths.push(repeated);
    }
  }
  const codes = { letters: codesOf(lengths.slice(0, letters)), distances: codesOf(lengths.slice(letters)) };
  return { codes, end: bit };
}

/** Gives up behind `most` bytes. */
export function inflatedSymbols(data: Uint8Array, most: number): InflatedSymbols {
  const bytes = new Uint8Array(most);
  const found = { starts: [] as number[], places: [] as number[], codes: [] as Codes[] };
  const symbol: DeflateSymbol = { end: 0, length: 0, distance: 0, letter: 0 };
  let length = 0;
  let bit = 0;
  const answer = (isWhole: boolean) => ({ ...found, bytes: bytes.subarray(0, length), isWhole });
  for (let isLast = false; !isLast; ) {
    if (bit + 3 > data.length * 8) return answer(false);
    isLast = bitsAt(data, bit, 1) === 1;
    const kind = bitsAt(data, bit + 1, 2);
    bit += 3;
    if (kind === 0) {
      const at = ((bit + 7) >> 3) + 4;
      const size = data[at - 4]! | (data[at - 3]! << 8);
      if (!(at + size <= data.length) || length + size > most) return answer(false);
      bytes.set(data.subarray(at, at + size), length);
      length += size;
      bit = (at + size) * 8;
      continue;
    }
    const own = kind === 1 ? { codes: usual, end: bit } : kind === 2 ? ownCodes(data, bit) : undefined;
    if (!own) return answer(false);
    bit = own.end;
    do {
      const isSound = readSymbol(data, bit, own.codes, symbol);
      if (!isSound || symbol.distance > length || length + symbol.length > most) return answer(false);
      found.starts.push(bit);
      found.places.push(length);
      found.codes.push(own.codes);
      if (symbol.distance === 0 && symbol.length === 1) bytes[length] = symbol.letter;
      else for (let at = length; at < length + symbol.length; at++) bytes[at] = bytes[at - symbol.distance]!;
      length += symbol.length;
      bit = symbol.end;
    } while (symbol.length > 0);
  }
  return answer(true);
}
