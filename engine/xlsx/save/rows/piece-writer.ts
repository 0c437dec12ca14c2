// Gathers what a part is made of: ranges of stored bytes and new content, each as few pieces as possible.
import type { Piece } from '#core/bytes/spliced-bytes.ts';

/** Most sheets are small, and a large one shall not be in thousands of pieces: each buffer is larger than the last. */
const firstBuffer = 16 * 1024;
const largestBuffer = 1024 * 1024;

export class PieceWriter {
  readonly #grown: (pieces: readonly Piece[]) => void;
  readonly #pieces: Piece[] = [];
  #buffer = new Uint8Array(0);
  /** What of the buffer is written, and from where on it isn't among the pieces yet. */
  #used = 0;
  #open = 0;

  /** `grown` is told from time to time what is written so far. */
  constructor(grown: (pieces: readonly Piece[]) => void = () => {}) {
    this.#grown = grown;
  }

  /** A range of stored bytes; one that follows the last range is joined to it. */
  copy(source: Uint8Array, start: number, end: number): void {
    this.#close();
    const last = this.#pieces.at(-1);
    if (last?.source === source && last.end === start)
      this.#pieces[this.#pieces.length - 1] = { ...last, end };
    else this.#pieces.push({ source, start, end });
  }

  /** Bytes that may be written over afterwards. */
  add(bytes: Uint8Array): void {
    this.#room(bytes.length).set(bytes);
    this.#used += bytes.length;
  }

  /** `write` fills the room that it gets from its start on, and tells how much of it; so does the result. */
  bytes(longest: number, write: (room: Uint8Array) => number): number {
    const written = write(this.#room(longest));
    this.#used += written;
    return written;
  }

  finish(): readonly Piece[] {
    this.#close();
    return this.#pieces;
  }

  #room(length: number): Uint8Array {
    if (this.#used + length > this.#buffer.length) {
      this.#close();
      this.#grown(this.#pieces);
      const next = Math.max(firstBuffer, Math.min(this.#buffer.length * 4, largestBuffer));
      this.#buffer = new Uint8Array(Math.max(length, next));
      this.#used = 0;
      this.#open = 0;
    }
    return this.#buffer.subarray(this.#used);
  }

  #close(): void {
    if (this.#open === this.#used) return;
    this.#pieces.push({ source: this.#buffer, start: this.#open, end: this.#used });
    this.#open = this.#used;
  }
}
