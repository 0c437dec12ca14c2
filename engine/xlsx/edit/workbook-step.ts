// The workbook while a step is open, as everything that changes it sees it: commands, and what follows of itself.
import type { PartVersion } from '#core/part/write-archive.ts';
import type { Cell } from '#xlsx/model/cell.ts';
import type { Sheet, SheetRef } from '#xlsx/model/sheet.ts';
import type { Workbook } from '#xlsx/model/workbook.ts';

export interface WorkbookStep {
  /** With the step's changes so far. */
  readonly book: Workbook;
  /** The region of the user. */
  readonly options: { readonly locale?: string };
  sheet(ref: SheetRef): Sheet;
  putCell(sheet: SheetRef, cell: Cell): void;
  changeSheet(ref: SheetRef, changes: Partial<Omit<Sheet, 'id' | 'view'>>): void;
  changeBook(changes: Partial<Omit<Workbook, 'package'>>): void;
  replacePart(name: string, bytes: PartVersion | undefined): void;
}
