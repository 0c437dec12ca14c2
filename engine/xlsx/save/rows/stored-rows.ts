// Where each row of a stored worksheet begins and ends, found without reading what is in it.

export interface StoredRowPlace {
  readonly row: number;
  readonly start: number;
  readonly end: number;
}

/** The rows of a sheet in stored order: there may be a million, so no record is held for each. */
export class RowPlaces {
  #numbers = new Uint32Array(3 * 64);
  length = 0;

  add(row: number, start: number, end: number): void {
    const at = this.length++ * 3;
    if (at === this.#numbers.length) {
      const larger = new Uint32Array(at * 2);
      larger.set(this.#numbers);
      this.#numbers = larger;
    }
    this.#numbers[at] = row;
    this.#numbers[at + 1] = start;
    this.#numbers[at + 2] = end;
  }

  at(index: number): StoredRowPlace {
    const at = index * 3;
    return { row: this.#numbers[at], start: this.#numbers[at + 1], end: this.#numbers[at + 2] };
  }
}

export interface StoredRows {
  readonly places: RowPlaces;
  /** Some rows don't say their number: they follow the one before them. */
  readonly unnumbered: boolean;
  /** Some formulas are stored once for many cells. */
  readonly sharesFormulas: boolean;
}

/** Rows that are looked for between two pauses. */
const rowsPerStep = 10_000;
const textSlice = 4 * 1024 * 1024;
const lastFound = new WeakMap<Uint8Array, StoredRows & { readonly from: number; readonly to: number }>();

const [less, greater, slash, colon] = [60, 62, 47, 58];
const [f, h, o, r, w] = [102, 104, 111, 114, 119];
const encoder = new TextEncoder();
const shared = encoder.encode('shared');
const area = encoder.encode('ref=');

/** The offset of the "<" or "</" whose tag has a name that ends in "row" at `at`; -1 when there is none. */
function tagStart(bytes: Uint8Array, at: number): number {
  if (bytes[at - 1] !== o || bytes[at - 2] !== r) return -1;
  const after = bytes[at + 1];
  if (after > 32 && after !== greater && after !== slash) return -1;
  let before = at - 3;
  if (bytes[before] === colon) {
    do before--;
    while (before > at - 64 && isNameByte(bytes[before]));
  }
  if (bytes[before] === slash) before--;
  return bytes[before] === less ? before : -1;
}

function isNameByte(byte: number): boolean {
  return byte > 32 && byte !== less && byte !== slash && byte !== greater;
}

const heldRows = (bytes: Uint8Array, from: number, to: number) => {
  const held = lastFound.get(bytes);
  return held?.from === from && held.to === to ? held : undefined;
};

/** Whether `storedRows` has looked there before. */
export const areRowsFound = (bytes: Uint8Array, from: number, to: number): boolean =>
  heldRows(bytes, from, to) !== undefined;

/** The rows between two offsets, in stored order; found once for each array. None of them may be commented out. */
export function* storedRows(bytes: Uint8Array, from: number, to: number): Generator<undefined, StoredRows> {
  const held = heldRows(bytes, from, to);
  if (held) return held;
  const places = new RowPlaces();
  let unnumbered = false;
  let row = 0;
  let start = -1;
  // The letter is rare in cells, so that most of them are passed over at once.
  for (let at = bytes.indexOf(w, from); at >= 0 && at < to; at = bytes.indexOf(w, at + 1)) {
    const tag = tagStart(bytes, at);
    if (tag < from) continue;
    const tagEnd = bytes.indexOf(greater, at);
    if (bytes[tag + 1] === slash) {
      if (start >= 0) places.add(row, start, tagEnd + 1);
      start = -1;
      if (places.length % rowsPerStep === 0) yield;
      continue;
    }
    const number = rowNumber(bytes, at + 1, tagEnd);
    unnumbered ||= number === undefined;
    row = number ?? row + 1;
    if (bytes[tagEnd - 1] === slash) places.add(row, tag, tagEnd + 1);
    else start = tag;
    at = tagEnd;
  }
  const found = { places, unnumbered, sharesFormulas: yield* holdsSharedFormula(bytes, from, to), from, to };
  lastFound.set(bytes, found);
  return found;
}

/** Looks for "shared": its first letter is rare in cells. */
function* holdsSharedFormula(bytes: Uint8Array, from: number, to: number): Generator<undefined, boolean> {
  let work = 0;
  for (let at = bytes.indexOf(h, from); at >= 0 && at < to; at = bytes.indexOf(h, at + 1)) {
    if (standsAt(bytes, at - 1, shared)) return true;
    if (++work % rowsPerStep === 0) yield;
  }
  return false;
}

/** Whether an element between the two offsets names an area, as the first cell of a group of shared formulas does. */
export function holdsArea(bytes: Uint8Array, from: number, to: number): boolean {
  for (let at = from; at < to; at++) if (bytes[at] === f && standsAt(bytes, at - 2, area)) return true;
  return false;
}

function standsAt(bytes: Uint8Array, at: number, text: Uint8Array): boolean {
  return text.every((byte, index) => bytes[at + index] === byte);
}

/** The first number that no group of shared formulas has. */
export function* freeSharedNumber(bytes: Uint8Array, from: number, to: number): Generator<undefined, number> {
  const decoder = new TextDecoder();
  let free = 0;
  for (let at = from; at < to; at += textSlice) {
    const text = decoder.decode(bytes.subarray(at, Math.min(at + textSlice + 16, to)));
    for (const [, number] of text.matchAll(/\ssi=["'](\d+)["']/g)) free = Math.max(free, Number(number) + 1);
    yield;
  }
  return free;
}

/** The value of the attribute `r`. */
function rowNumber(bytes: Uint8Array, from: number, to: number): number | undefined {
  for (let at = bytes.indexOf(r, from); at >= 0 && at < to; at = bytes.indexOf(r, at + 1)) {
    if (bytes[at - 1] > 32 || bytes[at + 1] !== 61) continue;
    let number = 0;
    for (let digit = at + 3; bytes[digit] >= 48 && bytes[digit] <= 57; digit++) {
      number = number * 10 + bytes[digit] - 48;
    }
    return number || undefined;
  }
  return undefined;
}
