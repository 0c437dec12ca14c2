// What the keys for Insert and Delete mean on the selected cells. It is decided here and not in the page, which may not
// have heard of a new selection yet: rows that it takes for selected may be a whole column by now.
import { removeObjects, selectedObjects } from '#pages/sheet/objects/object-actions.ts';
import { hasWholeColumns, hasWholeRows } from '#pages/sheet/selection/selection.ts';
import type { Done } from '#pages/sheet/worker/session/long-work.ts';
import { runEdit } from '#pages/sheet/worker/session/run-edit.ts';
import type { SheetSession } from '#pages/sheet/worker/session/sheet-session.ts';
import type { Axis } from '#xlsx/edit/lines/line-kinds.ts';
import { tableAt } from '#xlsx/model/sheet.ts';
import { hasFilteredRows } from '#xlsx/model/shown-ranges.ts';
import { insertCopied } from './clipboard.ts';

/** The selected lines, where they are selected as a whole. */
function wholeLines({ selection: { ranges } }: SheetSession): Axis | undefined {
  if (ranges.every(hasWholeColumns)) return 'column';
  return ranges.every(hasWholeRows) ? 'row' : undefined;
}

/** Cells of a table come and go by whole rows of it: there is nothing to ask. */
function isInTableRows({ sheet, selection: { ranges, active } }: SheetSession): boolean {
  const table = tableAt(sheet, active.row, active.column);
  if (!table) return false;
  const { range, headerRows, totalsRows } = table;
  return ranges.every(
    ({ top, left, bottom, right }) =>
      top >= range.top + headerRows &&
      bottom <= range.bottom - totalsRows &&
      left >= range.left &&
      right <= range.right,
  );
}

/** In a filtered list only whole rows come and go. */
const meantCells = ({ sheet, selection }: SheetSession): 'cells' | 'rows' =>
  hasFilteredRows(sheet, Math.min(...selection.ranges.map(({ top }) => top))) ? 'rows' : 'cells';

/**
 * Lines, or rows of a table, go in before the selected ones, and so do lines that were copied. Where a person has to say
 * which way cells move, it tells what they are to be asked for.
 */
export function insertHere(session: SheetSession): Done | 'cells' | 'rows' | 'copied' {
  const { copied } = session;
  const axis = wholeLines(session);
  if (copied?.isMarked) {
    const [range] = copied.ranges;
    return hasWholeRows(range) || hasWholeColumns(range) ? insertCopied(session, 'down') : 'copied';
  }
  if (axis) return runEdit(session, { op: 'insert_lines', axis });
  return isInTableRows(session)
    ? runEdit(session, { op: 'insert_table_lines', axis: 'row' })
    : meantCells(session);
}

/** The selected lines, or rows of a table, go; of other cells it says that a person has to be asked. */
export function deleteHere(session: SheetSession): Done | 'cells' | 'rows' {
  const axis = wholeLines(session);
  if (axis) return runEdit(session, { op: 'delete_lines', axis });
  return isInTableRows(session)
    ? runEdit(session, { op: 'delete_table_lines', axis: 'row' })
    : meantCells(session);
}

/** The Delete key: a selected object goes, and never what the cells behind it hold. */
export function clearHere(session: SheetSession): Done {
  if (selectedObjects(session).length === 0) return runEdit(session, { op: 'clear_cells', what: 'contents' });
  removeObjects(session);
  return undefined;
}
