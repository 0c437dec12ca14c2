// Whoever works on a PivotTable stays in it: when it gets shorter, its tabs and the list of its fields don't go away.
import { selectedCell } from '#pages/sheet/selection/selection.ts';
import type { SheetSession } from '#pages/sheet/worker/session/sheet-session.ts';
import { type Position, rangeHolds } from '#xlsx/model/address.ts';
import type { Workbook } from '#xlsx/model/workbook.ts';
import { type PivotLayout, pivotLayouts } from '#xlsx/pivots/data/layouts.ts';

/**
 * Call it once a step is through that changed PivotTables; `before` is the workbook without it. The selection goes with its
 * item where items were opened or closed, else only when it would be left outside.
 */
export function stayInReport(session: SheetSession, before: Workbook, opened = false): void {
  const { book, sheet, selection } = session;
  const { active } = selection;
  const home = before.sheets.find(({ id }) => id === sheet.id);
  const then =
    home && pivotLayouts(before, home).find(({ whole }) => rangeHolds(whole, active.row, active.column));
  const now = then && pivotLayouts(book, sheet).find(({ part }) => part === then.part);
  if (!now || (!opened && rangeHolds(now.whole, active.row, active.column))) return;
  const place = followed(then, now, active);
  if (place.row === active.row && place.column === active.column) return;
  session.selectBehind(selectedCell(place, session.look().cells.merges));
}

/** The same item, or the one that it is closed in; else the nearest cell. */
function followed(then: PivotLayout, now: PivotLayout, { row, column }: Position): Position {
  const { whole } = now;
  const line = then.rows.lines[row - then.firstRow];
  const hasSameFields = then.rows.fields.join() === now.rows.fields.join();
  const at = line && hasSameFields ? nearestLine(now.rows.lines, line) : -1;
  const next = at < 0 ? row : now.firstRow + at;
  return {
    row: Math.min(Math.max(next, whole.top), whole.bottom),
    column: Math.min(Math.max(column, whole.left), whole.right),
  };
}

type Lines = PivotLayout['rows']['lines'];

function nearestLine(lines: Lines, { type, path }: Lines[number]): number {
  if (type === 'grand') return lines.findIndex(each => each.type === 'grand');
  let [found, most] = [-1, 0];
  for (const [at, each] of lines.entries()) {
    if (each.type === 'grand' || each.type === 'blank') continue;
    const end = path.findIndex((item, level) => each.path[level] !== item);
    const shared = (end < 0 ? path.length : end) * 2 + (each.type === type ? 1 : 0);
    if (shared > most && shared > 1) [found, most] = [at, shared];
  }
  return found;
}
