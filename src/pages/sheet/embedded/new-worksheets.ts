// Workbooks for new worksheets in documents: empty ones, and those with copied cells.
import { readySettings, userName } from '#pages/shared/settings/settings.ts';
import { UserFacingError } from '#types/errors.ts';
import { tr } from '#types/tr.ts';
import type { CreatedBy } from '#xlsx/embedded/copied-workbook.ts';

async function createdHere(): Promise<CreatedBy> {
  await readySettings();
  return { author: userName(), at: new Date() };
}

export async function blankWorksheet(): Promise<Uint8Array> {
  const { blankWorkbook } = await import('#xlsx/embedded/copied-workbook.ts');
  return blankWorkbook(await createdHere());
}

/** Copied cells with their formulas and formats, and tables of other programs. */
export async function copiedWorksheet(): Promise<Uint8Array> {
  const [{ cellsOnClipboard }, { workbookOfCells }] = await Promise.all([
    import('#pages/sheet/view/clipboard/sheet-clipboard.ts'),
    import('#xlsx/embedded/copied-workbook.ts'),
  ]);
  const cells = await cellsOnClipboard();
  if (!cells) throw new UserFacingError(tr('Copy some cells first.'));
  return workbookOfCells(cells, await createdHere());
}
