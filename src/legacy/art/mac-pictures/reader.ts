// Reads the numbers of Macintosh files, whose highest byte comes first. Fails past the end.
import type { Corners, Point, Rgb } from './emf-writer.ts';

export class Reader {
  readonly #data: Uint8Array;
  readonly #view: DataView;
  /**
   * Open to callers, who note it and set it to jump to the end of a record.
   */
  at = 0;

  constructor(data: Uint8Array) {
    this.#data = data;
    // The data may be a part of a larger buffer, so its offset has to be passed on.
    this.#view = new DataView(data.buffer, data.byteOffset, data.byteLength);
  }

  get isAtEnd(): boolean {
    return this.at >= this.#data.length;
  }

  skip(count: number): void {
    // Not checked here: a jump past the end fails at the next read.
    this.at += count;
  }

  byte(): number {
    return this.#view.getUint8(this.at++);
  }

  /** With its sign. */
  step(): number {
    return (this.byte() << 24) >> 24;
  }

  word(): number {
    this.at += 2;
    return this.#view.getUint16(this.at - 2);
  }

  short(): number {
    return (this.word() << 16) >> 16;
  }

  long(): number {
    // Multiplied, not shifted, so that lengths from 2 ** 31 on stay positive.
    return this.word() * 65536 + this.word();
  }

  bytes(count: number): Uint8Array {
    if (this.at + count > this.#data.length) throw new RangeError('A record ends too early');
    this.at += count;
    // Shares its memory with the file and copies nothing.
    return this.#data.subarray(this.at - count, this.at);
  }

  /** Stored the upright coordinate first. */
  point(): Point {
    const y = this.short();
    return [this.short(), y];
  }

  box(): Corners {
    return [this.point(), this.point()];
  }

  color(): Rgb {
    // The higher byte of each color is enough: 0xffff becomes 255.
    return [this.word() >> 8, this.word() >> 8, this.word() >> 8];
  }
}
