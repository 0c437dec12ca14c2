// The filter of a sheet takes in rows that are written right below its list, as a table does.
import { setAttribute } from '#core/lossless/attributes.ts';
import { first } from '#core/lossless/find.ts';
import { isTotalRow } from '#xlsx/edit/data/total-rows.ts';
import { editSheetMarkup } from '#xlsx/edit/markup/edit-markup.ts';
import type { WorkbookStep } from '#xlsx/edit/workbook-step.ts';
import { sheetFilter } from '#xlsx/filters/filter-place.ts';
import { absoluteText, lastRow, type Range, rangesMeet, rangeText } from '#xlsx/model/address.ts';
import { isBlank } from '#xlsx/model/cell.ts';
import type { Sheet, SheetRef } from '#xlsx/model/sheet.ts';
import { sheetPrefixText } from '#xlsx/model/sheet-prefix.ts';
import type { Workbook } from '#xlsx/model/workbook.ts';

const databaseName = '_xlnm._FilterDatabase';

/** Rows that were blank before the step and aren't any more go on with the list; a row of totals doesn't. */
export function followFilteredLists(step: WorkbookStep, before: Workbook): void {
  for (const sheet of step.book.sheets) {
    const then = before.sheets.find(({ id }) => id === sheet.id);
    if (!then || sheet.cells === then.cells || sheet.shifts !== then.shifts) continue;
    const range = sheetFilter(step.book, sheet)?.range;
    if (!range || sheetFilter(before, then)?.range.bottom !== range.bottom) continue;
    const bottom = listEnd(sheet, then, range);
    if (bottom === range.bottom) continue;
    resizeFilter(step, sheet.id, { ...range, bottom });
  }
}

/** Lets the sheet's own filter cover other cells. Call it within a step. */
export function resizeFilter(step: WorkbookStep, ref: SheetRef, range: Range): void {
  editSheetMarkup(step, ref, root => {
    setAttribute(first(root, 'autoFilter')!, 'ref', rangeText(range));
    return true;
  });
  nameFilterRange(step, ref, range);
}

function listEnd(sheet: Sheet, then: Sheet, range: Range): number {
  let { bottom } = range;
  const isTaken = (line: Range) =>
    [...sheet.merges, ...sheet.tables.map(each => each.range)].some(each => rangesMeet(each, line));
  for (; bottom < lastRow; bottom++) {
    const line = { ...range, top: bottom + 1, bottom: bottom + 1 };
    if (!isEmpty(then, line) || isEmpty(sheet, line) || isTotalRow(sheet.cells, line) || isTaken(line)) break;
  }
  // Its name was written first, and its sums now.
  const last = { ...range, top: range.bottom };
  const becameTotal =
    bottom > range.top + 1 && isTotalRow(sheet.cells, last) && !isTotalRow(then.cells, last);
  return bottom === range.bottom && becameTotal ? bottom - 1 : bottom;
}

function isEmpty({ cells }: Sheet, line: Range): boolean {
  let empty = true;
  cells.forEachIn(line, cell => {
    empty &&= isBlank(cell);
  });
  return empty;
}

/** Files hold the range of a sheet's filter under a hidden name, too. Call it within a step. */
export function nameFilterRange(step: WorkbookStep, ref: SheetRef, range: Range | undefined): void {
  const { id, name } = step.sheet(ref);
  const { names } = step.book;
  const others = names.filter(each => each.name !== databaseName || each.sheet !== id);
  if (!range) {
    if (others.length < names.length) step.changeBook({ names: others });
    return;
  }
  const formula = `${sheetPrefixText(name)}!${absoluteText(range)}`;
  if (names.some(each => each.name === databaseName && each.sheet === id && each.formula === formula)) return;
  step.changeBook({ names: [...others, { name: databaseName, formula, sheet: id, hidden: true }] });
}
