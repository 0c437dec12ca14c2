// The rows of a worksheet: unchanged ones are copied byte by byte, moved ones get other addresses, and the changed ones
// are written anew from what they held.
import type { Piece } from '#core/bytes/spliced-bytes.ts';
import { attribute } from '#core/lossless/attributes.ts';
import { first } from '#core/lossless/find.ts';
import { parseElement } from '#core/lossless/parse.ts';
import { lastColumn, lastRow, parseRange, type Range } from '#xlsx/model/address.ts';
import type { Cell } from '#xlsx/model/cell.ts';
import type { LineShift, Sheet } from '#xlsx/model/sheet.ts';
import type { RowTables } from '#xlsx/save/tables/file-tables.ts';
import { isIn, type StoredData } from './cell-writer.ts';
import {
  type ChangedCells,
  type ChangedRow,
  changedCells,
  hasSameFormula,
  type StoredState,
  storedState,
} from './changed-cells.ts';
import { cutRow } from './cut-row.ts';
import { MovedLines } from './moved-lines.ts';
import { PieceWriter } from './piece-writer.ts';
import { SharedFormulas, sharingFormulas } from './shared-formulas.ts';
import { areRowsFound, freeSharedNumber, holdsArea, type RowPlaces, storedRows } from './stored-rows.ts';
import { isVolatile } from './write-cell.ts';
import { RowWriter } from './write-row.ts';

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

/**
 * The new content of `sheetData`. `opened` is the sheet as the stored bytes hold it; nothing for a new one. `grown` hears
 * from time to time what is written so far.
 */
export function* writtenRows(
  stored: StoredData,
  sheet: Sheet,
  opened: Sheet | undefined,
  tables: RowTables,
  grown?: (pieces: readonly Piece[]) => void,
): Generator<undefined, WrittenRows> {
  const shifts = (opened && sheet.shifts) ?? [];
  const rows = new MovedLines(shifts, 'row');
  const columns = new MovedLines(shifts, 'column');
  const before = opened && storedState(opened, shifts, rows, columns);
  let formulasChanged = shifts.length > 0;
  let textsGone = shifts.some(shift => shift.count < 0);
  let lacksResults = false;
  let awaitsResults = false;
  const changed = yield* changedCells(sheet, before, {
    record: (now, then) => {
      lacksResults ||= now?.formula !== undefined && (now.uncached === true || now.value === '#NAME?');
      awaitsResults ||= now?.uncached === true;
      formulasChanged ||= now?.formula !== then?.formula;
      textsGone ||= then?.sharedString !== undefined && then.sharedString !== now?.sharedString;
    },
    textGone: () => {
      textsGone = true;
    },
  });
  const out = new PieceWriter(grown);
  if (changed.size === 0 && shifts.length === 0) {
    out.copy(stored.bytes, stored.from, stored.to);
    return { pieces: out.finish(), formulasChanged, lacksResults, textsGone, awaitsResults };
  }
  yield;
  const source = withoutComments(stored);
  const { places, unnumbered, sharesFormulas } = yield* storedRows(source.bytes, source.from, source.to);
  const freed =
    before && sharesFormulas ? yield* freedRanges(source, places, changed, sheet, before, shifts) : [];
  yield* freeSharedFormulas(sheet, freed, changed);
  const isNew = (cell: Cell) =>
    (isIn(freed, cell) || !hasSameFormula(cell, before?.cells.formulaAt(cell.row, cell.column))) &&
    !isVolatile(cell.formula!);
  function* firstNumber() {
    return sharesFormulas ? yield* freeSharedNumber(source.bytes, source.from, source.to) : 0;
  }
  const mayShare = formulasChanged || freed.length > 0;
  const shared = mayShare
    ? yield* sharingFormulas(changed.formulas, isNew, firstNumber)
    : new SharedFormulas();
  const writer = new RowWriter({ stored: source, sheet, before, columns, freed, shared }, tables, out);
  // Rows that don't say their number depend on those before them.
  const mayStay = columns.areInPlace && !unnumbered;
  yield* writingInOrder(writer, changed, { places, rows, mayStay });
  return { pieces: out.finish(), formulasChanged, lacksResults, textsGone, awaitsResults };
}

