// Groups of the selected rows or columns.
import { hasWholeColumns, hasWholeRows } from '#pages/sheet/selection/selection.ts';
import type { SheetSession } from '#pages/sheet/worker/session/sheet-session.ts';
import { tr } from '#types/tr.ts';
import { usedRows } from '#xlsx/edit/cells/used-rows.ts';
import { linesOf } from '#xlsx/edit/lines/line-kinds.ts';
import {
  groupLines,
  setOutlineSettings,
  toggleDetail,
  ungroupLines,
} from '#xlsx/edit/outline/outline-commands.ts';
import type { OutlineAxis } from '#xlsx/edit/outline/outline-groups.ts';
import type { OutlineSettings } from '#xlsx/model/sheet.ts';

/** Whole columns that are selected mean columns, anything else rows, unless told. */
const axisOf = ({ selection: { ranges } }: SheetSession): OutlineAxis =>
  ranges.every(hasWholeColumns) && !ranges.every(hasWholeRows) ? 'column' : 'row';

/**
 * The axis follows from the selection only when the caller names none. All ranges are changed
 * within one transaction, under one label.
 */
export function changeGroups(session: SheetSession, how: 'group' | 'ungroup', axis = axisOf(session)): void {
  const change = how === 'group' ? groupLines : ungroupLines;
  const { editor, sheet, selection } = session;
  // Only grouping passes the ranges through usedRows first; ungrouping takes them just as they are
  // selected.
  const ranges = how === 'group' ? selection.ranges.map(range => usedRows(sheet, range)) : selection.ranges;
  editor.transact(how === 'group' ? tr('Group') : tr('Ungroup'), () => {
    for (const { from, to } of linesOf(ranges, axis)) change(editor, sheet, axis, { from, to });
  });
  // Who makes a group wants to see its button.
  if (how === 'group' && !sheet.view.showOutline) editor.changeView(sheet, { showOutline: true });
}

/**
 * Goes by the active cell's row or column, not by the whole selection; the ranges only decide
 * which axis is meant.
 */
export function showDetail(session: SheetSession, show: boolean): void {
  const axis = axisOf(session);
  toggleDetail(session.editor, session.sheet, axis, session.selection.active[axis], show);
}

/**
 * The commands send one setting at a time, so `changes` holds just the one that was switched.
 */
export const placeSummaries = ({ editor, sheet }: SheetSession, changes: Partial<OutlineSettings>): void =>
  setOutlineSettings(editor, sheet, changes);
