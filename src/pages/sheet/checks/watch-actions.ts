// The list of watched cells, and the way from one doubtful cell to the next.

import { listedNames } from '#pages/sheet/formulas/names/name-actions.ts';
import type { SheetSession } from '#pages/sheet/worker/session/sheet-session.ts';
import {
  type AccessibilityIssue,
  contrastIssues,
  structuralIssues,
} from '#xlsx/calculation/audit/accessibility.ts';
import { failedCheck } from '#xlsx/calculation/audit/cell-checks.ts';
import { liveWatches, withWatched } from '#xlsx/calculation/audit/watched-cells.ts';
import { formatCell, lookFor } from '#xlsx/display/cell-text.ts';
import { searchedText } from '#xlsx/edit/data/find/find-cells.ts';
import { parseReference } from '#xlsx/formula/language/reference.ts';
import { unquote } from '#xlsx/formula/language/sheet-prefix.ts';
import { tableLooks } from '#xlsx/grid/tables/table-looks.ts';
import { cellAddress, lastColumn, lastRow, type Position } from '#xlsx/model/address.ts';
import { sheetNamed, type Workbook } from '#xlsx/model/workbook.ts';

export interface WatchRow {
  /** By which it is taken off the list. */
  readonly index: number;
  readonly sheet: string;
  readonly cell: string;
  /** The name that stands for just this cell. */
  readonly name: string;
  readonly value: string;
  readonly formula: string;
}

export function watchRows({ book, editor, options, watched }: SheetSession): readonly WatchRow[] {
  const look = lookFor(book, options);
  const names = cellNames(book);
  return liveWatches(book, watched).map(({ index, sheet, place }) => {
    const cell = sheet.cells.at(place.row, place.column);
    return {
      index,
      sheet: sheet.name,
      cell: cellAddress(place.row, place.column),
      name: names.get(`${sheet.id} ${cellAddress(place.row, place.column)}`) ?? '',
      value: cell ? formatCell(cell, look) : '',
      formula: cell?.formula === undefined ? '' : searchedText(editor, sheet, cell),
    };
  });
}

/** The names of single cells, by the cell's sheet and address; one of the sheet itself serves there alone. */
function cellNames(book: Workbook): ReadonlyMap<string, string> {
  const names = new Map<string, string>();
  for (const { name, formula, sheet: home } of listedNames(book)) {
    const { sheet: prefix, start, end } = parseReference(formula) ?? {};
    const sheet = prefix === undefined ? undefined : sheetNamed(book, unquote(prefix));
    if (!sheet || !start?.row || !start.column || end || (home ?? sheet.id) !== sheet.id) continue;
    const key = `${sheet.id} ${cellAddress(start.row, start.column)}`;
    if (!names.has(key)) names.set(key, name);
  }
  return names;
}

const mostAtOnce = 500;

/** All cells of the selection, row by row; tells how many were too many. Of whole rows and columns, the used ones. */
function watchCells(session: SheetSession): number {
  const { book, sheet, selection, options } = session;
  const cells: Position[] = [];
  const { rows, columns } = sheet.cells.usedBounds();
  let left = 0;
  for (const { top, left: first, bottom, right } of selection.ranges) {
    const lastUsed = bottom === lastRow ? rows : bottom;
    const widest = right === lastColumn ? columns : right;
    for (let row = top; row <= lastUsed; row++) {
      for (let column = first; column <= widest; column++) {
        if (cells.length < mostAtOnce) cells.push({ row, column });
        else left++;
      }
    }
  }
  session.watched = withWatched(book, session.watched, sheet, cells.length > 0 ? cells : [selection.active]);
  options.changed();
  return left;
}

function unwatchCell(session: SheetSession, index: number): void {
  session.watched = session.watched.filter((_, at) => at !== index);
  session.options.changed();
}

/** Selects the next cell of the sheet that looks like a mistake, from the active one on; whether there is any. */
function goToCheck(session: SheetSession): boolean {
  const { book, sheet, selection, options } = session;
  const place = { book, sheet, locale: options.locale ?? 'en-US' };
  const { row, column } = selection.active;
  const found: { first?: Position; next?: Position } = {};
  sheet.cells.forEach(cell => {
    const isBehind = cell.row > row || (cell.row === row && cell.column > column);
    if (found.next || (found.first && !isBehind) || !failedCheck(place, cell)) return;
    if (isBehind) found.next = cell;
    else found.first = cell;
  });
  const next = found.next ?? found.first;
  if (next) session.selectCell(next.row, next.column);
  return next !== undefined;
}

/** Sheet by sheet; text that is hard to read comes last. */
const accessibilityIssues = ({ book }: SheetSession): readonly AccessibilityIssue[] => [
  ...structuralIssues(book),
  ...book.sheets.flatMap(sheet => contrastIssues(book, sheet, tableLooks)),
];

export const watchActions = { accessibilityIssues, watchCells, unwatchCell, goToCheck };
