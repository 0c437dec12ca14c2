// The rows of a worksheet: unchanged ones are copied byte by byte, moved ones get other addresses, and the changed ones
// are written anew from what they held.
import type { Piece } from '#core/bytes/spliced-bytes.ts';
import { cellAddress, parseRange, position, type Range } from '#xlsx/model/address.ts';
import type { Cell } from '#xlsx/model/cell.ts';
import type { Sheet } from '#xlsx/model/sheet.ts';
import { elementChildren, localName, type RawElement, rawChild, rawElement } from '#xlsx/raw-xml/element.ts';
import { parseFragment } from '#xlsx/raw-xml/parse.ts';
import { serializeRawElement } from '#xlsx/raw-xml/write.ts';
import type { FileTables } from '#xlsx/save/tables/file-tables.ts';
import { type ChangedRows, changedRows, type StoredState, storedState } from './changed-rows.ts';
import { MovedLines } from './moved-lines.ts';
import { PieceWriter } from './piece-writer.ts';
import { renumberedRow } from './renumbered-row.ts';
import { type StoredRows, storedRows } from './stored-rows.ts';
import { writtenCell } from './write-cell.ts';
import { writeRowFields } from './write-row-fields.ts';

export interface StoredData {
  readonly bytes: Uint8Array;
  readonly from: number;
  readonly to: number;
  /** What stands before the names of the sheet's elements, such as "x:". */
  readonly prefix: string;
}

export interface WrittenRows {
  readonly pieces: readonly Piece[];
  /** Formulas came, went, changed or moved. */
  readonly formulasChanged: boolean;
  /** Cells no longer show a stored text. */
  readonly textsGone: boolean;
}

/** Rows that are written between two pauses. */
const rowsPerStep = 256;
const decoder = new TextDecoder();

/** The new content of `sheetData`. `opened` is the sheet as the stored bytes hold it; nothing for a new one. */
export function* writtenRows(
  stored: StoredData,
  sheet: Sheet,
  opened: Sheet | undefined,
  tables: FileTables,
): Generator<undefined, WrittenRows> {
  // Without an opened sheet there are no stored rows that could have moved, so its shifts don't
  // matter.
  const shifts = (opened && sheet.shifts) ?? [];
  const rows = new MovedLines(shifts, 'row');
  const columns = new MovedLines(shifts, 'column');
  const before = opened && storedState(opened, shifts, rows, columns);
  // Shifts alone settle part of the answer: any shift counts as a change of formulas, and a
  // removal, with its negative count, as texts gone. The callback below can turn the flags on but
  // never off.
  let formulasChanged = shifts.length > 0;
  let textsGone = shifts.some(shift => shift.count < 0);
  const changed = changedRows(sheet, before, (now, then) => {
    formulasChanged ||= now?.formula !== then?.formula;
    textsGone ||= then?.sharedString !== undefined && then.sharedString !== now?.sharedString;
  });
  const out = new PieceWriter();
  // An untouched sheet is copied as one range, without being decoded or indexed.
  if (changed.size === 0 && shifts.length === 0) {
    out.copy(stored.bytes, stored.from, stored.to);
    return { pieces: out.finish(), formulasChanged, textsGone };
  }
  yield;
  // Taking out comments can give new bytes, so from here on offsets belong to `source` and no
  // longer to `stored`.
  const source = withoutComments(stored);
  const index = storedRows(source.bytes, source.from, source.to);
  const writer = new RowWriter(source, index, sheet, before, tables, { rows, columns });
  // This may add rows to `changed`, so it has to run before their numbers are gathered and sorted.
  writer.freeSharedFormulas(changed, shifts.length > 0);
  const wanted = [...changed.keys()].sort((one, other) => one - other);
  let next = 0;
  let written = 0;
  // Writes the changed rows before `end` that have no stored counterpart. Past the last wanted row
  // the comparison is with undefined, which is false and ends the loop.
  const writeUpTo = function* (end: number) {
    for (; wanted[next] < end; next++) {
      out.text(writer.written(undefined, wanted[next], changed.get(wanted[next])!));
      if (++written % rowsPerStep === 0) yield;
    }
  };
  for (const place of index.places) {
    const row = rows.now(place.row);
    // A row number of 0 means that the row was removed, so its stored markup is left out.
    if (row === 0) continue;
    yield* writeUpTo(row);
    const cells = changed.get(row);
    // All smaller wanted rows are written by now, so `next` points at this row. Stepping over it
    // keeps it from being written a second time.
    if (cells) next++;
    // Bytes can be copied only if no address in them changes. After two rows are inserted above
    // it, row 5 becomes row 7 and needs new tags even though its cells are the same.
    if (!cells && row === place.row && columns.areInPlace) out.copy(source.bytes, place.start, place.end);
    else {
      out.text(cells ? writer.written(place, row, cells) : writer.moved(place, row));
      if (++written % rowsPerStep === 0) yield;
    }
  }
  // What is left are changed rows below the last stored one.
  yield* writeUpTo(Number.POSITIVE_INFINITY);
  return { pieces: out.finish(), formulasChanged, textsGone };
}

