// What was copied: an area of one version of a workbook, so that later edits don't show when it is pasted.
import { finished } from '#core/bytes/paced.ts';
import { create } from '#core/lossless/edit.ts';
import type { LosslessNode } from '#core/lossless/node.ts';
import { UserFacingError } from '#types/errors.ts';
import { tr } from '#types/tr.ts';
import { rearranged } from '#xlsx/edit/data/sorting/rearranged.ts';
import type { RefPart } from '#xlsx/formula/language/reference.ts';
import { thisRowStoredFormula } from '#xlsx/formula/language/table-references.ts';
import { FormulaSyntaxError, lex } from '#xlsx/formula/language/tokenize.ts';
import { ownRowToCopies } from '#xlsx/formula/rewrite/table-to-cells.ts';
import { formulaTranslator } from '#xlsx/formula/rewrite/translate.ts';
import { sheetMarkup } from '#xlsx/markup/sheet-markup.ts';
import { lastRow, type Range } from '#xlsx/model/address.ts';
import type { Cell } from '#xlsx/model/cell.ts';
import { CellGrid } from '#xlsx/model/cells/cell-grid.ts';
import { cellAt } from '#xlsx/model/cells/moved-cells.ts';
import { copiedArray } from '#xlsx/model/copied-array.ts';
import { LineMap } from '#xlsx/model/line-map.ts';
import { changedSheet, type Sheet, tableAt } from '#xlsx/model/sheet.ts';
import { shownRanges } from '#xlsx/model/shown-ranges.ts';
import type { Workbook } from '#xlsx/model/workbook.ts';
import type { CarriedBelongings } from './belongings/belongings.ts';
import { composed, type LineMove, type Placement } from './placement.ts';

export interface CopiedCells {
  readonly book: Workbook;
  readonly sheet: number;
  readonly range: Range;
  /** The cells move: they leave their place, and formulas that name them follow. */
  readonly cut: boolean;
  /** They only change places with others of their columns (`row`) or rows (`column`), which slide into the old one. */
  readonly passes?: 'row' | 'column';
  /** The area was put together from several: where on the sheet its lines came from. */
  readonly gathered?: Placement;
  /** A filter showed only these rows of whole columns. */
  readonly ofColumns?: true;
  /** What lay on cells that come from another workbook; else the sheet's own markup tells it. */
  readonly carried?: CarriedBelongings;
}

/** The sheet of the copied cells. Throws where it is gone. */
export function sourceSheet({ book, sheet: id }: Omit<CopiedCells, 'cut'>): Sheet {
  const source = book.sheets.find(sheet => sheet.id === id);
  if (!source) throw new UserFacingError(tr('The copied cells are no longer there.'));
  return source;
}

/** What the sheet's part says around the copied cells; nothing for cells of another workbook. */
export function sourceMarkup(copied: CopiedCells): LosslessNode {
  const { package: source } = copied.book;
  const { part } = sourceSheet(copied);
  return source.has(part) ? sheetMarkup(source.partPeekBytes(part)).root : create('worksheet');
}

/** How often the cells are put into an area that has room for more of them. */
export const pastedWay = ({ cut, ofColumns }: CopiedCells) => (cut ? 'cut' : ofColumns ? 'once' : 'copied');

/** Where what lies on the sheet goes, when the copied area is placed like that. */
export const fromSheet = ({ gathered }: Pick<CopiedCells, 'gathered'>, placement: Placement): Placement =>
  gathered ? composed(gathered, placement) : placement;

/** The cells of the sheet among which all lies that was copied. */
export function sheetRange({ range, gathered }: Pick<CopiedCells, 'range' | 'gathered'>): Range {
  if (!gathered) return range;
  const first = (moves: readonly LineMove[]) =>
    moves.reduce((least, { from }) => Math.min(least, from), lastRow);
  const last = (moves: readonly LineMove[]) =>
    moves.reduce((most, { from, count }) => Math.max(most, from + count - 1), 1);
  const { rows, columns } = gathered;
  return { top: first(rows), left: first(columns), bottom: last(rows), right: last(columns) };
}

/**
 * Several areas count as one when they lie in the same rows or in the same columns. Of a filtered list only the rows
 * that are seen come along; what is cut moves with its hidden rows.
 */
export function copiedCells(
  book: Workbook,
  sheet: Sheet,
  ranges: readonly Range[],
  cut = false,
): CopiedCells {
  const [first] = ranges;
  if (cut && ranges.length > 1) {
    throw new UserFacingError(tr('Several areas can’t be moved at once. Select one area.'));
  }
  const plain = { book, sheet: sheet.id, range: first, cut };
  if (cut) return plain;
  const sameColumns = ranges.every(({ left, right }) => left === first.left && right === first.right);
  const sameRows = ranges.every(({ top, bottom }) => top === first.top && bottom === first.bottom);
  if (!sameColumns && !sameRows) {
    throw new UserFacingError(
      tr('These areas can’t be copied together. Select areas in the same rows or in the same columns.'),
    );
  }
  const besides = sameColumns
    ? { sheet, range: first, moves: [stayingLines(first.left, first.right)] }
    : columnsJoined(sheet, ranges);
  const joined = rowsJoined(besides.sheet, sameColumns ? ranges : [besides.range]);
  if (joined.sheet === sheet) return { ...plain, range: joined.range };
  const sheets = book.sheets.map(each => (each === sheet ? joined.sheet : each));
  return {
    ...plain,
    book: { ...book, sheets },
    range: joined.range,
    gathered: { rows: joined.moves, columns: besides.moves },
    ...(first.top === 1 && first.bottom === lastRow && { ofColumns: true }),
  };
}

