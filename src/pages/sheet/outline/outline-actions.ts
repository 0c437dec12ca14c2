// Groups of the selected rows or columns.
import { hasWholeColumns, hasWholeRows } from '#pages/sheet/selection/selection.ts';
import type { SheetSession } from '#pages/sheet/worker/session/sheet-session.ts';
import { usedRows } from '#xlsx/edit/cells/used-rows.ts';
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

export function changeGroups(session: SheetSession, how: 'group' | 'ungroup', axis = axisOf(session)): void {
  const change = how === 'group' ? groupLines : ungroupLines;
  const { editor, sheet, selection } = session;
  const ranges = how === 'group' ? selection.ranges.map(range => usedRows(sheet, range)) : selection.ranges;
  for (const { top, left, bottom, right } of ranges) {
    change(editor, sheet, axis, axis === 'row' ? { from: top, to: bottom } : { from: left, to: right });
  }
}

export function showDetail(session: SheetSession, show: boolean): void {
  const axis = axisOf(session);
  toggleDetail(session.editor, session.sheet, axis, session.selection.active[axis], show);
}

export const placeSummaries = ({ editor, sheet }: SheetSession, changes: Partial<OutlineSettings>): void =>
  setOutlineSettings(editor, sheet, changes);
