// The cells of an old sheet, with their formulas as new workbooks write them.
import { f64, i32, stretch, tried, u8, u16 } from '#legacy/shared/bytes.ts';
import { biffError } from '#legacy/workbook/formula/constants.ts';
import { type FormulaContext, relativeTo } from '#legacy/workbook/formula/context.ts';
import { formulaText } from '#legacy/workbook/formula/formula-text.ts';
import { type BiffRecord, joinedData } from '#legacy/workbook/records/biff-records.ts';
import { cellRecord } from '#legacy/workbook/records/record-types.ts';
import { ContinuedReader, longText } from '#legacy/workbook/records/texts.ts';
import { cellAddress } from '#xlsx/model/address.ts';
import type { OldValue } from './book.ts';

/** A text of the list that all sheets share. */
export interface SharedText {
  /**
   * Index into that list, from 0; `take` puts it together from two 16-bit halves, the lower first:
   * 2 and 1 give 65538.
   */
  readonly shared: number;
}

export interface CellFormula {
  /**
   * Empty for a data table, where `table` tells what to calculate.
   */
  readonly text: string;
  /** The cells that an array or a data table fills; the formula stands with the first of them. */
  readonly area?: string;
  readonly table?: DataTable;
}

/** A table that tries inputs: the cells that take them. */
export interface DataTable {
  readonly byRow: boolean;
  readonly inputs: readonly string[];
}

export interface OldCell {
  readonly row: number;
  readonly col: number;
  readonly xf: number;
  /**
   * Set after the cell is already in the reader's list: values while records are taken, formulas
   * only in `finish`.
   */
  value?: OldValue | SharedText;
  formula?: CellFormula;
}

/**
 * Counted from 0, with the last row and column included.
 */
interface Area {
  readonly top: number;
  readonly left: number;
  readonly bottom: number;
  readonly right: number;
}

/** A formula that several cells have, and the cells that may. */
interface Group extends Area {
  readonly kind: 'shared' | 'array' | 'table';
  readonly data: Uint8Array;
}

/**
 * Kept until `finish`, since a formula may point to a group whose record comes after it.
 */
interface StoredFormula {
  readonly cell: OldCell;
  readonly rgce: Uint8Array;
  readonly rgcb: Uint8Array;
}

/**
 * As the first byte of `rgce`, these mean that the formula stands in a group; the row and column
 * to look it up by follow.
 */
const sharedToken = 1;
const tableToken = 2;

/**
 * Takes the records of one sheet in the order of the stream, then `finish` is called once. The
 * order matters: texts and groups name no formula of their own but belong to the one taken last.
 */
export class CellReader {
  readonly #context: FormulaContext;
  readonly #cells: OldCell[] = [];
  readonly #formulas: StoredFormula[] = [];
  /**
   * By the place of the formula cell that came just before the group's record, not by the corner
   * of its area.
   */
  readonly #groups = new Map<number, Group>();

  constructor(context: FormulaContext) {
    this.#context = context;
  }

  /** Whether the record was one of cells. */
  take(record: BiffRecord): boolean {
    const { type, data } = record;
    switch (type) {
      case cellRecord.blank:
        this.#add(data);
        return true;
      case cellRecord.blanks:
        this.#addMany(data, 2);
        return true;
      case cellRecord.number:
        this.#add(data).value = f64(data, 6);
        return true;
      case cellRecord.rk:
        this.#add(data).value = rkNumber(i32(data, 6));
        return true;
      case cellRecord.rks:
        this.#addMany(data, 6);
        return true;
      case cellRecord.sharedText:
        this.#add(data).value = { shared: u16(data, 6) | (u16(data, 8) << 16) };
        return true;
      case cellRecord.label:
      case cellRecord.richLabel:
        this.#add(data).value = longText(data, 6).text;
        return true;
      case cellRecord.boolOrError:
        // Byte 7 tells whether byte 6 is the code of an error or a truth value.
        this.#add(data).value = u8(data, 7) ? { error: biffError(u8(data, 6)) } : u8(data, 6) !== 0;
        return true;
      // Some programs number it as older workbooks did.
      case cellRecord.formula:
      case 0x206:
      case 0x406:
        this.#addFormula(joinedData(record));
        return true;
      case cellRecord.formulaText: {
        // The result of the formula just taken, in place of what its own record gave. The text is
        // tried as a rich one first, then as a plain long one.
        const last = this.#formulas.at(-1);
        if (last)
          last.cell.value =
            tried(() => new ContinuedReader(record).richText().text) ?? longText(joinedData(record), 0).text;
        return true;
      }
      case cellRecord.sharedFormula:
        this.#addGroup('shared', joinedData(record));
        return true;
      case cellRecord.array:
        this.#addGroup('array', joinedData(record));
        return true;
      case cellRecord.table:
        this.#addGroup('table', data);
        return true;
      default:
        return false;
    }
  }

  /** All cells by row and column. A formula that can't be said keeps its value, and `missed` is told. */
  finish(missed: () => void): readonly OldCell[] {
    for (const stored of this.#formulas) {
      tried(() => {
        const formula = this.#formulaOf(stored);
        if (formula) stored.cell.formula = formula;
      }, missed);
    }
    // Sorts the reader's own list in place; cells with the same place stay in the order of their
    // records.
    return this.#cells.sort((one, other) => one.row - other.row || one.col - other.col);
  }

