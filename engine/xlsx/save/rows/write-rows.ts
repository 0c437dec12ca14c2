// The rows of a worksheet: unchanged ones are copied byte by byte, moved ones get other addresses, and the changed ones
// are written anew from what they held.
import type { Piece } from '#core/bytes/spliced-bytes.ts';
import { lastColumn, lastRow, parseRange, type Range, rangeHolds } from '#xlsx/model/address.ts';
import type { Cell } from '#xlsx/model/cell.ts';
import { type LineShift, type Sheet, sheetRowHidden } from '#xlsx/model/sheet.ts';
import { rawChild, rawElement } from '#xlsx/raw-xml/element.ts';
import { parseFragment } from '#xlsx/raw-xml/parse.ts';
import { serializeRawElement } from '#xlsx/raw-xml/write.ts';
import type { RowTables } from '#xlsx/save/tables/file-tables.ts';
import {
  type ChangedCells,
  type ChangedRows,
  changedRows,
  type StoredState,
  storedState,
} from './changed-rows.ts';
import { type CutRow, cutRow, isEmptyRow, joinedRow, placedCell } from './cut-row.ts';
import { MovedLines } from './moved-lines.ts';
import { PieceWriter } from './piece-writer.ts';
import { longestRenumbered, renumberRow } from './renumbered-row.ts';
import { type SharedFormula, sharingFormulas } from './shared-formulas.ts';
import { freeSharedNumber, type StoredRowPlace, storedRows } from './stored-rows.ts';
import { cellWithResult, isVolatile, plainCell, writtenCell, writtenFormula } from './write-cell.ts';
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
  /** Some formulas have no result, or none that others would agree to. */
  readonly lacksResults: boolean;
  /** Cells no longer show a stored text. */
  readonly textsGone: boolean;
  /** Some of the written cells still wait for their result. */
  readonly awaitsResults: boolean;
}

/** Rows that are written between two pauses. */
const rowsPerStep = 256;
const decoder = new TextDecoder();

/** The new content of `sheetData`. `opened` is the sheet as the stored bytes hold it; nothing for a new one. */
export function* writtenRows(
  stored: StoredData,
  sheet: Sheet,
  opened: Sheet | undefined,
  tables: RowTables,
): Generator<undefined, WrittenRows> {
  const shifts = (opened && sheet.shifts) ?? [];
  const rows = new MovedLines(shifts, 'row');
  const columns = new MovedLines(shifts, 'column');
  const before = opened && storedState(opened, shifts, rows, columns);
  let formulasChanged = shifts.length > 0;
  let textsGone = shifts.some(shift => shift.count < 0);
  let lacksResults = false;
  let awaitsResults = false;
  const changed = yield* changedRows(sheet, before, (now, then) => {
    lacksResults ||= now?.formula !== undefined && (now.uncached === true || now.value === '#NAME?');
    awaitsResults ||= now?.uncached === true;
    formulasChanged ||= now?.formula !== then?.formula;
    textsGone ||= then?.sharedString !== undefined && then.sharedString !== now?.sharedString;
  });
  const out = new PieceWriter();
  if (changed.size === 0 && shifts.length === 0) {
    out.copy(stored.bytes, stored.from, stored.to);
    return { pieces: out.finish(), formulasChanged, lacksResults, textsGone, awaitsResults };
  }
  yield;
  const source = withoutComments(stored);
  const { places, unnumbered, sharesFormulas } = yield* storedRows(source.bytes, source.from, source.to);
  const freed = before && sharesFormulas ? freedRanges(source, places, changed, before, shifts) : [];
  freeSharedFormulas(sheet, freed, changed);
  const isNew = (cell: Cell) =>
    !isVolatile(cell.formula!) &&
    !(hasSameFormula(cell, before?.cells.formulaAt(cell.row, cell.column)) && !isIn(freed, cell));
  const firstNumber = () => (sharesFormulas ? freeSharedNumber(source.bytes, source.from, source.to) : 0);
  const mayShare = formulasChanged || freed.length > 0;
  const shared = mayShare ? yield* sharingFormulas(changed, isNew, firstNumber) : new Map();
  const writer = new RowWriter({ stored: source, sheet, before, columns, freed, shared }, tables);
  const wanted = [...changed.keys()].sort((one, other) => one - other);
  // Rows that don't say their number depend on those before them.
  const stays = columns.areInPlace && !unnumbered;
  let next = 0;
  let work = 0;
  for (const place of places) {
    const row = rows.now(place.row);
    if (row === 0) continue;
    for (; wanted[next] < row; next++) {
      out.text(writer.written(undefined, wanted[next], changed.get(wanted[next])));
      if (++work % rowsPerStep === 0) yield;
    }
    const cells = changed.get(row);
    if (cells) next++;
    if (!cells && row === place.row && stays) {
      out.copy(source.bytes, place.start, place.end);
      continue;
    }
    const renumber = (room: Uint8Array) => renumberRow(source.bytes, place, row, source.prefix.length, room);
    const isWritten = !cells && stays && out.bytes(longestRenumbered(place), renumber);
    if (!isWritten) out.text(writer.written(place, row, cells));
    if (++work % rowsPerStep === 0) yield;
  }
  for (; next < wanted.length; next++) {
    out.text(writer.written(undefined, wanted[next], changed.get(wanted[next])));
    if (++work % rowsPerStep === 0) yield;
  }
  return { pieces: out.finish(), formulasChanged, lacksResults, textsGone, awaitsResults };
}

