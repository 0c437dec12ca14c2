// Copies of form controls, on the same sheet or another one. They keep their linked cells, as their originals name them.
import type { FormControl } from '#xlsx/drawings/controls/form-control.ts';
import type { WorkbookEditor } from '#xlsx/edit/workbook-editor.ts';
import type { SheetRef } from '#xlsx/model/sheet.ts';
import { insertControls, type NewControl } from './insert-control.ts';
import { controlsOf } from './set-control.ts';

/** In the order of the sheet. */
export const copiedControls = (
  editor: WorkbookEditor,
  ref: SheetRef,
  ids: readonly string[],
): readonly NewControl[] =>
  controlsOf(editor, ref)
    .filter(({ shapeId }) => ids.includes(shapeId))
    .map(copiedControl);

export const copiedControl = ({ type, box, properties, label, macro, align }: FormControl): NewControl => ({
  type,
  box,
  properties,
  label,
  macro,
  align,
});

/** Puts copies so many points aside, with names and numbers of their own; gives the numbers. */
export const pasteControls = (
  editor: WorkbookEditor,
  ref: SheetRef,
  name: string,
  controls: readonly NewControl[],
  by: { readonly x: number; readonly y: number },
): readonly string[] =>
  insertControls(
    editor,
    ref,
    name,
    controls.map(control => {
      const { x, y, ...size } = control.box;
      return { ...control, box: { x: Math.max(x + by.x, 0), y: Math.max(y + by.y, 0), ...size } };
    }),
  );
