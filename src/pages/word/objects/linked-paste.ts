// What was copied in a workbook goes on following it: a chart, cells as a table, or one cell within a sentence.

import { markedPath } from '#core/linked-files/path-beside.ts';
import { insertChart } from '#docx/edit/objects/charts/chart-commands.ts';
import { insertLinkedCells } from '#docx/edit/references/linked/linked-tables.ts';
import { linkedChart } from '#pages/charts/linked-paste.ts';
import { readyWorkbooks } from '#pages/charts/ready-workbooks.ts';
import { readClipboard } from '#pages/shared/clipboard.ts';
import { readWeb } from '#pages/word/clipboard/read-web.ts';
import type { WordRooms } from '#pages/word/word-rooms.ts';
import { UserFacingError } from '#types/errors.ts';
import { tr } from '#types/tr.ts';

/**
 * A copied chart goes first, and cells are looked at only without one. Everything is read before
 * the single edit, so a failure on the way leaves the document unchanged.
 */
export async function pasteAsLink(view: WordRooms): Promise<void> {
  const { own, html } = await readClipboard();
  if (own?.chart) {
    const chart = await linkedChart(view.addressedFrom);
    await readyWorkbooks();
    view.edit(tr('Paste Link'), insertChart(chart));
    return;
  }
  const { cellsOnClipboard } = await import('#pages/sheet/view/clipboard/sheet-clipboard.ts');
  const copied = await cellsOnClipboard();
  // Without a copied range both names stay undefined, and the check below reports it.
  const { from, range } = copied && 'range' in copied ? copied : {};
  const table = html ? (await readWeb(html)).find(block => block.kind === 'table') : undefined;
  if (!from?.filePath || !range || !table)
    throw new UserFacingError(tr('Copy cells or a chart of a saved workbook first.'));
  // A name of only letters, digits and underscores stays bare. Others are quoted with inner quotes
  // doubled: Year's Plan becomes 'Year''s Plan'.
  const sheet = /^[\p{L}\p{N}_]+$/u.test(from.sheet) ? from.sheet : `'${from.sheet.replaceAll("'", "''")}'`;
  const { top, left, bottom, right } = range;
  const file = markedPath(from.filePath, view.addressedFrom);
  // Top 2, left 1, bottom 4 and right 3 on Sales give Sales!R2C1:R4C3.
  const cells = `${sheet}!R${top}C${left}:R${bottom}C${right}`;
  view.edit(tr('Paste Link'), insertLinkedCells(file, cells, table));
}
