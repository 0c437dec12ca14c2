// Writes the changed cells of a row, from left to right.
import { create } from '#core/lossless/edit.ts';
import { first } from '#core/lossless/find.ts';
import { serialize } from '#core/lossless/node.ts';
import { parseElement } from '#core/lossless/parse.ts';
import { escapeText } from '#core/xml/entities.ts';
import { columnName, type Range, rangeHolds } from '#xlsx/model/address.ts';
import type { Cell } from '#xlsx/model/cell.ts';
import { PackedKind } from '#xlsx/model/cells/packed-cells.ts';
import type { Sheet } from '#xlsx/model/sheet.ts';
import type { RowTables } from '#xlsx/save/tables/file-tables.ts';
import type { CellCursor } from './cell-cursor.ts';
import { type ChangedRow, hasSameFormula, type StoredState } from './changed-cells.ts';
import type { MovedLines } from './moved-lines.ts';
import type { RowBytes } from './row-bytes.ts';
import type { SharedFormulas } from './shared-formulas.ts';
import { plainCell, writtenCell, writtenFormula } from './write-cell.ts';

export interface StoredData {
  readonly bytes: Uint8Array;
  readonly from: number;
  readonly to: number;
  /** What stands before the names of the sheet's elements, such as "x:". */
  readonly prefix: string;
}

export interface RowSource {
  readonly stored: StoredData;
  readonly sheet: Sheet;
  /** What the part holds, at the places where it stands now. */
  readonly before: StoredState | undefined;
  readonly columns: MovedLines;
  /** Formulas in these ranges can't stay in the form that they have. */
  readonly freed: readonly Range[];
  readonly shared: SharedFormulas;
}

/** Plain cells of a row, in their order. The records are used again for the next row. */
class PlainCells {
  readonly #cells: { column: number; kind: number; value: number; style: number }[] = [];
  #count = 0;
  #next = 0;

  clear(): void {
    this.#count = this.#next = 0;
  }

  add(column: number, kind: number, value: number, style: number): void {
    const at = this.#count++;
    const cell = this.#cells[at];
    if (cell) {
      cell.column = column;
      cell.kind = kind;
      cell.value = value;
      cell.style = style;
    } else this.#cells.push({ column, kind, value, style });
  }

  /** The one in this column, if there is one. Asked for one column after the other. */
  at(column: number) {
    while (this.#next < this.#count && this.#cells[this.#next].column < column) this.#next++;
    const cell = this.#next < this.#count ? this.#cells[this.#next] : undefined;
    return cell?.column === column ? cell : undefined;
  }
}

const encoder = new TextEncoder();
const everyColumn = (column: number) => column;

export class CellWriter {
  readonly #source: RowSource;
  readonly #tables: RowTables;
  readonly #out: RowBytes;
  readonly #open: Uint8Array;
  readonly #value: Uint8Array;
  readonly #cellEnd: Uint8Array;
  readonly #shared: Uint8Array;
  /** Neighbors mostly look alike. */
  #look = { style: -1, index: 0, text: '' };
  #row = '';
  #rowFormat: number | undefined;
  readonly #hasColumnFormats: boolean;
  /** The changed columns, and the row's cells as they are now; each list is gone through once. */
  #columns: Uint16Array = new Uint16Array(0);
  #next = 0;
  #end = 0;
  readonly #plain = new PlainCells();
  readonly #records: Cell[] = [];
  #nextRecord = 0;
  readonly #takePlain = {
    add: (_row: number, column: number, kind: number, value: number, style: number) => {
      const isChanged = this.#isChanged(column);
      if (isChanged) this.#plain.add(column, kind, value, style);
      return isChanged;
    },
  };
  readonly #takeRecord = (cell: Cell) => void this.#records.push(cell);

  constructor(source: RowSource, tables: RowTables, out: RowBytes) {
    const { prefix } = source.stored;
    this.#source = source;
    this.#tables = tables;
    this.#out = out;
    this.#hasColumnFormats = source.sheet.columnStyles.runs().length > 0;
    this.#open = encoder.encode(`<${prefix}c r="`);
    this.#value = encoder.encode(`<${prefix}v>`);
    this.#shared = encoder.encode(`><${prefix}f t="shared" si="`);
    this.#cellEnd = encoder.encode(`</${prefix}v></${prefix}c>`);
  }

  /** The cells of this row come next. */
  open({ row, columns, from, to }: ChangedRow): void {
    this.#row = String(row);
    this.#rowFormat = this.#source.sheet.rowStyles.get(row);
    this.#columns = columns;
    this.#next = from;
    this.#end = to;
    this.#plain.clear();
    this.#records.length = this.#nextRecord = 0;
    if (from === to) return;
    this.#source.sheet.cells.copyRow(row, row, this.#takePlain, everyColumn, this.#takeRecord);
    this.#next = from;
  }

