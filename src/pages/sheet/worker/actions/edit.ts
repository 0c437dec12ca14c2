// Edits of the engine's table, as the window asks for them: on the selected cells, where a record names none.
import { selectedRange } from '#pages/sheet/selection/selection.ts';
import { onShownCell } from '#pages/sheet/selection/shown-cell.ts';
import { type Done, longChange } from '#pages/sheet/worker/session/requests/long-work.ts';
import type { SheetSession } from '#pages/sheet/worker/session/sheet-session.ts';
import { UserFacingError } from '#types/errors.ts';
import { tr } from '#types/tr.ts';
import { widenColumns } from '#xlsx/edit/lines/fitting/widen-columns.ts';
import type { SheetEditRecord } from '#xlsx/edit/records/edit-kinds.ts';
import { runningRecord, traitsOf } from '#xlsx/edit/records/run-record.ts';
import type { Range } from '#xlsx/model/address.ts';
import { hasFilteredRows, shownRanges } from '#xlsx/model/shown-ranges.ts';

/** Longer numbers and formats need wider columns, where nobody chose their width. */
export function widenFor({ editor, sheet: { id }, options }: SheetSession, ranges: readonly Range[]): void {
  editor.whenCalculated(() => widenColumns(editor, id, ranges, options.measure, options.locale));
}

const givesNumbers = (record: SheetEditRecord) =>
  record.op === 'enter_in_all' ||
  record.op === 'total_table_column' ||
  (record.op === 'format_cells' && record.numberFormat !== undefined);

const movesUpOrDown = (record: SheetEditRecord) =>
  (record.op === 'insert_cells' && record.move === 'down') ||
  (record.op === 'delete_cells' && record.move === 'up');

/** In a filtered list, cells that move up or down would tear rows apart that nobody sees. */
export function assertRowsWhole({ sheet, selection }: SheetSession): void {
  if (!hasFilteredRows(sheet, Math.min(...selection.ranges.map(({ top }) => top)))) return;
  throw new UserFacingError(
    tr(
      'Cells can’t move up or down in a filtered list. Insert or delete whole rows, or clear the filter first.',
    ),
  );
}

/** Selects what the edit leaves, such as the cells that a series took. */
export function edit(session: SheetSession, record: SheetEditRecord): Done {
  const { sheet, selection } = session;
  const { ranges, active } = selection;
  if (movesUpOrDown(record) && record.at === undefined) assertRowsWhole(session);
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
      if (left) session.select(onShownCell(selectedRange(left), session.ground), true);
    },
  );
}
