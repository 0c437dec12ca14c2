// Goes through the cells of a stored row without reading what is in them.
import { lastColumn } from '#xlsx/model/address.ts';

const [space, slash, equals, less, greater] = [32, 47, 61, 60, 62];
const [c, f, r, t, v] = [99, 102, 114, 116, 118];
const decoder = new TextDecoder();
const isDigit = (byte: number) => byte >= 48 && byte <= 57;
const isLetter = (byte: number) => (byte | 32) >= 97 && (byte | 32) <= 122;

export class CellCursor {
  readonly bytes: Uint8Array;
  readonly #prefix: number;
  /** Where the cell's markup begins and ends. */
  start = 0;
  end = 0;
  /** Behind its start tag. */
  tagEnd = 0;
  column = 0;
  /** Where its address names the column, and then the row. */
  letters = 0;
  digits = 0;
  digitsEnd = 0;

  /** `prefix` is how long the names of the sheet's elements begin, such as with "x:". */
  constructor(bytes: Uint8Array, prefix: number) {
    this.bytes = bytes;
    this.#prefix = prefix;
  }

  /** Goes to the cell at this place. False where none begins there, or one that doesn't say plainly where it is. */
  read(at: number): boolean {
    const { bytes } = this;
    const name = at + 1 + this.#prefix;
    if (bytes[at] !== less || bytes[name] !== c || bytes[name + 1] > space) return false;
    let address = name + 2;
    while (bytes[address] !== r || bytes[address + 1] !== equals || bytes[address - 1] > space) {
      if (bytes[address++] === greater) return false;
    }
    const letters = address + 3;
    let digits = letters;
    let column = 0;
    while (isLetter(bytes[digits])) column = column * 26 + (bytes[digits++] & 31);
    let end = digits;
    while (isDigit(bytes[end])) end++;
    if (column < 1 || column > lastColumn || end === digits || bytes[end] !== bytes[letters - 1])
      return false;
    this.start = at;
    this.column = column;
    this.letters = letters;
    this.digits = digits;
    this.digitsEnd = end;
    while (bytes[end] !== greater) end++;
    this.tagEnd = end + 1;
    this.end = bytes[end - 1] === slash ? end + 1 : this.#closed(end + 1);
    return true;
  }

  /** Whether the cell says of which type its value is. */
  get hasType(): boolean {
    const { bytes } = this;
    for (let at = this.start; at < this.tagEnd; at++) {
      if (bytes[at] === t && bytes[at - 1] <= space && (bytes[at + 1] === equals || bytes[at + 1] <= space))
        return true;
    }
    return false;
  }

  get markup(): string {
    return decoder.decode(this.bytes.subarray(this.start, this.end));
  }

  /** Behind the formula, if nothing but a value follows it; else 0. */
  get formulaEnd(): number {
    const { bytes } = this;
    const end = this.end - 4 - this.#prefix;
    if (!this.#isEndTag(end, c)) return 0;
    const last = bytes.lastIndexOf(less, end - 1);
    if (this.#isEndTag(last, v)) {
      const value = bytes.lastIndexOf(less, last - 1);
      const name = value + 1 + this.#prefix;
      return bytes[name] === v && bytes[name + 1] === greater ? value : 0;
    }
    const isEmptyFormula = bytes[last + 1 + this.#prefix] === f && bytes[end - 2] === slash;
    return isEmptyFormula || this.#isEndTag(last, f) ? end : 0;
  }

  #isEndTag(at: number, letter: number): boolean {
    const { bytes } = this;
    const name = at + 2 + this.#prefix;
    return bytes[at + 1] === slash && bytes[name] === letter && bytes[name + 1] === greater;
  }

  /** Behind the cell's end tag. */
  #closed(from: number): number {
    const { bytes } = this;
    const name = 2 + this.#prefix;
    for (let at = from; at < bytes.length; at++) {
      if (bytes[at] !== less || bytes[at + 1] !== slash || bytes[at + name] !== c) continue;
      let end = at + name + 1;
      while (bytes[end] <= space) end++;
      if (bytes[end] === greater) return end + 1;
    }
    throw new Error('A cell of the worksheet is never closed');
  }
}
