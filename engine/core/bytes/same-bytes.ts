// Tells whether parts hold the same bytes, and how far, without reading what two versions share.
import { codecs } from './codecs.ts';
import { forEachRange, type PartBytes, type Piece } from './spliced-bytes.ts';

/** Whether two arrays hold the same bytes; a missing one equals only a missing one. */
export function sameBytes(a: Uint8Array | undefined, b: Uint8Array | undefined): boolean {
  if (a === b) return true;
  if (a === undefined || b === undefined || a.length !== b.length) return false;
  return equalArrays(a, b);
}

/** Whether two versions of a part hold the same bytes. */
export function samePartBytes(a: PartBytes, b: PartBytes): boolean {
  if (a === b) return true;
  if (a.length !== b.length) return false;
  if (a instanceof Uint8Array && b instanceof Uint8Array) return equalArrays(a, b);
  return commonRun(piecesOf(a), piecesOf(b), fromStart) === a.length;
}

/** How many bytes two versions of a part share at their start and at their end; the two don't overlap. */
export function commonEnds(a: PartBytes, b: PartBytes): { prefix: number; suffix: number } {
  const prefix = commonRun(piecesOf(a), piecesOf(b), fromStart);
  const suffix = commonRun(piecesOf(a).reverse(), piecesOf(b).reverse(), fromEnd);
  return { prefix, suffix: Math.min(suffix, Math.min(a.length, b.length) - prefix) };
}

function piecesOf(bytes: PartBytes): Piece[] {
  const pieces: Piece[] = [];
  forEachRange(bytes, 0, bytes.length, (source, start, end) => pieces.push({ source, start, end }));
  return pieces;
}

/** One of the two ways to walk bytes. */
interface Direction {
  /** Where in its source the next `length` bytes of a piece begin, after `passed` bytes of it. */
  place(piece: Piece, passed: number, length: number): number;
  /** How many bytes two arrays of one length share before the first that differs. */
  common(a: Uint8Array, b: Uint8Array): number;
}

const fromStart: Direction = {
  place: (piece, passed) => piece.start + passed,
  common(a, b) {
    let at = 0;
    while (at + block <= a.length && equalArrays(a.subarray(at, at + block), b.subarray(at, at + block)))
      at += block;
    while (at < a.length && a[at] === b[at]) at++;
    return at;
  },
};

const fromEnd: Direction = {
  place: (piece, passed, length) => piece.end - passed - length,
  common(a, b) {
    let at = a.length;
    while (at >= block && equalArrays(a.subarray(at - block, at), b.subarray(at - block, at))) at -= block;
    while (at > 0 && a[at - 1] === b[at - 1]) at--;
    return a.length - at;
  },
};

const block = 4096;

function commonRun(left: readonly Piece[], right: readonly Piece[], { place, common }: Direction): number {
  let shared = 0;
  let [i, j, passedLeft, passedRight] = [0, 0, 0, 0];
  for (;;) {
    const [a, b] = [left[i], right[j]];
    if (a === undefined || b === undefined) return shared;
    const [restLeft, restRight] = [a.end - a.start - passedLeft, b.end - b.start - passedRight];
    const length = Math.min(restLeft, restRight);
    const [x, y] = [place(a, passedLeft, length), place(b, passedRight, length)];
    const sameRange = a.source === b.source && x === y;
    const same = sameRange
      ? length
      : common(a.source.subarray(x, x + length), b.source.subarray(y, y + length));
    shared += same;
    if (same < length) return shared;
    [i, passedLeft] = length === restLeft ? [i + 1, 0] : [i, passedLeft + length];
    [j, passedRight] = length === restRight ? [j + 1, 0] : [j, passedRight + length];
  }
}

/** Whether two arrays of one length hold the same bytes: natively, in words where both lie aligned, else in bytes. */
function equalArrays(a: Uint8Array, b: Uint8Array): boolean {
  const { equal } = codecs();
  if (equal !== undefined) return equal(a, b);
  let at = 0;
  if (a.byteOffset % 4 === 0 && b.byteOffset % 4 === 0) {
    const words = a.length >>> 2;
    const left = new Uint32Array(a.buffer, a.byteOffset, words);
    const right = new Uint32Array(b.buffer, b.byteOffset, words);
    while (at < words && left[at] === right[at]) at++;
    if (at < words) return false;
    at *= 4;
  }
  while (at < a.length && a[at] === b[at]) at++;
  return at === a.length;
}
