// Slicers whose table or column is gone.
import { deleteFrames } from '#xlsx/edit/objects/object-commands.ts';
import type { WorkbookEditor } from '#xlsx/edit/workbook-editor.ts';
import type { Workbook } from '#xlsx/model/workbook.ts';
import { framesOn } from '#xlsx/slicers/frame-parts.ts';
import { slicerNamed } from '#xlsx/slicers/read-slicers.ts';

/** Deletes those that still had theirs in the workbook as it was `before`. Call it within a step. */
export function dropLostSlicers(editor: WorkbookEditor, before: Workbook): void {
  for (const sheet of editor.book.sheets) {
    const lost = framesOn(editor.book, sheet, 'slicer').filter(
      ({ name }) =>
        slicerNamed(before, sheet, name)?.kind === 'table' && !slicerNamed(editor.book, sheet, name),
    );
    deleteFrames(editor, sheet.id, new Set(lost.map(({ name }) => name)));
  }
}