/** Rows that are commented out would be taken for rows. */
function withoutComments(stored: StoredData): StoredData {
  const { bytes, from, to } = stored;
  // A quick search for "<!" in the bytes comes first, so that a range without comments or CDATA is
  // returned without being decoded.
  let at = bytes.indexOf(33, from);
  while (at >= 0 && at < to && bytes[at - 1] !== 60) at = bytes.indexOf(33, at + 1);
  if (at < 0 || at >= to) return stored;
  // CDATA becomes escaped text, so that a "<" inside it can't be taken for a tag. "&" has to be
  // replaced before "<", or the "&" of each new "&lt;" would be escaped again.
  const text = decoder
    .decode(bytes.subarray(from, to))
    .replace(/<!--[\s\S]*?-->/g, '')
    .replace(/<!\[CDATA\[([\s\S]*?)\]\]>/g, (_, content: string) =>
      content.replaceAll('&', '&amp;').replaceAll('<', '&lt;'),
    );
  const plain = new TextEncoder().encode(text);
  return { ...stored, bytes: plain, from: 0, to: plain.length };
}

interface Place {
  readonly row: number;
  readonly start: number;
  readonly end: number;
}

class RowWriter {
  readonly #source: StoredData;
  readonly #index: StoredRows;
  readonly #sheet: Sheet;
  readonly #before: StoredState | undefined;
  readonly #tables: FileTables;
  readonly #moves: { readonly rows: MovedLines; readonly columns: MovedLines };

  constructor(
    source: StoredData,
    index: StoredRows,
    sheet: Sheet,
    before: StoredState | undefined,
    tables: FileTables,
    moves: { readonly rows: MovedLines; readonly columns: MovedLines },
  ) {
    this.#source = source;
    this.#index = index;
    this.#sheet = sheet;
    this.#before = before;
    this.#tables = tables;
    this.#moves = moves;
  }

  /**
   * A formula that is stored once for many cells stands in its first one. When that one changes, or any of them moved,
   * they are written with formulas of their own.
   */
  freeSharedFormulas(changed: ChangedRows, moved: boolean): void {
    // Works by adding to `changed`: each formula cell in the ranges found is listed there, and so
    // is later written with the formula that the model holds for it.
    const { bytes, from, to } = this.#source;
    if (!this.#before || !holdsSharedFormula(bytes, from, to)) return;
    // After a move one range over the whole sheet, 1048576 rows by 16384 columns, stands for all
    // shared formulas, so the stored rows needn't be parsed here.
    const ranges: Range[] = moved ? [{ top: 1, left: 1, bottom: 2 ** 20, right: 2 ** 14 }] : [];
    for (const place of moved ? [] : this.#index.places) {
      // This loop runs only when nothing moved, so stored row numbers can be looked up directly
      // among the changed ones.
      const cells = changed.get(place.row);
      if (!cells?.size) continue;
      for (const cell of elementChildren(this.#read(place, place.row))) {
        const formula = rawChild(cell, 'f');
        const range = formula?.attrs.get('t') === 'shared' ? formula.attrs.get('ref') : undefined;
        // Only the cell with a `ref` holds the text of the shared formula. If it stays unchanged,
        // the cells that refer to it can stay as they are too.
        if (range && cells.has(position(cell.attrs.get('r')!).column)) ranges.push(parseRange(range));
      }
    }
    for (const range of ranges) {
      this.#sheet.cells.forEachIn(range, cell => {
        if (cell.formula === undefined) return;
        const cells = changed.get(cell.row) ?? new Map<number, Cell | undefined>();
        changed.set(cell.row, cells.set(cell.column, cell));
      });
    }
  }

