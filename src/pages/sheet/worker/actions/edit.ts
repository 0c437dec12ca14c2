// Edits of the engine's table, as the window asks for them: on the selected cells, where a record names none.
import { selectedRange } from '#pages/sheet/selection/selection.ts';
import { type Done, longChange } from '#pages/sheet/worker/session/long-work.ts';
import type { SheetSession } from '#pages/sheet/worker/session/sheet-session.ts';
import type { SheetEditRecord } from '#xlsx/edit/records/edit-kinds.ts';
import { runningRecord, traitsOf } from '#xlsx/edit/records/run-record.ts';
import { shownRanges } from '#xlsx/model/shown-ranges.ts';

/** Selects what the edit leaves, such as the cells that a series took. */
export function edit(session: SheetSession, record: SheetEditRecord): Done {
  const { sheet, selection } = session;
  const { ranges, active } = selection;
  const place = { sheet, ranges, active, shown: shownRanges(sheet, ranges) };
  return longChange(
    session,
    traitsOf(record),
    () => runningRecord(session.editor, record, place),
    left => {
      if (left) session.select(selectedRange(left, { row: left.top, column: left.left }), true);
    },
  );
}
