// Has workers inflate what a workbook shows first, side by side and beside the thread that reads it.
import type { OfficePackage } from '#core/package/office-package.ts';
import { frontSheetPart, isLargeSheet } from './front-sheet.ts';

/**
 * Begins with the shared texts and the sheet in front; `OfficePackage.partPending` gives their bytes as they come.
 * Settles once the texts are there, which cells can't be read without. Never rejects: what is wrong with the workbook,
 * reading it tells.
 */
export async function inflatePartsAhead(source: OfficePackage): Promise<void> {
  try {
    const workbook = source.related('', 'officeDocument');
    if (workbook === undefined) return;
    const texts = source.related(workbook, 'sharedStrings');
    const sheet = frontSheetPart(source);
    const ready = texts === undefined ? undefined : source.inflateAhead(texts);
    // The first rows of a large sheet are read at once, and all others behind them.
    if (sheet !== undefined && !isLargeSheet(source, sheet)) void source.inflateAhead(sheet);
    await ready;
  } catch {
    return;
  }
}