/** Rows that are commented out would be taken for rows. */
function withoutComments(stored: StoredData): StoredData {
  const { bytes, from, to } = stored;
  let at = bytes.indexOf(33, from);
  while (at >= 0 && at < to && bytes[at - 1] !== 60) at = bytes.indexOf(33, at + 1);
  if (at < 0 || at >= to) return stored;
  const text = decoder
    .decode(bytes.subarray(from, to))
    .replace(/<!--[\s\S]*?-->/g, '')
    .replace(/<!\[CDATA\[([\s\S]*?)\]\]>/g, (_, content: string) =>
      content.replaceAll('&', '&amp;').replaceAll('<', '&lt;'),
    );
  const plain = new TextEncoder().encode(text);
  return { ...stored, bytes: plain, from: 0, to: plain.length };
}

interface RowSource {
  readonly stored: StoredData;
  readonly sheet: Sheet;
  /** What the part holds, at the places where it stands now. */
  readonly before: StoredState | undefined;
  readonly columns: MovedLines;
  /** Formulas in these ranges can't stay in the form that they have. */
  readonly freed: readonly Range[];
  readonly shared: ReadonlyMap<Cell, SharedFormula>;
}

class RowWriter {
  readonly #source: RowSource;
  readonly #tables: RowTables;

  constructor(source: RowSource, tables: RowTables) {
    this.#source = source;
    this.#tables = tables;
  }

