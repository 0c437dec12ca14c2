// What is typed goes into the active cell: a change that hides it has to leave another one active.
import { rangeHolds } from '#xlsx/model/address.ts';
import { type Sheet, sheetColumnHidden, sheetRowHidden } from '#xlsx/model/sheet.ts';
import { type Ground, nextInSelection } from './moves.ts';
import { type GridSelection, rangeOf, selectedCell } from './selection.ts';

/**
 * The selection after a change of the sheet. Where its active cell showed before and no longer does, the next one that
 * shows is active, within the selection if there is one. Who went to a hidden cell on purpose stays there.
 */
export function withShownCell(selection: GridSelection, before: Sheet, ground: Ground): GridSelection {
  return isHidden(before, ground, selection) ? selection : onShownCell(selection, ground);
}

/** The same where nobody chose the active cell, such as after the cells before it were deleted. */
export function onShownCell(selection: GridSelection, ground: Ground): GridSelection {
  if (!isHidden(ground.sheet, ground, selection)) return selection;
  const { active, ranges } = selection;
  const { rows, columns } = ground.geometry;
  const within = nextInSelection(selection, ground, false, false);
  const isShown = rows.size(within.row) > 0 && columns.size(within.column) > 0;
  if (isShown && ranges.some(range => rangeHolds(range, within.row, within.column))) {
    return { ...selection, active: within, anchor: within };
  }
  const next = (axis: typeof rows, line: number) => {
    const found = axis.nextVisible(line);
    return found <= axis.last ? found : axis.previousVisible(line);
  };
  const place = { row: next(rows, active.row), column: next(columns, active.column) };
  // With everything hidden, there is no better place.
  return place.row && place.column ? selectedCell(place, ground.merges) : selection;
}

function isHidden(sheet: Sheet, { merges }: Ground, { active }: GridSelection): boolean {
  const { top, left, bottom, right } = merges.at(active.row, active.column) ?? rangeOf(active, active);
  return (
    isEach(top, bottom, row => sheetRowHidden(sheet, row)) ||
    isEach(left, right, column => sheetColumnHidden(sheet, column))
  );
}

function isEach(from: number, to: number, test: (line: number) => boolean): boolean {
  for (let line = from; line <= to; line++) if (!test(line)) return false;
  return true;
}
