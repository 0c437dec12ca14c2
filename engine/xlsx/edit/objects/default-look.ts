// Makes the look of one object that of all new ones of its kind in the workbook.
import { first } from '#core/lossless/find.ts';
import { defaultKindOf, setObjectDefault } from '#shapes/format/object-defaults.ts';
import { tr } from '#types/tr.ts';
import type { WorkbookEditor } from '#xlsx/edit/workbook-editor.ts';
import type { SheetRef } from '#xlsx/model/sheet.ts';
import { DrawingError, editDrawing, objectsWithin } from './drawing-edit.ts';

export function setDefaultLook(editor: WorkbookEditor, ref: SheetRef, id: string, name: string): void {
  editDrawing(editor, ref, name, (root, parts) => {
    const [found] = objectsWithin(root, new Set([id]));
    const kind = found && defaultKindOf(found.object);
    const theme = parts.related(editor.book.part, 'theme');
    if (!kind || !theme || !parts.has(theme))
      throw new DrawingError(tr('This object can’t be the model for new shapes.'));
    setObjectDefault(first(parts.write(theme))!, found.object, kind);
  });
}
