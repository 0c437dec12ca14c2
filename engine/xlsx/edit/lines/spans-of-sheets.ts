// Formulas such as SUM(Jan:Dec!B10) read one place on several sheets. They follow rows and columns that come or go on all
// of these in one step, and stay where only some of the sheets change.
import type { WorkbookEditor } from '#xlsx/edit/workbook-editor.ts';
import type { SpanFollows } from '#xlsx/formula/rewrite/shift-formula.ts';
import type { Shift } from '#xlsx/formula/rewrite/shift-range.ts';
import type { Sheet } from '#xlsx/model/sheet.ts';
import type { Workbook } from '#xlsx/model/workbook.ts';

/** Which spans follow while that sheet shifts: those whose other sheets all did the same earlier in the step. */
export function followingSpans(editor: WorkbookEditor, sheet: Sheet, shift: Shift): SpanFollows {
  if (shift.band) return () => false;
  const { book, before } = editor;
  const { sheets } = book;
  const times = timesShifted(before, sheet, shift);
  const placeOf = (name: string) => sheets.findIndex(each => each.name.toLowerCase() === name.toLowerCase());
  return (first, last) => {
    const ends = [placeOf(first), placeOf(last)];
    if (ends.includes(-1)) return false;
    const span = sheets.slice(Math.min(...ends), Math.max(...ends) + 1);
    return (
      span.includes(sheet) && span.every(each => each === sheet || timesShifted(before, each, shift) > times)
    );
  };
}

/** How often lines came or went at that place of a sheet since the open step began. */
function timesShifted(before: Workbook, { id, shifts = [] }: Sheet, { axis, at, count }: Shift): number {
  const earlier = before.sheets.find(sheet => sheet.id === id)?.shifts?.length ?? 0;
  return shifts
    .slice(earlier)
    .filter(shift => shift.axis === axis && shift.at === at && shift.count === count).length;
}
