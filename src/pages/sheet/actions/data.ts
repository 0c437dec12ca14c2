// What is done with lists: sorting.
import { dataRegion } from '#pages/sheet/selection/moves.ts';
import { isSingleCell, selectedRange } from '#pages/sheet/selection/selection.ts';
import type { SheetSession } from '#pages/sheet/session/sheet-session.ts';
import { sortRows } from '#xlsx/edit/cells/sort.ts';
import { type Range, rangeHolds } from '#xlsx/model/address.ts';

/** By the active cell's column. A single cell stands for the list around it, without its headers. */
export function sort(session: SheetSession, descending: boolean): void {
  const { editor, sheet, selection, ground } = session;
  const { active, ranges } = selection;
  const table = sheet.tables.find(each => rangeHolds(each.range, active.row, active.column));
  const range = table
    ? {
        ...table.range,
        top: table.range.top + table.headerRows,
        bottom: table.range.bottom - table.totalsRows,
      }
    : isSingleCell(ranges[0])
      ? withoutHeader(session, dataRegion(ground, active))
      : ranges[0];
  sortRows(editor, sheet, range, active.column, descending);
  if (!isSingleCell(ranges[0])) session.select(selectedRange(range, active), true);
}

/** A first row of texts over rows that hold other kinds of values is a header. */
function withoutHeader({ sheet: { cells } }: SheetSession, region: Range): Range {
  const { top, left, bottom, right } = region;
  if (top === bottom) return region;
  let differs = false;
  for (let column = left; column <= right; column++) {
    const [head, first] = [cells.valueAt(top, column), cells.valueAt(top + 1, column)];
    if (head !== null && typeof head !== 'string') return region;
    differs ||= typeof head === 'string' && typeof first === 'number';
    const [bold, plain] = [
      cells.at(top, column)?.style.font.bold,
      cells.at(top + 1, column)?.style.font.bold,
    ];
    differs ||= bold === true && !plain;
  }
  return differs ? { ...region, top: top + 1 } : region;
}
