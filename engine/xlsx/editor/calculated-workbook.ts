// A workbook as whoever opens it sees it. Many programs write formulas without their results.
import { WorkbookEditor } from '#xlsx/edit/workbook-editor.ts';
import type { Workbook } from '#xlsx/model/workbook.ts';
import { parseXlsx } from '#xlsx/read/workbook.ts';

export function calculatedWorkbook(file: Uint8Array): Workbook {
  const editor = new WorkbookEditor(parseXlsx(file));
  editor.calculateOpened();
  return editor.book;
}
