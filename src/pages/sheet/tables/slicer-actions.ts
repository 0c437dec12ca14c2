// Slicers under the pointer: a button filters, with Ctrl it comes to those that are chosen, and the funnel clears.
import { boxOfObject, objectsOf } from '#pages/sheet/objects/object-actions.ts';
import { objectsState } from '#pages/sheet/objects/objects-state.ts';
import type { Grasp, PointerAt, Tool } from '#pages/sheet/worker/pointer/tool.ts';
import { type Done, longChange } from '#pages/sheet/worker/session/long-work.ts';
import type { SheetSession } from '#pages/sheet/worker/session/sheet-session.ts';
import { UserFacingError } from '#types/errors.ts';
import type { Box } from '#types/scene.ts';
import { tr } from '#types/tr.ts';
import { filteringColumn, toggleTableFilter } from '#xlsx/edit/data/filters/filter-commands.ts';
import { tableFilter } from '#xlsx/edit/data/filters/filter-place.ts';
import { insertSlicer, usualSlicer } from '#xlsx/edit/tables/insert-slicer.ts';
import { type Sheet, type Table, tableAt } from '#xlsx/model/sheet.ts';
import { printedGeometry } from '#xlsx/print/sheet-plan.ts';
import { funnelBox, slicerButtons } from '#xlsx/slicers/draw-slicer.ts';
import { type Slicer, slicerItems, slicerNamed } from '#xlsx/slicers/read-slicers.ts';

/**
 * The window is measured in CSS pixels, 96 to the inch, and slicers are placed in points, 72 to
 * the inch: 400 pixels are 300 points.
 */
const pointsPerPixel = 72 / 96;

/** One beside the other, in the middle of what the window shows. */
function insertSlicers(session: SheetSession, columns: readonly string[]): void {
  const { editor, sheet, selection } = session;
  const table = tableAt(sheet, selection.active.row, selection.active.column);
  if (!table) throw new UserFacingError(tr('There is no table here. Select a cell of one first.'));
  const { view } = objectsState(session, session.window());
  const geometry = printedGeometry(session.geometry(sheet));
  editor.transact(tr('Insert Slicer'), () => {
    columns.forEach((column, at) => {
      // Each further slicer is shifted by 24 points right and down, so that the ones before it
      // stay visible. With a view 800 pixels wide that starts at 0, the first is centered on 300
      // points and the second on 324.
      const x = (view.x + view.width / 2) * pointsPerPixel - usualSlicer.width / 2 + at * 24;
      const y = (view.y + view.height / 2) * pointsPerPixel - usualSlicer.height / 2 + at * 24;
      // In a small window half a slicer may be more than half the view; the box then starts at the
      // sheet's edge instead of at a negative place.
      const box = { x: Math.max(x, 0), y: Math.max(y, 0), ...usualSlicer };
      insertSlicer(editor, sheet, table, column, box, geometry);
    });
  });
}

export const slicerActions = { insertSlicers };

/** Before all other objects: only the edge of a slicer selects it. */
export const slicerTool: Tool = ({ session, at, window, hit }): Grasp | undefined => {
  if (at.picks || at.menu || hit.zone !== 'cells') return undefined;
  const { book, sheet } = session;
  // Where frames overlap, the last one in the list that holds the pointer counts.
  const over = objectsOf(session).findLast(
    ({ kind, box }) => kind === 'frame' && holds(boxOfObject(window, box), at),
  );
  // Frames that are no slicers give undefined here, which leaves the pointer to other tools.
  const slicer = over && slicerNamed(book, sheet, over.name);
  if (!over || !slicer) return undefined;
  const shown = boxOfObject(window, over.box);
  // Buttons are laid out in the slicer's own units, so the pointer is brought back to them. If a
  // box 150 wide is shown 300 wide, the scale is 2, and a pointer 40 from the shown edge is at 20
  // inside.
  const scale = shown.width / over.box.width;
  const point = { x: (at.x - shown.x) / scale, y: (at.y - shown.y) / scale };
  const frame = { x: 0, y: 0, width: over.box.width, height: over.box.height };
  const button = slicerButtons(book, slicer, frame).find(({ box }) => holds(box, point));
  // The funnel is drawn in the caption, so without a caption its place must not react.
  const clears = slicer.showsCaption && holds(funnelBox(frame), point);
  // Anywhere else on the slicer nothing is taken hold of, so that it can still be selected and
  // moved as an object.
  if (!button && !clears) return undefined;
  return {
    hover: { cursor: 'pointer' },
    press: () => ({
      cursor: 'pointer',
      move: () => ({}),
      // The filter changes when the press ends, but with the pointer as it was when the tool was
      // asked: its Ctrl key counts. On the funnel there is no button, and the missing label means
      // that the filter is cleared.
      end: () => choose(session, slicer, button?.label, at),
    }),
  };
};

/**
 * All four edges belong to the box.
 */
const holds = ({ x, y, width, height }: Box, at: Pick<PointerAt, 'x' | 'y'>) =>
  at.x >= x && at.y >= y && at.x <= x + width && at.y <= y + height;

function choose(
  session: SheetSession,
  slicer: Slicer,
  label: string | undefined,
  { control }: PointerAt,
): Done {
  const { editor, book } = session;
  const items = slicerItems(book, slicer);
  const isAll = items.every(({ isChosen }) => isChosen);
  // Without Ctrl only the clicked item remains. With Ctrl, out of A, B and C: if all are chosen, a
  // click on A leaves A alone; if A is chosen, a click on B gives A and B; a second click on A
  // takes it out again.
  const isNext = (item: (typeof items)[number]) =>
    !control
      ? item.label === label
      : item.label === label
        ? isAll || !item.isChosen
        : item.isChosen && !isAll;
  const texts = label === undefined ? [] : items.filter(isNext).map(item => item.label);
  // No item and all items both mean no condition on the column, so taking out the last chosen item
  // shows everything again.
  const next =
    texts.length === 0 || texts.length === items.length
      ? undefined
      : ({ kind: 'values', texts, blanks: false, dates: [] } as const);
  return longChange(session, { doing: tr('Filtering…'), step: tr('Slicer') }, function* () {
    const { sheet, table } = currentTable(session, slicer);
    if (!tableFilter(editor.book, table)) toggleTableFilter(editor, sheet, table);
    // Looked up again, since switching the filter on may have put other objects in the place of
    // the sheet and the table.
    const now = currentTable(session, slicer);
    yield* filteringColumn(editor, now.sheet, tableFilter(editor.book, now.table)!, slicer.column, next);
  });
}

/**
 * The table is found by its part, which holds also when the model's objects were replaced. The
 * caller must be sure that the table still exists, as nothing here handles a missing one.
 */
function currentTable(
  { editor }: SheetSession,
  slicer: Slicer,
): { readonly sheet: Sheet; readonly table: Table } {
  const sheet = editor.sheet(slicer.sheet);
  return { sheet, table: sheet.tables.find(({ part }) => part === slicer.table.part)! };
}
