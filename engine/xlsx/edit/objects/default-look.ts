// Makes the look of one object that of all new ones of its kind in the workbook.
import { first } from '#core/lossless/find.ts';
import { ensureTheme } from '#drawing/theme/theme-part.ts';
import { defaultKindOf, setObjectDefault } from '#shapes/format/object-defaults.ts';
import { tr } from '#types/tr.ts';
import type { WorkbookEditor } from '#xlsx/edit/workbook-editor.ts';
import type { SheetRef } from '#xlsx/model/sheet.ts';
import { DrawingError, editDrawing, objectsWithin } from './drawing-edit.ts';

/**
 * The model can lie inside a group, since `objectsWithin` goes down into groups. An unknown id and
 * an object whose kind has no default end in the same error, thrown before the theme is asked for.
 */
export function setDefaultLook(editor: WorkbookEditor, ref: SheetRef, id: string, name: string): void {
  editDrawing(editor, ref, name, (root, parts) => {
    const [found] = objectsWithin(root, new Set([id]));
    const kind = found && defaultKindOf(found.object);
    if (!kind) throw new DrawingError(tr('This object can’t be the model for new shapes.'));
    // Drawing and theme go through the same `parts`, so both belong to one step.
    const theme = ensureTheme(parts, editor.book.part);
    setObjectDefault(first(parts.write(theme))!, found.object, kind);
  });
}