  /** The next changed column; beyond the last one there is none. */
  get #column(): number {
    return this.#next < this.#end ? this.#columns[this.#next] : Number.POSITIVE_INFINITY;
  }

  /** Asked for one column after the other. */
  #isChanged(column: number): boolean {
    while (this.#column < column) this.#next++;
    return this.#column === column;
  }

  /** Writes all changed cells up to the column, with what is `stored` there; whether it is one of them. */
  writeUpTo(column: number, stored: CellCursor): boolean {
    while (this.#column < column) this.#write(this.#columns[this.#next++], undefined);
    if (this.#column !== column) return false;
    this.#next++;
    this.#write(column, stored);
    return true;
  }

  writeRest(): void {
    while (this.#next < this.#end) this.#write(this.#columns[this.#next++], undefined);
  }

  /** A cell that is gone leaves nothing. */
  #write(column: number, stored: CellCursor | undefined): void {
    const plain = this.#plain.at(column);
    if (plain) {
      this.#writePlain(column, plain.kind, plain.value, plain.style);
      return;
    }
    while (this.#records[this.#nextRecord]?.column < column) this.#nextRecord++;
    const record = this.#records[this.#nextRecord];
    if (record?.column === column) this.#writeRecord(record, stored);
  }

  #writePlain(column: number, kind: number, value: number, style: number): void {
    const out = this.#out;
    const { cells } = this.#source.sheet;
    if (kind === PackedKind.text && value >= cells.tables.strings.storedCount) {
      this.#writeRecord(cells.at(Number(this.#row), column)!, undefined);
      return;
    }
    this.#begin(column, style);
    if (kind === PackedKind.blank) {
      out.ascii('/>');
      return;
    }
    out.ascii(kind === PackedKind.text ? ' t="s">' : kind === PackedKind.boolean ? ' t="b">' : '>');
    this.#finish(value);
  }

  /** The start tag, as far as all cells have it. */
  #begin(column: number, style: number): void {
    const out = this.#out;
    out.bytes(this.#open);
    out.ascii(columnName(column));
    out.ascii(this.#row);
    out.ascii(this.#lookOf(column, style));
  }

  /** The value, and the end tag. */
  #finish(value: number): void {
    this.#out.bytes(this.#value);
    this.#out.number(value);
    this.#out.bytes(this.#cellEnd);
  }

  /** What follows the cell's address. */
  #lookOf(column: number, style: number): string {
    const { index, text } = this.#storedLook(style);
    return index === 0 && this.#isFormatted(column) ? '" s="0"' : text;
  }

  #storedLook(style: number) {
    if (this.#look.style !== style) {
      const index = this.#tables.formats.index(style);
      this.#look = { style, index, text: index ? `" s="${index}"` : '"' };
    }
    return this.#look;
  }

  /** Whether cells of this row would have a format there if they named none: other programs take it from the lines. */
  #isFormatted(column: number): boolean {
    if (this.#rowFormat !== undefined) return this.#rowFormat !== 0;
    return this.#hasColumnFormats && !!this.#source.sheet.columnStyles.get(column);
  }

  /** What the cell names: the first format only where it would have another one without that. */
  #formatOf({ column, styleIndex }: Cell): number | undefined {
    const { index } = this.#storedLook(styleIndex);
    return index !== 0 || this.#isFormatted(column) ? index : undefined;
  }

  #writeRecord(cell: Cell, stored: CellCursor | undefined): void {
    const { before, freed, shared, sheet } = this.#source;
    const { prefix } = this.#source.stored;
    const format = this.#formatOf(cell);
    const plain = cell.formula === undefined ? plainCell(cell, prefix, format, this.#tables) : undefined;
    if (plain !== undefined) {
      this.#out.text(plain);
      return;
    }
    const then = before?.cells.formulaAt(cell.row, cell.column);
    // With another result alone, a formula stays in the form that it has.
    const stays = hasSameFormula(cell, then) && !isIn(freed, cell);
    const group = shared.at(cell.row, cell.column);
    if (stored && stays && !group && format !== 0 && this.#writeResult(stored, cell, then!)) return;
    if (group && !group.ref && this.#writeShared(group.si, cell)) return;
    const markup = group ? undefined : stored?.markup;
    const formula = markup?.includes('f') ? first(parseElement(markup), 'f') : undefined;
    const written = group
      ? create(`${prefix}f`, { t: 'shared', ...group }, group.ref ? [escapeText(cell.formula!)] : [])
      : formula && stays
        ? formula
        : writtenFormula(cell, prefix, formula);
    const marked = this.#tables.spillErrors.marked(sheet, cell);
    this.#out.text(serialize(writtenCell(marked, prefix, format, this.#tables, written)));
  }

  /** Writes a cell that names a formula above it; false for any but those with a number, of which there are many. */
  #writeShared(si: number, { column, value, styleIndex, valueMetadata, uncached }: Cell): boolean {
    if (typeof value !== 'number' || valueMetadata !== undefined || uncached) return false;
    this.#begin(column, styleIndex);
    this.#out.bytes(this.#shared);
    this.#out.number(si);
    this.#out.ascii('"/>');
    this.#finish(value);
    return true;
  }

  /** Writes the stored formula with the number that it gives now; false where more than that differs from `then`. */
  #writeResult(stored: CellCursor, cell: Cell, then: Cell): boolean {
    const { value, styleIndex, valueMetadata } = cell;
    if (typeof value !== 'number' || cell.uncached || cell.dataTable) return false;
    if (styleIndex !== then.styleIndex || valueMetadata !== then.valueMetadata) return false;
    // A type tells of a result that is no number.
    if (stored.hasType) return false;
    const formulaEnd = stored.formulaEnd;
    if (formulaEnd === 0) return false;
    const out = this.#out;
    out.copy(stored.bytes, stored.start, stored.letters);
    out.ascii(columnName(cell.column));
    out.ascii(this.#row);
    out.copy(stored.bytes, stored.digitsEnd, formulaEnd);
    this.#finish(value);
    return true;
  }
}

export const isIn = (ranges: readonly Range[], { row, column }: Cell) =>
  ranges.some(range => rangeHolds(range, row, column));
