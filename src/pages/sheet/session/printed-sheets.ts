// The workbook as printed pages.
import type { Scene } from '#types/scene.ts';
import type { SheetSession } from './sheet-session.ts';

export class PrintedSheets {
  readonly count: number;
  constructor(session: SheetSession) {
    this.count = session.book.sheets.length;
  }
  page(_index: number): Scene {
    throw new Error('later');
  }
}
