import assert from 'node:assert/strict';
import { test } from 'node:test';
import { recordsAfter } from '#docx/edit/merge/recipients.ts';
import { sheetFile } from '#test-support/office-file.ts';
import { readRecipients, recipientSheets } from './read-recipients.ts';

const rows = (...texts: readonly string[]) =>
  `<sheetData>${texts.map((text, at) => `<row r="${at + 1}"><c r="A${at + 1}" t="inlineStr"><is><t>${text}</t></is></c></row>`).join('')}</sheetData>`;

test('a list that is read again keeps who was left out, and the order', () => {
  const list = (...names: readonly string[]) => ({
    name: '',
    fields: ['Name'],
    rows: names.map(name => [name]),
  });
  const before = list('Ann', 'Ben', 'Cleo', 'Dan');
  // Cleo was left out.
  const records = [3, 0, 1];
  assert.deepEqual(recordsAfter(before, list('Anne', 'Ben', 'Cleo', 'Dan'), records), records);
  assert.deepEqual(recordsAfter(before, list('Ben', 'Cleo', 'Dan', 'Eve', 'Finn'), records), [2, 0, 3, 4]);
});

test('a workbook offers its filled sheets, and gives the recipients of the chosen one', () => {
  const book = sheetFile({
    Front: rows('A', 'x'),
    Empty: '<sheetData/>',
    'My Staff': rows('City', 'Rome', 'Bonn'),
  });
  assert.deepEqual(recipientSheets('People.xlsx', book), ['Front', 'My Staff']);
  assert.deepEqual(recipientSheets('People.csv', new TextEncoder().encode('A\nx')), []);
  for (const table of ['My Staff', "'My Staff$'"])
    assert.deepEqual(readRecipients('People.xlsx', book, table).rows, [['Rome'], ['Bonn']]);
});
