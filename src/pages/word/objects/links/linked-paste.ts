// What was copied in a workbook goes on following it: a chart, cells as a table, or one cell within a sentence.

import { kestro } from '#bridge/kestro.ts';
import { linkedFileAddress } from '#core/linked-files/linked-file.ts';
import { markedPath } from '#core/linked-files/path-beside.ts';
import { insertChart } from '#docx/edit/objects/charts/chart-commands.ts';
import { insertLinkedCells } from '#docx/edit/references/linked/linked-tables.ts';
import { keepValueLabels, unusedReference } from '#docx/edit/references/linked/value-labels.ts';
import { together } from '#docx/edit/session/together.ts';
import { linkedChart } from '#pages/charts/data/linked-paste.ts';
import { readyWorkbooks } from '#pages/charts/data/ready-workbooks.ts';
import { readClipboard } from '#pages/shared/clipboard/clipboard.ts';
import { region } from '#pages/shared/settings/settings.ts';
import { readWeb } from '#pages/word/clipboard/read-web.ts';
import type { WordRooms } from '#pages/word/word-rooms.ts';
import { IPC } from '#shared/channels.ts';
import { UserFacingError } from '#types/errors.ts';
import { tr } from '#types/tr.ts';

/**
 * Cells are linked together with the labels around them where the workbook can be read, and
 * without them otherwise. A chart takes the short way and needs neither.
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
  // An empty object stands in when something other than a range was copied, so the check below
  // throws the message for the user instead of a TypeError.
  const { from, range } = copied && 'range' in copied ? copied : {};
  const table = html ? (await readWeb(html)).find(block => block.kind === 'table') : undefined;
  // The link needs a file path and a range, and the table supplies the content to insert; a
  // workbook that was never saved has no path to follow.
  if (!from?.filePath || !range || !table)
    throw new UserFacingError(tr('Copy cells or a chart of a saved workbook first.'));
  // Spaces and signs would break up the reference, so such names are quoted: Q1 Sales becomes 'Q1
  // Sales', and a quote inside is doubled.
  const sheet = /^[\p{L}\p{N}_]+$/u.test(from.sheet) ? from.sheet : `'${from.sheet.replaceAll("'", "''")}'`;
  const { top, left, bottom, right } = range;
  const file = markedPath(from.filePath, view.addressedFrom);
  const first = `${sheet}!R${top}C${left}`;
  const cells = `${first}:R${bottom}C${right}`;
  const labels = await labelsIn(view, from.filePath, cells);
  // Labels are an extra: when the file can't be read, the link is still pasted by its plain range.
  if (!labels) return view.edit(tr('Paste Link'), insertLinkedCells(file, cells, table));
  const isOne = top === bottom && left === right;
  const { model } = view.session.document;
  // One cell can be written in two ways, such as Sales!R2C3 and Sales!R2C3:R2C3. Both are offered,
  // so that a value already linked in the document under one of them needn't share its reference
  // with this one. Several cells have only their range.
  const linked = isOne ? unusedReference(model, file, [first, cells], labels) : cells;
  // The labels are kept under the same file and reference that the inserted link uses. With
  // differing references they couldn't be matched to it later. Joining both commands makes them
  // one edit.
  view.edit(
    tr('Paste Link'),
    together(keepValueLabels({ file, cells: linked }, labels), insertLinkedCells(file, linked, table)),
  );
}

/** The words around the cells, where their workbook may be read. */
async function labelsIn({ docId, addressedFrom }: WordRooms, path: string, cells: string) {
  // The path is resolved from where the document is addressed. No answer or an error in it gives
  // undefined, which pasteAsLink takes as having no labels, while a rejected request ends the
  // paste.
  const target = linkedFileAddress(path, addressedFrom);
  const file = await kestro().request(IPC.readLinkedFile, { docId, target });
  if (!file || 'error' in file) return undefined;
  const { labelsOfCells } = await import('#xlsx/embedded/linked-cells.ts');
  return labelsOfCells(file.bytes, cells, region());
}
