// Gathers plain cells that come in sheet order into packed blocks.
import { blockRows, PackedCells, PackedKind } from './packed-cells.ts';

export class PackedRows {
  readonly blocks: (PackedCells | undefined)[] = [];
  readonly #starts = new Uint32Array(blockRows + 1);
  #columns = new Uint16Array(1024);
  #kinds = new Uint8Array(1024);
  #numbers = new Float64Array(1024);
  #styles = new Uint32Array(1024);
  #count = 0;
  #block = 0;
  /** The row, within its block, of the last cell. */
  #line = 0;
  #lastRow = 0;
  #lastColumn = 0;
  /** The largest numbers of formats and of shared texts that the cells name. */
  readonly largest = { style: 0, text: -1 };

  /** Takes a cell; false when it doesn't come after the one before, so that it must be kept elsewhere. */
  add(row: number, column: number, kind: number, value: number, style: number): boolean {
    if (row <= this.#lastRow && (row < this.#lastRow || column <= this.#lastColumn)) return false;
    if (row !== this.#lastRow) this.#openRow(row);
    this.#lastColumn = column;
    const at = this.#count++;
    if (at === this.#columns.length) this.#grow();
    this.#columns[at] = column;
    this.#kinds[at] = kind;
    this.#numbers[at] = value;
    this.#styles[at] = style;
    if (style > this.largest.style) this.largest.style = style;
    if (kind === PackedKind.text && value > this.largest.text) this.largest.text = value;
    return true;
  }

  /** The blocks of all rows; nothing may be added afterwards. */
  finish(): readonly (PackedCells | undefined)[] {
    this.#closeBlock();
    return this.blocks;
  }

  #openRow(row: number): void {
    this.#lastRow = row;
    const block = Math.floor((row - 1) / blockRows);
    if (block !== this.#block) {
      this.#closeBlock();
      this.#block = block;
    }
    const line = (row - 1) % blockRows;
    while (this.#line < line) this.#starts[++this.#line] = this.#count;
  }

  #closeBlock(): void {
    const count = this.#count;
    while (this.#line < blockRows) this.#starts[++this.#line] = count;
    while (this.blocks.length < this.#block) this.blocks.push(undefined);
    if (count > 0) {
      this.blocks[this.#block] = new PackedCells(
        this.#starts.slice(),
        this.#columns.slice(0, count),
        this.#kinds.slice(0, count),
        this.#numbers.slice(0, count),
        this.#styles.slice(0, count),
      );
    }
    this.#count = 0;
    this.#line = 0;
    this.#starts[0] = 0;
  }

  #grow(): void {
    const grown = <T extends Uint16Array | Uint8Array | Float64Array | Uint32Array>(old: T, next: T): T => {
      next.set(old);
      return next;
    };
    const size = this.#columns.length * 2;
    this.#columns = grown(this.#columns, new Uint16Array(size));
    this.#kinds = grown(this.#kinds, new Uint8Array(size));
    this.#numbers = grown(this.#numbers, new Float64Array(size));
    this.#styles = grown(this.#styles, new Uint32Array(size));
  }
}
