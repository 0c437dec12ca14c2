// What the page asks of the worker about form controls.
import { selectedObjects, selectObjects } from '#pages/sheet/objects/object-actions.ts';
import type { SheetSession } from '#pages/sheet/worker/session/sheet-session.ts';
import { tr } from '#types/tr.ts';
import { controlOfObject, objectOfControl } from '#xlsx/drawings/controls/control-objects.ts';
import { embeddedPart } from '#xlsx/drawings/controls/embedded-objects.ts';
import type { ControlProperties, ControlType } from '#xlsx/drawings/controls/form-control.ts';
import { labelControl } from '#xlsx/edit/controls/change-controls.ts';
import { insertControls } from '#xlsx/edit/controls/insert-control.ts';
import { type ControlValue, setControlProperties, setControlValue } from '#xlsx/edit/controls/set-control.ts';
import { printedGeometry } from '#xlsx/print/sheet-plan.ts';
import { shownControls } from './control-tool.ts';

/** What Format Control shows. */
export interface ControlSettings {
  /**
   * Handed back to `formatControl` to say which control is meant.
   */
  readonly shapeId: string;
  readonly type: ControlType;
  readonly properties: ControlProperties;
  readonly text: string;
}

/** Of a new control, in points. */
const usualSizes: Readonly<Record<ControlType, { readonly width: number; readonly height: number }>> = {
  Button: { width: 72, height: 24 },
  CheckBox: { width: 84, height: 17 },
  Drop: { width: 96, height: 18 },
  GBox: { width: 144, height: 96 },
  Label: { width: 72, height: 17 },
  List: { width: 96, height: 72 },
  Radio: { width: 84, height: 17 },
  Scroll: { width: 15, height: 96 },
  Spin: { width: 15, height: 30 },
};

/**
 * The page calls these by name, and the session is put before its arguments: `run('insertControl',
 * type)` arrives as `insertControl(session, type)`.
 */
export const controlActions = {
  /** Chosen from the list of a combo box. */
  chooseOnControl: ({ editor, sheet }: SheetSession, shapeId: string, value: ControlValue) =>
    void setControlValue(editor, sheet, shapeId, value),

  /** Puts one at the active cell and selects it. */
  insertControl(session: SheetSession, type: ControlType): void {
    const { editor, sheet, selection } = session;
    const { columns, rows } = printedGeometry(session.geometry(sheet));
    const { row, column } = selection.active;
    // The top left corner is that of the active cell, and the size depends on the type alone. A
    // check box at a cell starting at 48 and 30 points covers 84 by 17 points from there, whatever
    // the cell's own size.
    const box = { x: columns.start(column), y: rows.start(row), ...usualSizes[type] };
    const ids = insertControls(editor, sheet, tr('Insert Control'), [{ type, box }]);
    selectObjects(session, ids.map(objectOfControl));
  },

  /** Nothing unless a single control is selected. */
  controlToFormat(session: SheetSession): ControlSettings | undefined {
    const [object, ...others] = selectedObjects(session);
    // With nothing or several objects selected, `id` is undefined. No `shapeId` equals that, so
    // the search below finds no control.
    const id = object && others.length === 0 ? controlOfObject(object.id) : undefined;
    const control = shownControls(session).find(({ shapeId }) => shapeId === id);
    if (!control) return undefined;
    const { shapeId, type, properties, label } = control;
    // A label comes in pieces, which are joined without a separator: `Show ` and `totals` give
    // `Show totals`.
    return { shapeId, type, properties, text: label.map(({ text }) => text).join('') };
  },

  /** What lies behind an object of another program. */
  embeddedContent({ book, sheet }: SheetSession, id: string) {
    // An object without an embedded part gives undefined, and the package is then not read.
    const part = embeddedPart(book, sheet, id);
    return part === undefined ? undefined : { part, bytes: book.package.bytes(part) };
  },

  formatControl(
    { editor, sheet }: SheetSession,
    shapeId: string,
    { text, ...change }: Partial<ControlProperties> & { readonly text?: string },
  ): void {
    // Both edits run in one transaction under one label, so text and properties change together.
    editor.transact(tr('Format Control'), () => {
      // An empty text is still a change and is passed on; only a missing one leaves the label
      // alone.
      if (text !== undefined) labelControl(editor, sheet, shapeId, text);
      // `change` is what remains without `text`. When only the text was given it is empty, and the
      // properties aren't touched.
      if (Object.keys(change).length > 0) setControlProperties(editor, sheet, shapeId, change);
    });
  },
};
