// What a workbook may take of a device's memory while it is open.
import type { WorkbookBudget } from '#xlsx/read/opening/open-mode.ts';

const gigabyte = 2 ** 30;

/**
 * A quarter of the memory that the application may use. Plain cells take less than their markup, formulas and undo
 * steps far more.
 */
export function workbookBudget(memoryGiB: number): WorkbookBudget {
  return { modelBytes: (memoryGiB * gigabyte) / 4, xmlScale: 12, valueXmlScale: 4, viewXmlScale: 2 };
}
