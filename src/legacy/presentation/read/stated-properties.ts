// Records that state some properties only: a mask comes first, and each property stands there when its bit is set.
import { u16, u32 } from '#legacy/shared/bytes.ts';

/** Has to be asked for the properties in their stored order. */
export class StatedProperties {
  readonly #data: Uint8Array;
  readonly #mask: number;
  /** Where the next property begins. */
  at: number;

  constructor(data: Uint8Array, start: number) {
    this.#data = data;
    this.#mask = u32(data, start);
    this.at = start + 4;
  }

  has(bit: number): boolean {
    return ((this.#mask >>> bit) & 1) === 1;
  }

  word(bit: number): number | undefined {
    return this.value(bit, 2, u16);
  }

  value<Value>(bit: number, bytes: number, read: (data: Uint8Array, at: number) => Value): Value | undefined {
    return this.has(bit) ? this.#next(bytes, read) : undefined;
  }

  /** One word of switches, each of which counts only when its own bit is set. */
  switches(bits: number): { readonly stored: number; readonly isOn: (bit: number) => boolean | undefined } {
    const stored = (this.#mask & bits) === 0 ? 0 : this.#next(2, u16);
    return { stored, isOn: bit => (this.has(bit) ? ((stored >>> bit) & 1) === 1 : undefined) };
  }

  #next<Value>(bytes: number, read: (data: Uint8Array, at: number) => Value): Value {
    this.at += bytes;
    return read(this.#data, this.at - bytes);
  }
}
