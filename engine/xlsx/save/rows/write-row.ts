// Writes one row: its stored bytes, with new cells in the places of those that changed.
import { attributeEntries, removeAttribute, setAttribute } from '#core/lossless/attributes.ts';
import { serialize } from '#core/lossless/node.ts';
import { columnName } from '#xlsx/model/address.ts';
import { sheetRowHidden } from '#xlsx/model/sheet.ts';
import type { RowTables } from '#xlsx/save/tables/file-tables.ts';
import { CellCursor } from './cell-cursor.ts';
import { CellWriter, type RowSource } from './cell-writer.ts';
import type { ChangedRow } from './changed-cells.ts';
import { orderedRow, tagElement } from './cut-row.ts';
import type { PieceWriter } from './piece-writer.ts';
import { RowBytes } from './row-bytes.ts';
import type { StoredRowPlace } from './stored-rows.ts';
import { writeRowFields } from './write-row-fields.ts';

const [space, slash, equals, less, greater, r] = [32, 47, 61, 60, 62, 114];
const quotes = [34, 39];
/** Each row alone would cost more calls than bytes. */
const handedOn = 32 * 1024;
const decoder = new TextDecoder();
const encoder = new TextEncoder();
const spans = encoder.encode('spans=');

export class RowWriter {
  readonly #pieces: PieceWriter;
  readonly #source: RowSource;
  readonly #tables: RowTables;
  readonly #out = new RowBytes();
  readonly #cells: CellWriter;
  readonly #newRow: Uint8Array;
  readonly #rowEnd: Uint8Array;

  /** `pieces` get the rows. */
  constructor(source: RowSource, tables: RowTables, pieces: PieceWriter) {
    this.#pieces = pieces;
    this.#source = source;
    this.#tables = tables;
    this.#cells = new CellWriter(source, tables, this.#out);
    this.#newRow = encoder.encode(`<${source.stored.prefix}row/>`);
    this.#rowEnd = encoder.encode(`</${source.stored.prefix}row>`);
  }

