// Tells what a single changed bit would do to deflated data, without inflating all of it again for each.
import { crc32 } from '#core/bytes/codecs.ts';
import { type DeflateSymbol, type InflatedSymbols, readSymbol } from './deflate-symbols.ts';
import { crcSteps } from './wrong-byte.ts';

export function flip(data: Uint8Array, bit: number): void {
  data[bit >> 3]! ^= 1 << (bit & 7);
}

const newSymbol = (): DeflateSymbol => ({ end: 0, length: 0, distance: 0, letter: 0 });

/** Behind a changed one, symbols mostly begin where they did after a few others. */
const soon = 64;

/** The bits whose change makes the data give so many bytes more. */
export function bitsThatGive(data: Uint8Array, symbols: InflatedSymbols, more: number): Set<number> {
  const { starts } = symbols;
  const trial = data.slice();
  const found = new Set<number>();
  for (let at = 0; at + 1 < starts.length; at++) {
    for (let bit = starts[at]!; bit < starts[at + 1]!; bit++) {
      flip(trial, bit);
      if (bytesMore(trial, symbols, at) === more) found.add(bit);
      flip(trial, bit);
    }
  }
  return found;
}

const read = newSymbol();

function bytesMore(
  trial: Uint8Array,
  { starts, places, codes }: InflatedSymbols,
  from: number,
): number | undefined {
  let bit = starts[from]!;
  let next = from + 1;
  let length = 0;
  for (let count = 0; count < soon; count++) {
    if (!readSymbol(trial, bit, codes[from]!, read) || read.length === 0) return undefined;
    length += read.length;
    bit = read.end;
    while (starts[next]! < bit) next++;
    if (starts[next] === bit) return length - (places[next]! - places[from]!);
  }
  return undefined;
}

/** Larger texts would take too much memory. */
const mostWeighed = 4 * 1024 * 1024;

/**
 * The bits whose change gives other bytes in the same places, and with them this checksum. A changed byte changes the
 * checksum by what its own bits weigh, and by the weight of each copy of it.
 */
export function* bitsThatKeepPlaces(
  data: Uint8Array,
  { bytes, starts, places, codes }: InflatedSymbols,
  crc: number,
): Iterable<number> {
  if (bytes.length > mostWeighed) return;
  const wanted = (crc32(bytes) ^ crc) >>> 0;
  const weights = weightsOfBits(bytes.length);
  const weigh = (place: number, changed: number) => {
    let sum = 0;
    for (let bit = 0; bit < 8; bit++) if (changed & (1 << bit)) sum ^= weights[place * 8 + bit]!;
    return sum;
  };
  const trial = data.slice();
  const [own, other] = [newSymbol(), newSymbol()];
  // From the end, so that a byte's weight is complete when its turn comes.
  for (let at = starts.length - 1; at >= 0; at--) {
    const [start, place, code] = [starts[at]!, places[at]!, codes[at]!];
    readSymbol(data, start, code, own);
    for (let bit = start; bit < own.end; bit++) {
      flip(trial, bit);
      const isAlike = readSymbol(trial, start, code, other) && other.end === own.end;
      flip(trial, bit);
      if (!isAlike || other.length !== own.length || other.distance > place) continue;
      if (changeBy(other, bytes, place, weigh) >>> 0 === wanted) yield bit;
    }
    if (own.distance === 0) continue;
    for (let byte = place + own.length - 1; byte >= place; byte--)
      for (let bit = 0; bit < 8; bit++) weights[(byte - own.distance) * 8 + bit]! ^= weights[byte * 8 + bit]!;
  }
}

/** What the checksum changes by when this symbol gives the bytes at the place. */
function changeBy(
  { length, distance, letter }: DeflateSymbol,
  bytes: Uint8Array,
  place: number,
  weigh: (place: number, changed: number) => number,
): number {
  if (distance === 0) return length === 0 ? 0 : weigh(place, bytes[place]! ^ letter);
  let sum = 0;
  for (let at = 0; at < length; at++)
    sum ^= weigh(place + at, bytes[place + at]! ^ bytes[place - distance + (at % distance)]!);
  return sum;
}

/** What each bit of each byte changes the checksum by. */
function weightsOfBits(length: number): Uint32Array {
  const { steps } = crcSteps();
  const weights = new Uint32Array(length * 8);
  for (let bit = 0; bit < 8; bit++) {
    let weight = steps[1 << bit]!;
    for (let byte = length - 1; byte >= 0; byte--) {
      weights[byte * 8 + bit] = weight;
      weight = (weight >>> 8) ^ steps[weight & 255]!;
    }
  }
  return weights;
}
