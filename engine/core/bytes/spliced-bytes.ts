// Bytes made of ranges of other bytes, so that an edit of a large part copies only what it changed.

/** A range of an array that never changes. */
export interface Piece {
  readonly source: Uint8Array;
  readonly start: number;
  readonly end: number;
}

/** The bytes of a part: one array, or a piece table. Neither is ever changed. */
export type PartBytes = Uint8Array | SplicedBytes;

/** An immutable sequence of bytes made of pieces of other arrays; it joins them only when somebody asks. */
export class SplicedBytes {
  readonly pieces: readonly Piece[];
  readonly length: number;
  #joined: Uint8Array | undefined;

  constructor(pieces: readonly Piece[]) {
    this.pieces = pieces.filter(piece => piece.end > piece.start);
    this.length = this.pieces.reduce((sum, piece) => sum + piece.end - piece.start, 0);
  }

  /** Whether the pieces have been joined already. */
  get isJoined(): boolean {
    return this.#joined !== undefined;
  }

  /** All bytes as one array, made once. */
  joined(): Uint8Array {
    this.#joined ??= rangeCopy(this, 0, this.length);
    return this.#joined;
  }

  /** The bytes of a range as one array; a view where one piece holds them all. */
  subarray(from = 0, to = this.length): Uint8Array {
    return rangeView(this, from, to);
  }
}

/** Calls `visit` with each range of a source array that makes up [from, to) of the bytes, in order. */
export function forEachRange(
  bytes: PartBytes,
  from: number,
  to: number,
  visit: (source: Uint8Array, start: number, end: number) => void,
): void {
  if (bytes instanceof Uint8Array) {
    if (to > from) visit(bytes, from, to);
    return;
  }
  let offset = 0;
  for (const { source, start, end } of bytes.pieces) {
    if (offset >= to) return;
    const first = Math.max(from - offset, 0);
    const last = Math.min(to - offset, end - start);
    if (last > first) visit(source, start + first, start + last);
    offset += end - start;
  }
}

/** The bytes as one array: an array is its own. */
export function joinedBytes(bytes: PartBytes): Uint8Array {
  return bytes instanceof Uint8Array ? bytes : bytes.joined();
}

/** The bytes of [from, to), without a copy where one array holds them. */
export function rangeView(bytes: PartBytes, from: number, to: number): Uint8Array {
  if (bytes instanceof Uint8Array) return bytes.subarray(from, to);
  if (bytes.isJoined) return bytes.joined().subarray(from, to);
  let only: Uint8Array | undefined;
  let ranges = 0;
  forEachRange(bytes, from, to, (source, start, end) => {
    only = source.subarray(start, end);
    ranges++;
  });
  return ranges === 1 ? only! : rangeCopy(bytes, from, to);
}

/** A fresh copy of [from, to). */
export function rangeCopy(bytes: PartBytes, from: number, to: number): Uint8Array {
  const copy = new Uint8Array(Math.max(to - from, 0));
  let at = 0;
  forEachRange(bytes, from, to, (source, start, end) => {
    copy.set(source.subarray(start, end), at);
    at += end - start;
  });
  return copy;
}
