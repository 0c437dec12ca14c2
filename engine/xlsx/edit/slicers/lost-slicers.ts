// Slicers and timelines whose table, column or PivotTable is gone.
import { deleteFrames } from '#xlsx/edit/objects/object-commands.ts';
import type { WorkbookEditor } from '#xlsx/edit/workbook-editor.ts';
import type { Sheet } from '#xlsx/model/sheet.ts';
import type { Workbook } from '#xlsx/model/workbook.ts';
import { framesOn } from '#xlsx/slicers/frame-parts.ts';
import { slicerNamed } from '#xlsx/slicers/read-slicers.ts';
import { timelineNamed } from '#xlsx/slicers/read-timelines.ts';

/** Deletes those that still had theirs in the workbook as it was `before`. Call it within a step. */
export function dropLostSlicers(editor: WorkbookEditor, before: Workbook): void {
  for (const sheet of editor.book.sheets) {
    const names = new Set(filtersOn(before, sheet)).difference(new Set(filtersOn(editor.book, sheet)));
    deleteFrames(editor, sheet.id, names);
  }
}

/** The names of those that have something to filter. */
function filtersOn(book: Workbook, sheet: Sheet): readonly string[] {
  const names = (kind: 'slicer' | 'timeline') => framesOn(book, sheet, kind).map(({ name }) => name);
  return [
    ...names('slicer').filter(name => slicerNamed(book, sheet, name)),
    ...names('timeline').filter(name => timelineNamed(book, sheet, name)!.reports.length > 0),
  ];
}
