// What was copied: an area of one version of a workbook, so that later edits don't show when it is pasted.
import { finished } from '#core/bytes/paced.ts';
import { UserFacingError } from '#types/errors.ts';
import { tr } from '#types/tr.ts';
import { rearranged } from '#xlsx/edit/data/sorting/rearranged.ts';
import { formulaTranslator } from '#xlsx/formula/rewrite/translate.ts';
import type { Range } from '#xlsx/model/address.ts';
import type { Cell } from '#xlsx/model/cell.ts';
import { CellGrid } from '#xlsx/model/cell-grid.ts';
import { cellAt } from '#xlsx/model/moved-cells.ts';
import { changedSheet, type Sheet, sheetRowFiltered } from '#xlsx/model/sheet.ts';
import type { Workbook } from '#xlsx/model/workbook.ts';
import type { RawElement } from '#xlsx/raw-xml/element.ts';

/** Rules that share their cells, without the prefixes of their part; `formats` holds that of each rule. */
export interface CarriedRules {
  readonly block: RawElement;
  readonly formats: readonly (RawElement | undefined)[];
}

export interface CopiedCells {
  readonly book: Workbook;
  readonly sheet: number;
  readonly range: Range;
  /** The cells move: they leave their place, and formulas that name them follow. */
  readonly cut: boolean;
  /** The area was put together from several: what else lies on the sheet doesn't fit to it. */
  readonly joined?: true;
  /** The conditional formats of cells that come from another workbook. */
  readonly rules?: readonly CarriedRules[];
}

/** The sheet of the copied cells. Throws where it is gone. */
export function sourceSheet({ book, sheet: id }: Omit<CopiedCells, 'cut'>): Sheet {
  const source = book.sheets.find(sheet => sheet.id === id);
  if (!source) throw new UserFacingError(tr('The copied cells are no longer there.'));
  return source;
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
  const besides = sameColumns ? { sheet, range: first } : columnsJoined(sheet, ranges);
  const joined = rowsJoined(besides.sheet, sameColumns ? ranges : [besides.range]);
  if (joined.sheet === sheet) return plain;
  const sheets = book.sheets.map(each => (each === sheet ? joined.sheet : each));
  return { ...plain, book: { ...book, sheets }, range: joined.range, joined: true };
}

interface JoinedArea {
  /** The very sheet where nothing had to be put together. */
  readonly sheet: Sheet;
  readonly range: Range;
}

/** The rows of the areas that are seen, one below the other. */
function rowsJoined(sheet: Sheet, ranges: readonly Range[]): JoinedArea {
  const inOrder = ranges.toSorted((one, other) => one.top - other.top);
  const [first] = inOrder;
  const isFiltered = sheet.filtered || sheet.tables.some(({ filtered }) => filtered);
  if (ranges.length === 1 && !isFiltered) return { sheet, range: first };
  const used = sheet.cells.rowsEnd - 1;
  const shown = inOrder.flatMap(({ top, bottom }) => {
    const rows: number[] = [];
    for (let row = top; row <= Math.min(bottom, Math.max(used, top)); row++) {
      if (!sheetRowFiltered(sheet, row)) rows.push(row);
    }
    return rows;
  });
  const isWhole = shown.every((row, at) => row === first.top + at);
  if (shown.length === 0 || (isWhole && ranges.length === 1)) return { sheet, range: first };
  const sources = new Map(shown.map((from, at) => [first.top + at, from]));
  const cells = finished(rearranged(sheet.cells, first, sources));
  return { sheet: changedSheet(sheet, { cells }), range: { ...first, bottom: first.top + shown.length - 1 } };
}

/** The columns of the areas, one beside the other. */
function columnsJoined(sheet: Sheet, ranges: readonly Range[]): JoinedArea {
  const inOrder = ranges.toSorted((one, other) => one.left - other.left);
  const [{ top, left, bottom }] = inOrder;
  const cells = new CellGrid(sheet.cells.tables);
  let next = left;
  for (const range of inOrder) {
    const across = next - range.left;
    sheet.cells.forEachIn(range, cell => cells.set(movedAcross(cell, across)));
    next += range.right - range.left + 1;
  }
  return { sheet: changedSheet(sheet, { cells }), range: { top, left, bottom, right: next - 1 } };
}

function movedAcross(cell: Cell, columns: number): Cell {
  const { array, spilled, ...moved } = cellAt(cell, cell.row, cell.column + columns);
  if (cell.formula === undefined) return moved;
  return { ...moved, formula: formulaTranslator(cell.formula)(0, columns) };
}
