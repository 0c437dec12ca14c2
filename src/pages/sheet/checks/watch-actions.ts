// The list of watched cells, and the way from one doubtful cell to the next.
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
import { cellAddress, type Position } from '#xlsx/model/address.ts';

export interface WatchRow {
  /** By which it is taken off the list. */
  readonly index: number;
  readonly sheet: string;
  readonly cell: string;
  readonly value: string;
  readonly formula: string;
}

export function watchRows({ book, editor, options, watched }: SheetSession): readonly WatchRow[] {
  const look = lookFor(book, options);
  return liveWatches(book, watched).map(({ index, sheet, place }) => {
    const cell = sheet.cells.at(place.row, place.column);
    return {
      index,
      sheet: sheet.name,
      cell: cellAddress(place.row, place.column),
      value: cell ? formatCell(cell, look) : '',
      formula: cell?.formula === undefined ? '' : searchedText(editor, sheet, cell),
    };
  });
}

const mostAtOnce = 500;

/** The filled cells of the selection, or the active one. */
function watchCells(session: SheetSession): void {
  const { book, sheet, selection, options } = session;
  const cells: Position[] = [];
  for (const range of selection.ranges) {
    sheet.cells.forEachIn(range, ({ row, column, value }) => {
      if (value !== null && cells.length < mostAtOnce) cells.push({ row, column });
    });
  }
  session.watched = withWatched(book, session.watched, sheet, cells.length > 0 ? cells : [selection.active]);
  options.changed();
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
  ...book.sheets.flatMap(contrastIssues),
];

export const watchActions = { accessibilityIssues, watchCells, unwatchCell, goToCheck };
