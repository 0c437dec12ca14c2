// All tabs of a workbook: worksheets, chart sheets and others.
import type { Tab, Workbook } from './workbook.ts';

export function tabsInOrder({ sheets, chartSheets, otherSheets }: Workbook): readonly Tab[] {
  return [...sheets, ...chartSheets, ...otherSheets].toSorted((one, other) => one.tab - other.tab);
}
