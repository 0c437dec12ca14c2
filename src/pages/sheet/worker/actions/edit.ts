// Edits of the engine's table, as the window asks for them: on the selected cells, where a record names none.
import { selectedRange } from '#pages/sheet/selection/selection.ts';
import { type Done, longChange } from '#pages/sheet/worker/session/long-work.ts';
import type { SheetSession } from '#pages/sheet/worker/session/sheet-session.ts';
import { widenColumns } from '#xlsx/edit/lines/widen-columns.ts';
import type { SheetEditRecord } from '#xlsx/edit/records/edit-kinds.ts';
import { runningRecord, traitsOf } from '#xlsx/edit/records/run-record.ts';
import type { Range } from '#xlsx/model/address.ts';
import { shownRanges } from '#xlsx/model/shown-ranges.ts';

/** Longer numbers and formats need wider columns, where nobody chose their width. */
export function widenFor({ editor, sheet: { id }, options }: SheetSession, ranges: readonly Range[]): void {
  editor.whenCalculated(() => widenColumns(editor, id, ranges, options.measure, options.locale));
}

const givesNumbers = (record: SheetEditRecord) =>
  record.op === 'enter_in_all' || (record.op === 'format_cells' && record.numberFormat !== undefined);

/** Selects what the edit leaves, such as the cells that a series took. */
export function edit(session: SheetSession, record: SheetEditRecord): Done {
  const { sheet, selection } = session;
  const { ranges, active } = selection;
  const place = { sheet, ranges, active, shown: shownRanges(sheet, ranges) };
  return longChange(
    session,
    traitsOf(record),
    function* () {
      const left = yield* runningRecord(session.editor, record, place);
      if (givesNumbers(record)) widenFor(session, place.shown);
      return left;
    },
    left => {
      if (left) session.select(selectedRange(left, { row: left.top, column: left.left }), true);
    },
  );
}