  /** The markup of a row that only stands elsewhere. */
  moved(place: Place, row: number): string {
    const { columns } = this.#moves;
    const markup = decoder.decode(this.#source.bytes.subarray(place.start, place.end));
    const columnOf = columns.areInPlace ? undefined : (column: number) => columns.now(column);
    // When a cell doesn't name its place, changing the tags alone isn't enough. The row is then
    // parsed and written without changes, which gives every cell its address.
    return renumberedRow(markup, row, columnOf) ?? this.written(place, row, new Map());
  }

  /** The markup of a row with changed cells; "" for one that holds nothing. */
  written(place: Place | undefined, row: number, changes: ReadonlyMap<number, Cell | undefined>): string {
    const { prefix } = this.#source;
    const element = place ? this.#read(place, row) : rawElement(`${prefix}row`, { r: row });
    const cells = new Map<number, RawElement>();
    // Cells are taken out by column and other elements set aside, so that changes can be merged in
    // by column number. `#read` has already given each cell its new address.
    const others = elementChildren(element).filter(each => {
      if (localName(each.name) !== 'c') return true;
      cells.set(position(each.attrs.get('r')!).column, each);
      return false;
    });
    for (const [column, cell] of changes) {
      // The old element is passed on so that what the model doesn't hold of it can be kept.
      if (cell) cells.set(column, writtenCell(cell, prefix, this.#tables, cells.get(column)));
      else cells.delete(column);
    }
    const sorted = [...cells].sort(([one], [other]) => one - other).map(([, cell]) => cell);
    // Cells go back in ascending order of columns, with the other elements behind them; a new cell
    // was added to the end of the map and would otherwise stand last.
    element.children.splice(0, element.children.length, ...sorted, ...others);
    // The stored spans may no longer fit the cells. They are optional, so the row goes without
    // them.
    element.attrs.delete('spans');
    writeRowFields(element, row, this.#sheet, this.#before, this.#tables);
    // One attribute left means only the row number, and a row without children or fields of its
    // own needs no markup.
    return element.children.length === 0 && element.attrs.size === 1 ? '' : serializeRawElement(element);
  }

  /** The stored row at its new place. Rows and cells may leave out where they are; from here on they say it. */
  #read({ start, end }: Place, row: number): RawElement {
    const element = parseFragment(decoder.decode(this.#source.bytes.subarray(start, end)));
    element.attrs.set('r', String(row));
    let stored = 0;
    const kept = element.children.filter(node => {
      if (typeof node !== 'object' || !('name' in node) || localName(node.name) !== 'c') return true;
      const address = node.attrs.get('r');
      // A cell without an address stands one column after the cell before it: after "C5" come 4
      // and 5. Counting uses stored columns, and so includes cells that are dropped below, because
      // the gaps were made before the move.
      stored = address ? position(address).column : stored + 1;
      const column = this.#moves.columns.now(stored);
      if (column > 0) node.attrs.set('r', cellAddress(row, column));
      return column > 0;
    });
    element.children.splice(0, element.children.length, ...kept);
    return element;
  }
}

function holdsSharedFormula(bytes: Uint8Array, from: number, to: number): boolean {
  // Decoding in slices avoids one huge string. Each slice reads 16 bytes into the next one, more
  // than the 8 of the quoted word, so a word cut by the border is still found.
  const slice = 8 * 1024 * 1024;
  for (let at = from; at < to; at += slice) {
    const text = decoder.decode(bytes.subarray(at, Math.min(at + slice + 16, to)));
    // The same characters in a cell's text also count as a hit, which costs extra work but loses
    // no formula.
    if (text.includes('"shared"') || text.includes("'shared'")) return true;
  }
  return false;
}
