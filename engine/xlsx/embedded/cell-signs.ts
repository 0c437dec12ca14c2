// What people read a cell's meaning from: the words in its row, and those that head its column.
import { isDateFormat } from '#formats/number-format/format-number.ts';
import type { Sheet } from '#xlsx/model/sheet.ts';

/** How far a head is looked for, above a cell and from the top of its column. */
const farthest = 1000;

interface Sign {
  readonly text: string;
  readonly row: number;
  readonly column: number;
}

interface SheetRow {
  /** Words, and dates and years before any other number. */
  readonly signs: readonly Sign[];
  /** What may head a column: words, and dates and years where the row has no other numbers. */
  readonly heads: ReadonlyMap<number, Sign>;
  /** The number of a customer or an order, at the beginning. */
  readonly number: Sign | undefined;
  /** A word that has the row for itself. */
  readonly heading: Sign | undefined;
}

/** Answers for many cells of one sheet, up to a column, and reads each row once. */
export class CellSigns {
  readonly #sheet: Sheet;
  readonly #columns: number;
  readonly #rows = new Map<number, SheetRow>();
  readonly #tops = new Map<number, Sign | undefined>();
  readonly #above = new Map<number, Sign | undefined>();
  readonly #lists = new Map<number, number>();
  readonly #dateFormats = new Map<string, boolean>();

  constructor(sheet: Sheet, columns: number) {
    this.#sheet = sheet;
    this.#columns = columns;
  }

  /** Words, dates and years before the cell; then what tells rows apart that have the same ones. */
  ofRow(row: number, column: number, from = 1): readonly string[] {
    const { signs, number } = this.#row(row);
    const all = [...signs, number, ...this.#groupsOf(row, signs), this.#nearest(row, 0)];
    return textsOf(all.filter(sign => sign && sign.column >= from && sign.column < column));
  }

  /** What stands above the cell, the nearest first; then what heads the whole column, and several ones together. */
  ofColumn(row: number, column: number): readonly string[] {
    const near = this.#nearest(row, column);
    const top = this.#topOf(column);
    const own = top && top.row < row ? top : undefined;
    return textsOf([near, own, this.#spanning(near ?? own)]);
  }

  /** The first column of the list that a cell is in: an empty column parts it from another one before it. */
  listFrom(column: number): number {
    const known = this.#lists.get(column);
    if (known !== undefined) return known;
    let from = column;
    while (from > 1 && !this.#isEmpty(from - 1)) from--;
    this.#lists.set(column, from);
    return from;
  }

  /** The nearest word above that has its row for itself. */
  headingAbove(row: number): string | undefined {
    return this.#nearest(row, 0)?.text;
  }

  #isEmpty(column: number): boolean {
    const last = Math.min(this.#sheet.cells.usedBounds().rows, farthest);
    for (let row = 1; row <= last; row++) if (this.#sheet.cells.valueAt(row, column) !== null) return false;
    return true;
  }

  #row(row: number): SheetRow {
    const known = this.#rows.get(row);
    if (known) return known;
    const read = this.#read(row);
    this.#rows.set(row, read);
    return read;
  }

  #read(row: number): SheetRow {
    const signs: Sign[] = [];
    const words = new Set<Sign>();
    let filled = 0;
    let number: Sign | undefined;
    let hasNumbers = false;
    for (let column = 1; column <= this.#columns; column++) {
      const value = this.#sheet.cells.valueAt(row, column);
      if (value === null || value === '') continue;
      filled++;
      const sign = { text: String(value).trim(), row, column };
      if (typeof value === 'string') words.add(sign);
      else {
        if (filled === 1) number = sign;
        hasNumbers ||= !this.#isDay(value, row, column);
      }
      if (words.has(sign) || !hasNumbers) signs.push(sign);
    }
    const heads = signs.filter(sign => !hasNumbers || words.has(sign));
    return {
      signs,
      heads: new Map(heads.map(sign => [sign.column, sign])),
      number,
      heading: filled === 1 && words.size === 1 ? signs[0] : undefined,
    };
  }

  /** A year, or a date. */
  #isDay(value: unknown, row: number, column: number): boolean {
    if (typeof value !== 'number') return false;
    if (Number.isInteger(value) && value >= 1900 && value <= 2100) return true;
    const format = this.#sheet.cells.at(row, column)?.style.numberFormat ?? 'General';
    const known = this.#dateFormats.get(format) ?? isDateFormat(format);
    this.#dateFormats.set(format, known);
    return known;
  }

  /** The names of groups, which only their first rows have. */
  #groupsOf(row: number, [first]: readonly Sign[]): readonly (Sign | undefined)[] {
    const before = Array.from({ length: (first?.column ?? 1) - 1 }, (_, at) => at + 1);
    return before.map(column => this.#nearest(row, column));
  }

  #topOf(column: number): Sign | undefined {
    if (this.#tops.has(column)) return this.#tops.get(column);
    let sign: Sign | undefined;
    for (let row = 1; row <= farthest && !sign; row++) sign = this.#row(row).heads.get(column);
    this.#tops.set(column, sign);
    return sign;
  }

  /** The nearest head above a cell; of column 0 the nearest heading. */
  #nearest(row: number, column: number): Sign | undefined {
    const keyOf = (at: number) => at * (this.#columns + 1) + column;
    const last = Math.max(1, row - farthest);
    let found: Sign | undefined;
    for (let at = row - 1; at >= last && !found; at--) {
      const { heading, heads } = this.#row(at);
      found = column === 0 ? heading : heads.get(column);
      // What stands above that row was looked for already.
      if (!found && this.#above.has(keyOf(at))) {
        found = this.#above.get(keyOf(at));
        break;
      }
    }
    this.#above.set(keyOf(row), found);
    return found;
  }

  /** A head above several others stands over the first of them. */
  #spanning(head: Sign | undefined): Sign | undefined {
    if (!head || head.row === 1) return undefined;
    const { heads } = this.#row(head.row - 1);
    for (let at = head.column; at > 0; at--) {
      const sign = heads.get(at);
      if (sign) return sign;
    }
    return undefined;
  }
}

const textsOf = (signs: readonly (Sign | undefined)[]) => [
  ...new Set(signs.flatMap(sign => (sign ? [sign.text] : []))),
];
