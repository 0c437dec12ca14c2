/*
 * Takes text files through the whole round: opened as a workbook, edited as one, and saved again
 * through the page's requests. Answers to dialogs are queued before the save that asks for them.
 * The first and last tests share one room and keep apart by file name, while the test of regions
 * makes its own. What counts in the end is the text on disk, or the workbook that was written
 * instead.
 */
import assert from 'node:assert/strict';
import { readFileSync, writeFileSync } from 'node:fs';
import { join } from 'node:path';
import { after, test } from 'node:test';
import { IPC } from '#shared/channels.ts';
import { documentsRoom } from '#test-support/documents-room.ts';
import { setInput } from '#xlsx/edit/cells/enter.ts';
import { WorkbookEditor } from '#xlsx/edit/workbook-editor.ts';
import { parseXlsx } from '#xlsx/read/workbook.ts';
import { saveWorkbook } from '#xlsx/save/save-workbook.ts';

const here = documentsRoom();
after(() => here.remove());

/**
 * Types the given texts into the first sheet and answers the bytes of a whole workbook. Addresses
 * have one capital letter for the column: "A3" gives row 3 and column 65 - 64 = 1, while "AA3"
 * would give no valid row.
 */
function edited(bytes: Uint8Array, cells: Readonly<Record<string, string>>): Uint8Array {
  const opened = parseXlsx(bytes);
  const editor = new WorkbookEditor(opened);
  for (const [address, text] of Object.entries(cells)) {
    setInput(editor, opened.sheets[0], Number(address.slice(1)), address.charCodeAt(0) - 64, text);
  }
  return saveWorkbook(editor.book, opened);
}

test('a text file opens as a workbook and is saved as the text that it was', async () => {
  const path = join(here.folder, 'list.csv');
  writeFileSync(path, 'Code;Name\n007;Bond\n');
  await here.documents.openGiven([path], 1);
  const answer = await here.page.ask(IPC.openDocument, { path });
  assert.ok('document' in answer, JSON.stringify(answer));
  const { docId, kind, bytes, dirty } = answer.document;
  assert.deepEqual([kind, dirty], ['xlsx', false]);
  const save = (content: Uint8Array, editGeneration: number) =>
    here.page.ask(IPC.saveBytes, { docId, editGeneration, bytes: content });
  // The text holds the separator, so it comes back in quotes. The line still ends with a separator
  // for the empty second column.
  assert.ok('document' in (await save(edited(bytes!, { A3: 'x;y' }), 1)));
  assert.equal(readFileSync(path, 'utf8'), 'Code;Name\n007;Bond\n"x;y";\n');

  // A formula can't be kept in text, so this save asks first. Cancelling answers as a save that
  // was given up.
  here.dialogs.buttons.push('Cancel');
  const withFormula = edited(bytes!, { A3: '=1+1' });
  assert.deepEqual(await save(withFormula, 2), { cancelled: true });
  here.dialogs.buttons.push('Save as Text');
  // The same bytes and the same generation are accepted again after the cancelled try. The file
  // gets the result, 2, in place of the formula.
  assert.ok('document' in (await save(withFormula, 2)));
  assert.equal(readFileSync(path, 'utf8'), 'Code;Name\n007;Bond\n2;\n');
});

test('numbers and dates of text files are those of the region that the person chose', async () => {
  // The region decides how the text is read: a point groups thousands and a comma starts the
  // decimals, so "1.234,50" is 1234.5.
  const german = documentsRoom({ region: () => 'de-DE' });
  after(() => german.remove());
  const [path, copy] = [join(german.folder, 'fees.csv'), join(german.folder, 'copy.csv')];
  writeFileSync(path, 'Amount;From\n1.234,50;31.12.2026\n');
  await german.documents.openGiven([path], 1);
  const answer = await german.page.ask(IPC.openDocument, { path });
  assert.ok('document' in answer, JSON.stringify(answer));
  const { docId, bytes } = answer.document;
  const { cells } = parseXlsx(bytes!).sheets[0];
  // Dates become the day numbers of a workbook: 1 January 2026 is 46023, and 364 days later is
  // 46387.
  assert.deepEqual([cells.at(2, 1)?.value, cells.at(2, 2)?.value], [1234.5, 46387]);
  german.dialogs.saved.push(copy);
  const saved = await german.page.ask(IPC.saveBytes, {
    docId,
    editGeneration: 1,
    bytes: bytes!,
    saveAs: true,
  });
  assert.ok('document' in saved, JSON.stringify(saved));
  // A byte order mark and either kind of line end are allowed here; the amounts and dates must
  // read as they did in the source.
  assert.match(readFileSync(copy, 'utf8'), /^\uFEFF?Amount;From\r?\n1\.234,50;31\.12\.2026/);
});

test('a text file that has got a formula becomes a workbook, and stays as it was', async () => {
  const [path, workbook] = [join(here.folder, 'sums.csv'), join(here.folder, 'sums.xlsx')];
  writeFileSync(path, '1;2\n');
  await here.documents.openGiven([path], 1);
  const answer = await here.page.ask(IPC.openDocument, { path });
  assert.ok('document' in answer, JSON.stringify(answer));
  const { docId, bytes } = answer.document;
  // Two dialogs follow each other, first the choice of format and then the place, so both answers
  // have to be waiting.
  here.dialogs.buttons.push('Save as Workbook');
  here.dialogs.saved.push(workbook);
  const saved = await here.page.ask(IPC.saveBytes, {
    docId,
    editGeneration: 1,
    bytes: edited(bytes!, { C1: '=A1+B1' }),
  });
  assert.ok('document' in saved, JSON.stringify(saved));
  // The open document now belongs to the workbook, so later saves go there and not to the text
  // file.
  assert.equal(saved.document?.filePath, workbook);
  assert.equal(parseXlsx(readFileSync(workbook)).sheets[0].cells.at(1, 3)?.formula, 'A1+B1');
  assert.equal(readFileSync(path, 'utf8'), '1;2\n');
});
