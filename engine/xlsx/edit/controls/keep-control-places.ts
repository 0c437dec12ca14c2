// Controls that shall not move or not be sized with cells stay as they were shown when rows and columns change.
import { formControls, hasControls } from '#xlsx/drawings/controls/read-controls.ts';
import { isResized } from '#xlsx/edit/objects/anchors/keep-places.ts';
import { geometryOf } from '#xlsx/edit/objects/object-named.ts';
import type { WorkbookEditor } from '#xlsx/edit/workbook-editor.ts';
import type { Sheet } from '#xlsx/model/sheet.ts';
import type { Workbook } from '#xlsx/model/workbook.ts';
import { putControls } from './change-controls.ts';

/** Call it at the end of a step. */
export function keepControlPlaces(editor: WorkbookEditor, before: Workbook): void {
  const controlsIn = (book: Workbook, sheet: Sheet) =>
    formControls(book, sheet, { geometry: geometryOf(editor, sheet), pointsPerUnit: 1 });
  for (const sheet of editor.book.sheets) {
    const then = before.sheets.find(each => each.id === sheet.id);
    // Skips sheets that are new, whose cells kept their sizes, or that had no controls before, so
    // their controls aren't read at all.
    if (!then || !isResized(then, sheet) || !hasControls(before, then)) continue;
    const boxes = new Map(controlsIn(before, then).map(({ shapeId, box }) => [shapeId, box]));
    const kept = controlsIn(editor.book, sheet).flatMap(({ shapeId, follows, box }) => {
      const old = boxes.get(shapeId);
      if (!old || follows === 'moveAndSize') return [];
      // With 'move' the new corner stays and the old size returns: a box 80 wide that went from x
      // 100 to 148 and grew to 100 gets x 148 and width 80. Any other kind left here gets its
      // whole old box back.
      const { x, y } = follows === 'move' ? box : old;
      const wanted = { ...old, x, y };
      // Differences under a tenth of a point count as none, so rounding alone doesn't cause a
      // write.
      const isSame = (['x', 'y', 'width', 'height'] as const).every(
        side => Math.abs(wanted[side] - box[side]) < 0.1,
      );
      return isSame ? [] : [[shapeId, wanted] as const];
    });
    if (kept.length > 0) putControls(editor, sheet, new Map(kept));
  }
}