interface JoinedArea {
  /** The very sheet where nothing had to be put together. */
  readonly sheet: Sheet;
  readonly range: Range;
  readonly moves: readonly LineMove[];
}

const stayingLines = (first: number, last: number): LineMove => ({
  from: first,
  to: first,
  count: last - first + 1,
});

/** The rows of the areas that are seen, one below the other. */
function rowsJoined(sheet: Sheet, ranges: readonly Range[]): JoinedArea {
  const inOrder = ranges.toSorted((one, other) => one.top - other.top);
  const [first] = inOrder;
  const asIs = { sheet, range: first, moves: [stayingLines(first.top, first.bottom)] };
  const shown = shownRanges(sheet, inOrder);
  if (shown.length === 0 || (ranges.length === 1 && shown.length === 1 && shown[0].top === first.top)) {
    // Behind the last row that is seen, nothing was meant.
    return shown[0] && shown[0].bottom < first.bottom ? { ...asIs, range: shown[0] } : asIs;
  }
  const moves: LineMove[] = [];
  let next = first.top;
  for (const { top, bottom } of shown) {
    const end = Math.min(bottom, Math.max(sheet.cells.rowsEnd - 1, top));
    moves.push({ from: top, to: next, count: end - top + 1 });
    next += end - top + 1;
    if (end < bottom) break;
  }
  const sources = new Map(
    moves.flatMap(({ from, to, count }) =>
      Array.from({ length: count }, (_, at) => [to + at, from + at] as const),
    ),
  );
  const cells = finished(rearranged(sheet.cells, first, row => sources.get(row) ?? row));
  for (const { from, to, count } of moves)
    sheet.cells.forEachIn({ ...first, top: from, bottom: from + count - 1 }, cell => {
      if (leansOnRows(sheet, cell, first)) {
        cells.set(cellAt(resultOf(cell), cell.row - from + to, cell.column));
      }
    });
  // All of these rows are seen.
  const joined = changedSheet(sheet, { cells, hiddenRows: LineMap.empty as LineMap<true> });
  return { sheet: joined, range: { ...first, bottom: next - 1 }, moves };
}

/** Without the formula. */
function resultOf({ formula: _, array: __, uncached: ___, ...result }: Cell): Cell {
  return result;
}

/** Sums of rows above, say: without those between, only their results are still right. */
const leansOnRows = (sheet: Sheet, cell: Cell, copied: Range): boolean =>
  readsElsewhere(cell, part => part.row !== undefined && !part.absRow && part.row !== cell.row) ||
  readsTable(sheet, cell, copied);

/** Whether a part of any of the formula's references holds. */
function readsElsewhere({ formula }: Cell, isOther: (part: RefPart) => boolean): boolean {
  if (formula === undefined) return false;
  try {
    return lex(formula).references.some(each =>
      [each?.start, each?.end].some(part => part !== undefined && isOther(part)),
    );
  } catch (error) {
    if (error instanceof FormulaSyntaxError) return false;
    throw error;
  }
}

/** Whether the formula reads more of its table than the copied cells of its row. */
function readsTable(sheet: Sheet, { formula, row, column }: Cell, copied: Pick<Range, 'left' | 'right'>) {
  const table = formula?.includes('[') ? tableAt(sheet, row, column) : undefined;
  if (formula === undefined || !table) return false;
  const rest = ownRowToCopies(thisRowStoredFormula(formula, table.name), table, row, copied);
  return rest?.toLowerCase().includes(`${table.name.toLowerCase()}[`) ?? true;
}

/** The columns of the areas, one beside the other. */
function columnsJoined(sheet: Sheet, ranges: readonly Range[]): JoinedArea {
  const inOrder = ranges.toSorted((one, other) => one.left - other.left);
  const [{ top, left, bottom }] = inOrder;
  const cells = new CellGrid(sheet.cells.tables);
  const moves: LineMove[] = [];
  let next = left;
  for (const range of inOrder) {
    const count = range.right - range.left + 1;
    sheet.cells.forEachIn(range, cell => {
      const kept = leansOnColumns(sheet, cell) ? resultOf(cell) : cell;
      cells.set(movedAcross(kept, next - range.left));
    });
    moves.push({ from: range.left, to: next, count });
    next += count;
  }
  const joined = changedSheet(sheet, { cells, hiddenColumns: LineMap.empty as LineMap<true> });
  return { sheet: joined, range: { top, left, bottom, right: next - 1 }, moves };
}

/** What is calculated from columns that may not come along, or stand elsewhere then, keeps its result alone. */
const leansOnColumns = (sheet: Sheet, cell: Cell): boolean =>
  readsElsewhere(cell, part => part.column !== undefined && !part.absColumn && part.column !== cell.column) ||
  readsTable(sheet, cell, noColumns);

const noColumns = { left: 0, right: 0 };

function movedAcross(cell: Cell, columns: number): Cell {
  const { array, spilled, ...moved } = cellAt(cell, cell.row, cell.column + columns);
  if (cell.formula === undefined) return moved;
  const formula = formulaTranslator(cell.formula)(0, columns);
  return { ...moved, ...copiedArray(cell, moved.row, moved.column), formula };
}

/**
 * Whether rules and checks of that range come along. Where cells only change places, those of a wider range lie on all of
 * them, before and afterwards.
 */
export function comesAlong({ range, passes }: CopiedCells, { top, left, bottom, right }: Range): boolean {
  if (!passes) return true;
  return passes === 'row'
    ? left >= range.left && right <= range.right
    : top >= range.top && bottom <= range.bottom;
}
