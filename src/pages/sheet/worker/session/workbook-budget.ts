// What a workbook may take of a device's memory while it is open.
import type { WorkbookBudget } from '#xlsx/read/opening/open-mode.ts';

const gigabyte = 2 ** 30;

/** A quarter of the device's memory. Plain cells take less than their markup, formulas and undo steps far more. */
export function workbookBudget(): WorkbookBudget {
  const { deviceMemory = 8 } = navigator as { deviceMemory?: number };
  return { modelBytes: (deviceMemory * gigabyte) / 4, xmlScale: 12, valueXmlScale: 4, viewXmlScale: 2 };
}