  #add(data: Uint8Array): OldCell {
    const cell: OldCell = { row: u16(data, 0), col: u16(data, 2), xf: u16(data, 4) };
    this.#cells.push(cell);
    return cell;
  }

  /**
   * Row and first column stand once, then an entry for each cell in the columns that follow. The
   * last two bytes are no entry, so the loop stops before them: 12 bytes with entries of 2 make
   * three cells, at 4, 6 and 8.
   */
  #addMany(data: Uint8Array, size: number): void {
    const row = u16(data, 0);
    let col = u16(data, 2);
    for (let at = 4; at + size <= data.length - 2; at += size) {
      const cell: OldCell = { row, col: col++, xf: u16(data, at) };
      if (size === 6) cell.value = rkNumber(i32(data, at + 2));
      this.#cells.push(cell);
    }
  }

  /**
   * The result takes bytes 6 to 13, the length of the tokens stands at 20 and the tokens from 22
   * on; what is left behind them is `rgcb`.
   */
  #addFormula(data: Uint8Array): void {
    const cell = this.#add(data);
    const value = formulaValue(data);
    if (value !== undefined) cell.value = value;
    const length = u16(data, 20);
    this.#formulas.push({ cell, rgce: stretch(data, 22, length), rgcb: data.subarray(22 + length) });
  }

  #addGroup(kind: Group['kind'], data: Uint8Array): void {
    // A group without any formula before it is dropped, as nothing would tell its place.
    const first = this.#formulas.at(-1)?.cell;
    if (!first) return;
    const area = { top: u16(data, 0), bottom: u16(data, 2), left: u8(data, 4), right: u8(data, 5) };
    this.#groups.set(placeOf(first.row, first.col), { kind, data, ...area });
  }

  #formulaOf({ cell, rgce, rgcb }: StoredFormula): CellFormula | undefined {
    const token = rgce[0];
    if (token !== sharedToken && token !== tableToken) {
      return { text: formulaText(rgce, rgcb, this.#context) };
    }
    const group = this.#groupOf(cell, u16(rgce, 1), u16(rgce, 3));
    if (group.kind === 'shared') {
      const length = u16(group.data, 8);
      const formula = stretch(group.data, 10, length);
      // Each cell of the group gets a text of its own, worked out from the same tokens relative to
      // where that cell lies.
      const base = relativeTo(cell.row, cell.col);
      return { text: formulaText(formula, group.data.subarray(10 + length), this.#context, base) };
    }
    // Only the first cell tells the formula of all.
    if (cell.row !== group.top || cell.col !== group.left) return undefined;
    const area = `${cellAddress(group.top + 1, group.left + 1)}:${cellAddress(group.bottom + 1, group.right + 1)}`;
    if (group.kind === 'table') return { text: '', area, table: dataTable(group.data) };
    // The head of an array is four bytes longer than that of a shared formula, so length and
    // tokens stand at 12 and 14 instead of 8 and 10.
    const length = u16(group.data, 12);
    const formula = stretch(group.data, 14, length);
    return { text: formulaText(formula, group.data.subarray(14 + length), this.#context), area };
  }

  /**
   * Looks by the place that the token names, then takes the first group whose area holds the cell.
   * The error thrown when neither is found ends in `finish`, which tells `missed` and leaves the
   * cell its value.
   */
  #groupOf({ row, col }: OldCell, firstRow: number, firstCol: number): Group {
    const named = this.#groups.get(placeOf(firstRow, firstCol));
    if (named) return named;
    for (const group of this.#groups.values()) {
      if (row >= group.top && row <= group.bottom && col >= group.left && col <= group.right) return group;
    }
    throw new Error('The formula that the cell shares is gone');
  }
}

/**
 * Columns are 16-bit numbers, so no two cells share a key: row 2, column 3 gives 131075.
 */
const placeOf = (row: number, col: number) => row * 65_536 + col;

/** A number in 30 bits: whole or the upper part of a fraction, and perhaps a hundred times as large. */
export function rkNumber(value: number): number {
  // Bit 1 marks a whole number, bit 0 one to be divided by 100. So 4943 has both set: 4943 >> 2 is
  // 1235, and the result 12.35. The shift keeps the sign; for a fraction both marks are cleared
  // first.
  const plain = value & 2 ? value >> 2 : upperHalf(value & ~3);
  return value & 1 ? plain / 100 : plain;
}

/**
 * Used again for every number. Only the upper four bytes are ever written, so the lower half stays
 * 0.
 */
const halves = new DataView(new ArrayBuffer(8));

function upperHalf(bits: number): number {
  halves.setInt32(4, bits, true);
  return halves.getFloat64(0, true);
}

/** The value that the old program calculated last; a text follows in a record of its own. */
function formulaValue(data: Uint8Array): OldValue | undefined {
  // Two bytes of 0xffff at the end of the result mean that it is no number; byte 6 then tells the
  // kind and byte 8 the value.
  if (u16(data, 12) !== 0xffff) return f64(data, 6);
  const value = u8(data, 8);
  switch (u8(data, 6)) {
    case 1:
      return value !== 0;
    case 2:
      return { error: biffError(value) };
    case 3:
      return '';
    default:
      return undefined;
  }
}

function dataTable(data: Uint8Array): DataTable {
  // Flag 8 means two input cells, otherwise one; each takes four bytes, row before column, counted
  // from 0.
  const flags = u16(data, 6);
  const input = (at: number) => cellAddress(u16(data, at) + 1, u16(data, at + 2) + 1);
  return { byRow: (flags & 4) !== 0, inputs: flags & 8 ? [input(8), input(12)] : [input(8)] };
}
