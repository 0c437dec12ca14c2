// The form controls of a worksheet as objects to be painted.
import type { ObjectsOptions, ShownObject } from '#xlsx/drawings/shown-object.ts';
import type { Sheet } from '#xlsx/model/sheet.ts';
import type { Workbook } from '#xlsx/model/workbook.ts';
import { controlItems, currentControls } from './control-cells.ts';
import { drawControl } from './draw-control.ts';
import { formControls } from './read-controls.ts';

/** Paper leaves out what isn't to be printed. */
export function drawnControls(book: Workbook, sheet: Sheet, options: ObjectsOptions): readonly ShownObject[] {
  const { measure, locale, lists, onPaper = false } = options;
  // Hidden controls are dropped everywhere, those not to be printed only on paper. This comes
  // before the next step, so that current values are looked up only for controls that get painted.
  const shown = formControls(book, sheet, options).filter(each => !each.hidden && (!onPaper || each.prints));
  return currentControls(book, sheet, shown).map(control => {
    const items = controlItems(book, sheet, control.properties.fmlaRange, locale ? { locale } : {});
    // A list scrolled to 0 still has an entry, so the test below is against undefined; without an
    // entry the key is left out.
    const scrolled = lists?.get(control.shapeId);
    const around = { measure, items, ...(scrolled !== undefined && { scrolled }) };
    return { box: control.box, primitives: drawControl(control, around) };
  });
}
