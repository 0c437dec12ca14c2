// Rows that a filter leaves out stay out when only the cells of a list move, and not whole rows of the sheet.
import type { WorkbookStep } from '#xlsx/edit/workbook-step.ts';
import type { Range } from '#xlsx/model/address.ts';
import type { LineRun } from '#xlsx/model/line-map.ts';
import type { Sheet, SheetRef } from '#xlsx/model/sheet.ts';

/** `sourceOf` tells in which row of `before` a row's cells stood; nothing for new ones. Call it within a step. */
export function moveHiddenRows(
  step: WorkbookStep,
  ref: SheetRef,
  before: Sheet,
  { top, bottom }: Pick<Range, 'top' | 'bottom'>,
  sourceOf: (row: number) => number | undefined,
): void {
  if (![...before.hiddenRows.runsIn(top, bottom)].some(({ value }) => value)) return;
  const runs: LineRun<true | undefined>[] = [];
  for (let row = top; row <= bottom; row++) {
    const source = sourceOf(row);
    const value = source !== undefined && before.hiddenRows.has(source) ? true : undefined;
    runs.push({ from: row, to: row, value });
  }
  step.changeSheet(ref, { hiddenRows: step.sheet(ref).hiddenRows.patch(runs) });
}
