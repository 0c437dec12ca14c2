import assert from 'node:assert/strict';
import { test } from 'node:test';
import { sheetFile } from '#test-support/office-file.ts';
import { readRecipients, recipientSheets } from './read-recipients.ts';

const rows = (...texts: readonly string[]) =>
  `<sheetData>${texts.map((text, at) => `<row r="${at + 1}"><c r="A${at + 1}" t="inlineStr"><is><t>${text}</t></is></c></row>`).join('')}</sheetData>`;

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