  /** Writes the markup of a row at its place now, with its changed cells; none for one that holds nothing. */
  write(place: StoredRowPlace | undefined, change: ChangedRow): void {
    const { row } = change;
    if (!place) this.#write(this.#newRow, { row, start: 0, end: this.#newRow.length }, change, true);
    else {
      const { bytes } = this.#source.stored;
      if (!this.#write(bytes, place, change, false)) {
        const ordered = orderedRow(decoder.decode(bytes.subarray(place.start, place.end)), place.row);
        const plain = encoder.encode(ordered);
        this.#write(plain, { row: place.row, start: 0, end: plain.length }, change, true);
      }
    }
    if (this.#out.length >= handedOn) this.finish();
  }

  /** A row that stays as it is stored. */
  copy({ start, end }: StoredRowPlace): void {
    this.finish();
    this.#pieces.copy(this.#source.stored.bytes, start, end);
  }

  /** Hands on what is written so far. */
  finish(): void {
    if (this.#out.length > 0) this.#pieces.add(this.#out.taken());
  }

  /** False for a row with anything but cells in their order, unless it `isOrdered`: then the rest follows them. */
  #write(bytes: Uint8Array, place: StoredRowPlace, change: ChangedRow, isOrdered: boolean): boolean {
    const { columns, stored, sheet } = this.#source;
    const out = this.#out;
    const start = out.length;
    const tagEnd = bytes.indexOf(greater, place.start);
    const saysMore = this.#startTag(bytes, place, tagEnd, change);
    out.ascii('>');
    const content = out.length;
    this.#cells.open(change);
    const cursor = new CellCursor(bytes, stored.prefix.length);
    const end = bytes[tagEnd - 1] === slash ? tagEnd + 1 : bytes.lastIndexOf(less, place.end - 1);
    const isMoved = change.row !== place.row || !columns.areInPlace;
    let at = tagEnd + 1;
    let last = 0;
    for (; ; at = cursor.end) {
      while (at < end && bytes[at] <= space) at++;
      if (at >= end || !cursor.read(at)) break;
      if (cursor.column <= last) return this.#takenBack(start);
      last = cursor.column;
      const column = columns.now(last);
      if (column === 0) continue;
      if (this.#cells.writeUpTo(column, cursor)) continue;
      if (isMoved) {
        out.copy(bytes, cursor.start, cursor.letters);
        out.ascii(columnName(column));
        out.ascii(String(change.row));
        out.copy(bytes, cursor.digitsEnd, cursor.end);
      } else out.copy(bytes, cursor.start, cursor.end);
    }
    if (at < end && !isOrdered) return this.#takenBack(start);
    this.#cells.writeRest();
    out.copy(bytes, at, Math.max(at, end));
    if (out.length > content) out.bytes(this.#rowEnd);
    else {
      out.length = content - 1;
      // Where rows are hidden by default, one that is only named is shown.
      const isShown = sheet.rowsHiddenByDefault && sheet.rowHeights.has(change.row);
      if (saysMore || isShown) out.ascii('/>');
      else out.length = start;
    }
    return true;
  }

  #takenBack(start: number): false {
    this.#out.length = start;
    return false;
  }

  /** Writes the start tag up to its end; whether it says more than the row's number. */
  #startTag(bytes: Uint8Array, place: StoredRowPlace, tagEnd: number, change: ChangedRow): boolean {
    const { sheet, before, columns } = this.#source;
    const { row, saysOther } = change;
    // Who holds other cells may reach to other columns.
    const dropsSpans = saysOther || change.to > change.from || !columns.areInPlace;
    const mayHide = sheet.rowsHiddenByDefault && dropsSpans;
    const from = this.#out.length;
    if (!saysOther && !mayHide) {
      const others = this.#copyTag(bytes, place.start, tagEnd, row, dropsSpans);
      if (others !== undefined) return others > 0;
      this.#out.length = from;
    }
    const element = tagElement(decoder.decode(bytes.subarray(place.start, tagEnd + 1)));
    setAttribute(element, 'r', row);
    if (dropsSpans) removeAttribute(element, 'spans');
    if (dropsSpans) writeRowFields(element, row, sheet, before, this.#tables);
    // One that is listed says whether it is hidden.
    if (mayHide && sheetRowHidden(sheet, row)) setAttribute(element, 'hidden', '1');
    this.#out.text(serialize(element).slice(0, -2));
    return attributeEntries(element).length > 1;
  }

  /** How many attributes there are beside the row's number; nothing for a tag that takes a parser. */
  #copyTag(
    bytes: Uint8Array,
    start: number,
    tagEnd: number,
    row: number,
    dropsSpans: boolean,
  ): number | undefined {
    const out = this.#out;
    let others = 0;
    let hasNumber = false;
    let at = start + 1;
    while (bytes[at] > space && bytes[at] !== slash && bytes[at] !== greater) at++;
    out.copy(bytes, start, at);
    while (bytes[at] === space) {
      const name = at + 1;
      let value = name;
      while (bytes[value] > space && bytes[value] !== equals) value++;
      const mark = bytes[value + 1];
      if (value === name || bytes[value] !== equals || !quotes.includes(mark)) return undefined;
      const end = bytes.indexOf(mark, value + 2) + 1;
      if (end === 0 || end > tagEnd) return undefined;
      const isNumber = bytes[name] === r && value === name + 1;
      if (isNumber) {
        out.copy(bytes, at, value + 2);
        out.ascii(String(row));
        out.copy(bytes, end - 1, end);
        hasNumber = true;
      } else if (!dropsSpans || !spans.every((byte, index) => bytes[name + index] === byte)) {
        out.copy(bytes, at, end);
        others++;
      }
      at = end;
    }
    if (at !== tagEnd && !(at === tagEnd - 1 && bytes[at] === slash)) return undefined;
    if (!hasNumber) out.ascii(` r="${row}"`);
    return others;
  }
}