const untouched = { columns: new Uint16Array(0), from: 0, to: 0, saysOther: false };

interface StoredOrder {
  readonly places: RowPlaces;
  readonly rows: MovedLines;
  /** Rows that nobody touched can be copied as they are. */
  readonly mayStay: boolean;
}

function* writingInOrder(
  writer: RowWriter,
  changed: ChangedCells,
  { places, rows, mayStay }: StoredOrder,
): Generator<undefined> {
  const wanted = changed.rows();
  let next = wanted.next().value;
  let change: ChangedRow | undefined;
  let work = 0;
  for (let at = 0; at < places.length; at++) {
    const place = places.at(at);
    const row = rows.now(place.row);
    if (row === 0) continue;
    for (; next && next.row < row; next = wanted.next().value) {
      writer.write(undefined, next);
      if (++work % rowsPerStep === 0) yield;
    }
    if (next?.row === row) {
      change = next;
      next = wanted.next().value;
    }
    // A damaged file may hold a row twice.
    const isChanged = change?.row === row;
    if (!isChanged && row === place.row && mayStay) {
      writer.copy(place);
      continue;
    }
    writer.write(place, isChanged ? change! : { ...untouched, row });
    if (++work % rowsPerStep === 0) yield;
  }
  for (; next; next = wanted.next().value) {
    writer.write(undefined, next);
    if (++work % rowsPerStep === 0) yield;
  }
  writer.finish();
}

/** Rows that are commented out would be taken for rows. */
function withoutComments(stored: StoredData): StoredData {
  const { bytes, from, to } = stored;
  if (areRowsFound(bytes, from, to)) return stored;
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

const everywhere: Range = { top: 1, left: 1, bottom: lastRow, right: lastColumn };

/**
 * A formula that is stored once for many cells stands in its first one. These are the cells that lose it, since that one
 * has another formula now, or any of them moved.
 */
function* freedRanges(
  { bytes }: StoredData,
  places: RowPlaces,
  changed: ChangedCells,
  sheet: Sheet,
  before: StoredState,
  shifts: readonly LineShift[],
): Generator<undefined, readonly Range[]> {
  if (shifts.length > 0) return [everywhere];
  const freed: Range[] = [];
  const inOrder = Array.from({ length: places.length }, (_, at) => places.at(at)).sort(
    (one, other) => one.row - other.row,
  );
  let next = 0;
  let work = 0;
  for (const { row, columns, from, to } of changed.rows()) {
    while (inOrder[next]?.row < row) next++;
    for (; inOrder[next]?.row === row; next++) {
      if (++work % rowsPerStep === 0) yield;
      const { start, end } = inOrder[next];
      // Only the first cell of a group says where the others are.
      if (from === to || !holdsArea(bytes, start, end)) continue;
      const stored = cutRow(decoder.decode(bytes.subarray(start, end)), row).cells;
      for (const column of columns.subarray(from, to)) {
        const markup = stored.get(column);
        if (!markup?.includes('shared')) continue;
        if (hasSameFormula(sheet.cells.formulaAt(row, column), before.cells.formulaAt(row, column))) continue;
        const range = sharedRange(markup);
        if (range) freed.push(range);
      }
    }
  }
  return freed;
}

/** The formulas in these ranges are written in full. */
function* freeSharedFormulas(
  { cells }: Sheet,
  ranges: readonly Range[],
  changed: ChangedCells,
): Generator<undefined> {
  const free = (cell: Cell) => {
    if (cell.formula === undefined) return;
    changed.formulas.push(cell);
    changed.add(cell.row, cell.column);
  };
  for (const range of ranges) {
    if (range === everywhere) for (const _ of cells.eachFormula(free)) yield;
    else cells.forEachIn(range, free);
    yield;
  }
}

/** The cells that share the formula which this one holds. */
function sharedRange(markup: string): Range | undefined {
  const formula = first(parseElement(markup), 'f');
  const range = attribute(formula, 't') === 'shared' ? attribute(formula, 'ref') : undefined;
  return range === undefined ? undefined : parseRange(range);
}
