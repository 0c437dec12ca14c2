// Equations as the worker puts them into the drawing of the sheet.
import { selectObjects } from '#pages/sheet/objects/object-actions.ts';
import type { SheetSession } from '#pages/sheet/worker/session/sheet-session.ts';
import type { Box } from '#types/scene.ts';
import { tr } from '#types/tr.ts';
import { insertObject } from '#xlsx/edit/objects/new-object.ts';
import { moveObjects } from '#xlsx/edit/objects/object-commands.ts';
import { writeShapeEquation } from '#xlsx/edit/objects/text/text-commands.ts';
import { printedGeometry } from '#xlsx/print/sheet-plan.ts';

/** Puts a new formula into its box, which takes its size in points. */
export function writeEquation(
  session: SheetSession,
  id: string,
  markup: string,
  size: { readonly width: number; readonly height: number },
): void {
  const { editor, sheet } = session;
  const box = session.objects
    .list(session.book, sheet, session.geometry(sheet))
    .find(each => each.id === id)?.box;
  editor.transact(tr('Edit Equation'), () => {
    const geometry = printedGeometry(session.geometry(sheet));
    if (box) moveObjects(editor, sheet, [{ id, before: box, box: { ...box, ...size } }], geometry);
    // The copy for older programs is made anew with it, and takes its new size.
    writeShapeEquation(editor, sheet, id, markup);
  });
}

/** A new box with a formula, selected; its place counts in points. */
export function insertEquation(session: SheetSession, markup: string, box: Box): void {
  const { editor, sheet } = session;
  const geometry = printedGeometry(session.geometry(sheet));
  const object = { kind: 'equation', label: tr('TextBox'), markup, box } as const;
  selectObjects(session, [insertObject(editor, sheet, tr('Insert Equation'), object, geometry)]);
}
