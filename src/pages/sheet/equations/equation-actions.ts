// Equations as the worker puts them into the drawing of the sheet.
import { objectsOf, selectObjects } from '#pages/sheet/objects/object-actions.ts';
import type { SheetSession } from '#pages/sheet/worker/session/sheet-session.ts';
import type { Box } from '#types/scene.ts';
import { tr } from '#types/tr.ts';
import type { SheetObject } from '#xlsx/drawings/object-list.ts';
import { insertObject } from '#xlsx/edit/objects/new-object.ts';
import { moveObjects } from '#xlsx/edit/objects/object-commands.ts';
import { shapeText, writeShapeEquation } from '#xlsx/edit/objects/text/text-commands.ts';
import type { WorkbookEditor } from '#xlsx/edit/workbook-editor.ts';
import { printedGeometry } from '#xlsx/print/sheet-plan.ts';

type Size = Pick<Box, 'width' | 'height'>;

/** Puts a new formula into its box, which takes its size in points. */
export const writeEquation = (session: SheetSession, id: string, markup: string, size: Size): void =>
  writeEquationIn(session.editor, session, { id, markup, size });

/** The same in a copy of the workbook, which `editor` holds. */
export function writeEquationIn(
  editor: WorkbookEditor,
  session: SheetSession,
  { id, markup, size }: { readonly id: string; readonly markup: string; readonly size: Size },
): void {
  const { sheet } = session;
  const box = objectsOf(session).find(each => each.id === id)?.box;
  editor.transact(tr('Edit Equation'), () => {
    const geometry = printedGeometry(session.geometry(sheet));
    if (box) moveObjects(editor, sheet, [{ id, before: box, box: { ...box, ...size } }], geometry);
    // The copy for older programs is made anew with it, and takes its new size.
    writeShapeEquation(editor, sheet, id, markup);
  });
}

/** Points between an equation and the next one. */
const gap = 6;

/** Below the equations that lie there already. */
function clearOfEquations(session: SheetSession, wanted: Box): Box {
  const { book, sheet } = session;
  let box = wanted;
  const covers = ({ box: other }: SheetObject) =>
    other.x < box.x + box.width &&
    box.x < other.x + other.width &&
    other.y < box.y + box.height &&
    box.y < other.y + other.height;
  const equations = objectsOf(session)
    .filter(({ id, kind }) => kind === 'textBox' && shapeText(book, sheet, id)?.equation)
    .sort((one, other) => one.box.y - other.box.y);
  for (const equation of equations)
    if (covers(equation)) box = { ...box, y: equation.box.y + equation.box.height + gap };
  return box;
}

/** A new box with a formula, selected; its place counts in points. */
export function insertEquation(session: SheetSession, markup: string, wanted: Box): void {
  const { editor, sheet } = session;
  const geometry = printedGeometry(session.geometry(sheet));
  const box = clearOfEquations(session, wanted);
  const object = { kind: 'equation', label: tr('TextBox'), markup, box } as const;
  selectObjects(session, [insertObject(editor, sheet, tr('Insert Equation'), object, geometry)]);
}
