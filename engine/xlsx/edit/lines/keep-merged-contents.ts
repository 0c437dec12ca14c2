// What merged cells show stands in their first one, which may be deleted while others of them stay.
import { cellOrBlank, restyled } from '#xlsx/edit/cells/enter.ts';
import type { WorkbookEditor } from '#xlsx/edit/workbook-editor.ts';
import { type Shift, shiftSpan } from '#xlsx/formula/rewrite/shift-range.ts';
import type { Position, Range } from '#xlsx/model/address.ts';
import { isBlank } from '#xlsx/model/cell.ts';
import { cellAt } from '#xlsx/model/cells/moved-cells.ts';
import type { SheetRef } from '#xlsx/model/sheet.ts';
import { partsRange } from './may-shift.ts';

/** The first cell that stays takes over the content and its look. Call it within the step, before cells are deleted. */
export function keepMergedContents(editor: WorkbookEditor, ref: SheetRef, shift: Shift): void {
  const { merges, cells } = editor.sheet(ref);
  for (const merge of merges) {
    if (shift.band && partsRange(merge, shift)) continue;
    const next = firstKept(merge, shift);
    const first = cells.at(merge.top, merge.left);
    if (!next || !first || isBlank(first)) continue;
    const { right, bottom } = cellOrBlank(editor, ref, next.row, next.column).style.borders;
    const lines = { right: right ?? null, bottom: bottom ?? null };
    editor.putCell(ref, restyled(editor, cellAt(first, next.row, next.column), { borders: lines }));
  }
}

/** Nothing where the first cell stays itself, or all of them go. */
function firstKept({ top, left, bottom, right }: Range, shift: Shift): Position | undefined {
  const byRow = shift.axis === 'row';
  const [start, end] = byRow ? [top, bottom] : [left, right];
  let line = start;
  while (line <= end && !shiftSpan(line, line, shift)) line++;
  if (line === start || line > end) return undefined;
  return byRow ? { row: line, column: left } : { row: top, column: line };
}
