// Formulas such as SUM(Jan:Dec!B10) read one place on several sheets. They follow rows and columns that come or go on all
// of these in one step, and stay where only some of the sheets change.
import type { WorkbookEditor } from '#xlsx/edit/workbook-editor.ts';
import { plainShifts, type Shift } from '#xlsx/formula/rewrite/shift-range.ts';
import type { Sheet } from '#xlsx/model/sheet.ts';
import type { Workbook } from '#xlsx/model/workbook.ts';

/** The sheets beside this one, which is about to shift, that did the same earlier in the step, and this one among them. */
export function shiftedTogether(editor: WorkbookEditor, sheet: Sheet, shift: Shift): readonly string[] {
  if (shift.band) return [];
  const { book, before } = editor;
  const { sheets } = book;
  const times = timesShifted(before, sheet, shift);
  const isAlong = (each: Sheet | undefined) =>
    each === sheet || (each !== undefined && timesShifted(before, each, shift) > times);
  const at = sheets.indexOf(sheet);
  let [from, to] = [at, at];
  while (isAlong(sheets[from - 1])) from--;
  while (isAlong(sheets[to + 1])) to++;
  return sheets.slice(from, to + 1).map(({ name }) => name);
}

/** How often lines came or went at that place of a sheet since the open step began. */
function timesShifted(before: Workbook, { id, shifts = [] }: Sheet, shift: Shift): number {
  const [{ axis, at, count }] = plainShifts(shift);
  const earlier = before.sheets.find(sheet => sheet.id === id)?.shifts?.length ?? 0;
  return shifts.slice(earlier).filter(each => each.axis === axis && each.at === at && each.count === count)
    .length;
}
