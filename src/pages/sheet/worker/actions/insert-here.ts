// What the keys for Insert and Delete mean on the selected cells. It is decided here and not in the page, which may not
// have heard of a new selection yet: rows that it takes for selected may be a whole column by now.
import { removeObjects, selectedObjects } from '#pages/sheet/objects/object-actions.ts';
import { hasWholeColumns, hasWholeRows } from '#pages/sheet/selection/selection.ts';
import type { Done } from '#pages/sheet/worker/session/requests/long-work.ts';
import { runEdit } from '#pages/sheet/worker/session/requests/run-edit.ts';
import type { SheetSession } from '#pages/sheet/worker/session/sheet-session.ts';
import type { Axis } from '#xlsx/edit/lines/line-kinds.ts';
import { isWithin, type Range } from '#xlsx/model/address.ts';
import { bodyOf, tableAt } from '#xlsx/model/sheet.ts';
import { hasFilteredRows } from '#xlsx/model/shown-ranges.ts';
import { insertCopied } from './clipboard/clipboard.ts';

/** The selected lines, where they are selected as a whole. */
function wholeLines({ selection: { ranges } }: SheetSession): Axis | undefined {
  if (ranges.every(hasWholeColumns)) return 'column';
  return ranges.every(hasWholeRows) ? 'row' : undefined;
}

/**
 * Cells of a table come and go by whole rows of it, and whole columns as such: there is nothing to ask. Where all of its
 * body is selected, or its only row, rows are meant. A column that a filter left gaps in stands for the rows that are seen,
 * unless its header is selected too.
 */
function linesOfTable({ sheet, selection: { ranges, active } }: SheetSession): Axis | undefined {
  const table = tableAt(sheet, active.row, active.column);
  if (!table || !ranges.every(each => isWithin(each, table.range))) return undefined;
  const body = bodyOf(table);
  const head = table.filtered ? table.range.top : body.top;
  const isColumn = ({ top, bottom, left, right }: Range) =>
    top <= head && bottom >= body.bottom && right - left < body.right - body.left;
  if (body.bottom > body.top && ranges.every(isColumn)) return 'column';
  return ranges.every(each => isWithin(each, body)) ? 'row' : undefined;
}

/** In a filtered list only whole rows come and go. */
const meantCells = ({ sheet, selection }: SheetSession): 'cells' | 'rows' =>
  hasFilteredRows(sheet, Math.min(...selection.ranges.map(({ top }) => top))) ? 'rows' : 'cells';

/**
 * Lines, or those of a table, go in before the selected ones, and so do lines that were copied. Where a person has to say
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
  const ofTable = linesOfTable(session);
  return ofTable ? runEdit(session, { op: 'insert_table_lines', axis: ofTable }) : meantCells(session);
}

/** The selected lines, or those of a table, go; of other cells it says that a person has to be asked. */
export function deleteHere(session: SheetSession): Done | 'cells' | 'rows' {
  const axis = wholeLines(session);
  if (axis) return runEdit(session, { op: 'delete_lines', axis });
  const ofTable = linesOfTable(session);
  return ofTable ? runEdit(session, { op: 'delete_table_lines', axis: ofTable }) : meantCells(session);
}

/** The Delete key: a selected object goes, and never what the cells behind it hold. */
export function clearHere(session: SheetSession): Done {
  if (selectedObjects(session).length === 0) return runEdit(session, { op: 'clear_cells', what: 'contents' });
  removeObjects(session);
  return undefined;
}
