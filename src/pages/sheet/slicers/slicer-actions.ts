// New slicers and timelines, and what their dialogs want to know, as the worker carries it out.
import { objectsState } from '#pages/sheet/objects/objects-state.ts';
import type { SheetSession } from '#pages/sheet/worker/session/sheet-session.ts';
import { UserFacingError } from '#types/errors.ts';
import type { Box } from '#types/scene.ts';
import { tr } from '#types/tr.ts';
import { possibleConnections } from '#xlsx/edit/slicers/connect-reports.ts';
import { frameNamed } from '#xlsx/edit/slicers/frame-settings.ts';
import { insertPivotSlicer, insertTableSlicer, usualSlicer } from '#xlsx/edit/slicers/insert-slicer.ts';
import { insertTimeline, usualTimeline } from '#xlsx/edit/slicers/insert-timeline.ts';
import { tableAt } from '#xlsx/model/sheet.ts';
import { reportAt } from '#xlsx/pivots/reports.ts';
import { printedGeometry } from '#xlsx/print/sheet-plan.ts';

/** One beside the other, in the middle of what the window shows; the last one is selected. */
function insertFrames(
  session: SheetSession,
  step: string,
  names: readonly string[],
  { width, height }: Pick<Box, 'width' | 'height'>,
  insert: (name: string, box: Box) => string,
): void {
  // `view` is the visible part of the sheet in the same units as the boxes, so the middle is found
  // without regard to zoom.
  const { view } = objectsState(session, session.window());
  let last = '';
  // All frames go into one transaction, so that a choice of three fields is one step to undo.
  session.editor.transact(step, () => {
    names.forEach((name, at) => {
      // Each further frame is moved by 24 both ways so that it doesn't cover the one before. In a
      // view 600 wide from 0, frames 200 wide begin at 200, 224 and 248.
      const x = view.x + view.width / 2 - width / 2 + at * 24;
      const y = view.y + view.height / 2 - height / 2 + at * 24;
      // A view smaller than the frame would give a negative place: 100 wide from 0 with a frame of
      // 200 gives -50, which becomes 0, the edge of the sheet.
      last = insert(name, { x: Math.max(x, 0), y: Math.max(y, 0), width, height });
    });
  });
  // Selected only after the transaction, when the objects exist; `last` is what `insert` returned
  // for the final name.
  session.objects.select(session.sheet, [last]);
  session.options.changed();
}

/** For columns of the table, or fields of the PivotTable, that the active cell lies in. */
function insertSlicers(session: SheetSession, names: readonly string[]): void {
  const { editor, sheet, selection, book } = session;
  const { row, column } = selection.active;
  // Worked out once, before anything is inserted, and used for all frames of this step.
  const geometry = printedGeometry(session.geometry(sheet));
  const table = tableAt(sheet, row, column);
  const report = reportAt(book, sheet, row, column);
  insertFrames(session, tr('Insert Slicer'), names, usualSlicer, (name, box) => {
    // A table wins where the cell lies in both. With neither, the first name already throws, and
    // the person is told what to select.
    if (table) return insertTableSlicer(editor, sheet, table, name, box, geometry);
    if (report) return insertPivotSlicer(editor, sheet, report, name, box, geometry);
    throw new UserFacingError(tr('Select a cell of a table or a PivotTable first.'));
  });
}

function insertTimelines(session: SheetSession, names: readonly string[]): void {
  const { editor, sheet, selection, book } = session;
  const report = reportAt(book, sheet, selection.active.row, selection.active.column);
  // Checked before `insertFrames`, so a refusal begins no step at all. A table isn't enough here,
  // unlike for slicers.
  if (!report) throw new UserFacingError(tr('There is no PivotTable here. Select a cell of one first.'));
  const geometry = printedGeometry(session.geometry(sheet));
  insertFrames(session, tr('Insert Timeline'), names, usualTimeline, (name, box) =>
    insertTimeline(editor, sheet, report, name, box, geometry),
  );
}

/**
 * Just the three fields that `reportConnections` copies out of each possible connection; whatever
 * else the model keeps there isn't passed on.
 */
export interface ListedConnection {
  readonly sheet: string;
  readonly name: string;
  readonly isConnected: boolean;
}

/** The PivotTables that the slicer or timeline of that name could filter. */
const reportConnections = (
  { editor, book, sheet }: SheetSession,
  kind: 'slicer' | 'timeline',
  name: string,
): readonly ListedConnection[] =>
  possibleConnections(book, frameNamed(editor, sheet, kind, name)).map(each => ({
    sheet: each.sheet,
    name: each.name,
    isConnected: each.isConnected,
  }));

export const slicerActions = { insertSlicers, insertTimelines, reportConnections };
