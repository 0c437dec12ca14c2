// Sorts many numbers in a few rounds over their digits: comparing them two by two takes several times as long.
import type { Paced } from '#core/bytes/paced.ts';

const digits = 2 ** 16;
const rounds = 4;
const sign = 2 ** 31;

/** The places of the numbers from the least to the greatest; equal ones stay in their order. */
export function* sortedPlaces(numbers: Float64Array): Paced<Uint32Array> {
  const keys = keysOf(numbers);
  let places: Uint32Array = new Uint32Array(numbers.length);
  for (let at = 0; at < places.length; at++) places[at] = at;
  for (let round = 0; round < rounds; round++) {
    yield round / rounds;
    places = sortedBy(keys, round, places);
  }
  return places;
}

/** Four digits for each number, the lowest first, which as a whole are in the order of the numbers. */
function keysOf(numbers: Float64Array): Uint16Array {
  // Below and above zero, 0 is the same.
  const keys = new Uint32Array(numbers.map(number => number + 0).buffer);
  for (let low = 0; low < keys.length; low += 2) {
    const isNegative = keys[low + 1] >= sign;
    if (isNegative) keys[low] = ~keys[low];
    keys[low + 1] = isNegative ? ~keys[low + 1] : keys[low + 1] + sign;
  }
  return new Uint16Array(keys.buffer);
}

function sortedBy(keys: Uint16Array, round: number, places: Uint32Array): Uint32Array {
  const starts = new Uint32Array(digits + 1);
  for (let at = round; at < keys.length; at += rounds) starts[keys[at] + 1]++;
  // Whole numbers have the same low digits.
  if (starts.includes(places.length, 1)) return places;
  for (let digit = 1; digit <= digits; digit++) starts[digit] += starts[digit - 1];
  const sorted = new Uint32Array(places.length);
  for (let at = 0; at < places.length; at++) sorted[starts[keys[places[at] * rounds + round]]++] = places[at];
  return sorted;
}
