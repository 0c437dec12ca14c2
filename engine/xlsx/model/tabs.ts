// All tabs of a workbook: worksheets, chart sheets and others.
import type { SheetRef } from './sheet.ts';
import type { Tab, Workbook } from './workbook.ts';

export function tabsInOrder({ sheets, chartSheets, otherSheets }: Workbook): readonly Tab[] {
  return [...sheets, ...chartSheets, ...otherSheets].toSorted((one, other) => one.tab - other.tab);
}

/** The tab of that id, of whatever kind. Throws when it is no longer in the workbook. */
export function tabOf(book: Workbook, ref: SheetRef): Tab {
  const id = typeof ref === 'number' ? ref : ref.id;
  const found = tabsInOrder(book).find(tab => tab.id === id);
  if (!found) throw new Error(`The workbook has no tab with the id ${id}`);
  return found;
}