  /** The markup of a row at its place now, with its changed cells; "" for one that holds nothing. */
  written(place: StoredRowPlace | undefined, row: number, changes: ChangedCells | undefined): string {
    const { stored: data, sheet, before, columns } = this.#source;
    const stored = place
      ? this.#cut(place, row)
      : { element: rawElement(`${data.prefix}row`, { r: row }), cells: new Map<number, string>(), rest: '' };
    const { element, cells } = stored;
    if (!changes && columns.areInPlace) return this.#joined(stored, row);
    for (const [column, cell] of changes ?? []) {
      if (cell) cells.set(column, this.#cell(cell, cells.get(column)));
      else cells.delete(column);
    }
    element.attrs.delete('spans');
    writeRowFields(element, row, sheet, before, this.#tables);
    // Where rows are hidden by default, one that is listed says whether it is.
    if (sheet.rowsHiddenByDefault && sheetRowHidden(sheet, row)) element.attrs.set('hidden', '1');
    return this.#joined(stored, row);
  }

  #cell(cell: Cell, stored: string | undefined): string {
    const { before, freed, shared } = this.#source;
    const { prefix } = this.#source.stored;
    const { row, column } = cell;
    const plain = plainCell(cell, prefix, this.#tables);
    if (plain !== undefined) return plain;
    const then = before?.cells.formulaAt(row, column);
    // With another result alone, a formula stays in the form that it has.
    const stays = hasSameFormula(cell, then) && !isIn(freed, cell);
    const group = shared.get(cell);
    const result = stored && stays && !group && cellWithResult(stored, cell, then!, prefix);
    if (result) return result;
    const formula = stored?.includes('f') ? rawChild(parseFragment(stored), 'f') : undefined;
    const written = group
      ? rawElement(`${prefix}f`, { t: 'shared', ...group }, group.ref ? [cell.formula!] : [])
      : formula && stays
        ? formula
        : writtenFormula(cell, prefix, formula);
    const marked = this.#tables.spillErrors.marked(this.#source.sheet, cell);
    return serializeRawElement(writtenCell(marked, prefix, this.#tables, written));
  }

  /** Where rows are hidden by default, one that is only named is shown. */
  #joined(stored: CutRow, row: number): string {
    const { rowsHiddenByDefault, rowHeights } = this.#source.sheet;
    const isShown = rowsHiddenByDefault && rowHeights.has(row);
    return isEmptyRow(stored) && !isShown ? '' : joinedRow(stored);
  }

  /** The stored row with its cells at their new places. */
  #cut({ row: storedRow, start, end }: StoredRowPlace, row: number): CutRow {
    const { columns } = this.#source;
    const { bytes } = this.#source.stored;
    const stored = cutRow(decoder.decode(bytes.subarray(start, end)), row);
    if (row === storedRow && columns.areInPlace) return stored;
    const cells = new Map<number, string>();
    for (const [before, markup] of stored.cells) {
      const column = columns.now(before);
      if (column > 0) cells.set(column, placedCell(markup, row, column));
    }
    return { ...stored, cells };
  }
}

const isIn = (ranges: readonly Range[], { row, column }: Cell) =>
  ranges.some(range => rangeHolds(range, row, column));

function hasSameFormula(now: Cell | undefined, then: Cell | undefined): boolean {
  return (
    now?.formula !== undefined &&
    now.formula === then?.formula &&
    (now.array === then.array || JSON.stringify(now.array) === JSON.stringify(then.array))
  );
}

const everywhere: Range = { top: 1, left: 1, bottom: lastRow, right: lastColumn };

/**
 * A formula that is stored once for many cells stands in its first one. These are the cells that lose it, since that one
 * has another formula now, or any of them moved.
 */
function freedRanges(
  { bytes }: StoredData,
  places: readonly StoredRowPlace[],
  changed: ChangedRows,
  before: StoredState,
  shifts: readonly LineShift[],
): readonly Range[] {
  if (shifts.length > 0) return [everywhere];
  return places.flatMap(({ row, start, end }) => {
    const cells = changed.get(row);
    if (!cells?.size) return [];
    const stored = cutRow(decoder.decode(bytes.subarray(start, end)), row).cells;
    return [...cells].flatMap(([column, cell]) => {
      const markup = stored.get(column);
      if (!markup?.includes('shared') || hasSameFormula(cell, before.cells.formulaAt(row, column))) return [];
      return sharedRange(markup) ?? [];
    });
  });
}

/** The formulas in these ranges are written in full. */
function freeSharedFormulas(sheet: Sheet, ranges: readonly Range[], changed: ChangedRows): void {
  for (const range of ranges) {
    sheet.cells.forEachIn(range, cell => {
      if (cell.formula === undefined) return;
      const cells: ChangedCells = changed.get(cell.row) ?? new Map();
      changed.set(cell.row, cells.set(cell.column, cell));
    });
  }
}

/** The cells that share the formula which this one holds. */
function sharedRange(markup: string): Range | undefined {
  const formula = rawChild(parseFragment(markup), 'f');
  const range = formula?.attrs.get('t') === 'shared' ? formula.attrs.get('ref') : undefined;
  return range === undefined ? undefined : parseRange(range);
}
