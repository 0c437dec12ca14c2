import assert from 'node:assert/strict';
import { test } from 'node:test';
import { createBlankWorkbook } from '#main/documents/blanks/workbook-blank.ts';
import { setInput } from '#xlsx/edit/cells/enter.ts';
import { WorkbookEditor } from '#xlsx/edit/workbook-editor.ts';
import { parseXlsx } from '#xlsx/read/workbook.ts';
import { detectHeader } from './detect-header.ts';

test('a first row names the columns when it holds texts, or days above plain numbers', () => {
  const cases: readonly [readonly (readonly string[])[], boolean][] = [
    [
      [
        ['Name', 'Count'],
        ['pear', '5'],
      ],
      true,
    ],
    [
      [
        ['Account', '2025', '2026'],
        ['4000', '700', '710'],
      ],
      true,
    ],
    [
      [
        ['Rent', '1', '2'],
        ['Gas', '3', '4'],
      ],
      false,
    ],
    [
      [
        ['What', '1/1/2026', '2/1/2026'],
        ['Rent', '700', '710'],
      ],
      true,
    ],
    [
      [
        ['1/1/2026', 'Rent', '700'],
        ['1/2/2026', 'Gas', '30'],
      ],
      false,
    ],
    [
      [
        ['1/1/2026', '5'],
        ['7', '9'],
      ],
      false,
    ],
    [
      [
        ['pear', 'red'],
        ['plum', 'blue'],
      ],
      false,
    ],
  ];
  for (const [rows, expected] of cases) {
    const book = parseXlsx(createBlankWorkbook({ sheetName: 'One' }));
    const editor = new WorkbookEditor(book);
    const [{ id }] = book.sheets;
    for (const [down, row] of rows.entries()) {
      for (const [across, text] of row.entries()) setInput(editor, id, down + 1, across + 1, text);
    }
    const range = { top: 1, left: 1, bottom: rows.length, right: rows[0]!.length };
    assert.equal(detectHeader(editor.sheet(id), range), expected, rows.join(' / '));
  }
});
