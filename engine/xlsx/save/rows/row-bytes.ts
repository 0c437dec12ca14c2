// The bytes of some rows while they are put together. They are used again for the next ones.

const encoder = new TextEncoder();
/** So many bytes are copied one by one in less time than a call takes. */
const few = 48;
const mostHundredths = 2 ** 31;
const [point, zero] = [46, 48];

export class RowBytes {
  #bytes = new Uint8Array(16 * 1024);
  /** How many are written; set it back to take the last ones away. */
  length = 0;

  /** All that is written, which begins anew then. The bytes hold until that. */
  taken(): Uint8Array {
    const { length } = this;
    this.length = 0;
    return this.#bytes.subarray(0, length);
  }

  /** Text of nothing but ASCII characters. */
  ascii(text: string): void {
    const bytes = this.#withRoom(text.length);
    const start = this.length;
    for (let at = 0; at < text.length; at++) bytes[start + at] = text.charCodeAt(at);
    this.length = start + text.length;
  }

  /**
   * The number as JavaScript writes it. Most have at most two decimals and few digits: no other text of so few digits reads
   * as the same number, so theirs is written without looking for the shortest.
   */
  number(value: number): void {
    const scaled = value * 100 + 0.5;
    // In whole 32-bit numbers, which are the quickest.
    const hundredths = scaled < mostHundredths ? scaled | 0 : 0;
    if (!(value > 0 && hundredths / 100 === value)) {
      this.ascii(String(value));
      return;
    }
    const whole = (hundredths / 100) | 0;
    this.#digits(whole);
    const decimals = hundredths - whole * 100;
    if (decimals === 0) return;
    const bytes = this.#withRoom(3);
    bytes[this.length++] = point;
    bytes[this.length++] = zero + ((decimals / 10) | 0);
    if (decimals % 10 > 0) bytes[this.length++] = zero + (decimals % 10);
  }

  #digits(whole: number): void {
    let count = 1;
    for (let limit = 10; limit <= whole; limit *= 10) count++;
    const bytes = this.#withRoom(count);
    let rest = whole;
    for (let at = this.length + count - 1; at >= this.length; at--) {
      const next = (rest / 10) | 0;
      bytes[at] = zero + rest - next * 10;
      rest = next;
    }
    this.length += count;
  }

  /** Short pieces that come again and again. */
  bytes(piece: Uint8Array): void {
    this.copy(piece, 0, piece.length);
  }

  text(text: string): void {
    // A code unit takes three bytes at most.
    const bytes = this.#withRoom(text.length * 3);
    this.length += encoder.encodeInto(text, bytes.subarray(this.length)).written;
  }

  copy(source: Uint8Array, start: number, end: number): void {
    const bytes = this.#withRoom(end - start);
    const by = this.length - start;
    if (end - start > few) bytes.set(source.subarray(start, end), this.length);
    else for (let at = start; at < end; at++) bytes[at + by] = source[at];
    this.length += end - start;
  }

  #withRoom(more: number): Uint8Array {
    if (this.length + more > this.#bytes.length) {
      const larger = new Uint8Array((this.length + more) * 2);
      larger.set(this.#bytes.subarray(0, this.length));
      this.#bytes = larger;
    }
    return this.#bytes;
  }
}
