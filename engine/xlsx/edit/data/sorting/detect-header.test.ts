/*
 * Checks when `detectHeader` takes the first row of a range for column names. Small lists are
 * entered into blank workbooks through the editor, so that texts, numbers and dates arrive as they
 * would from typing. One test goes through the kinds of values, the other through a difference in
 * looks.
 */
import assert from 'node:assert/strict';
import { test } from 'node:test';
import { createBlankWorkbook } from '#main/documents/blanks/workbook-blank.ts';
import { setInput } from '#xlsx/edit/cells/enter.ts';
import { runRecord } from '#xlsx/edit/records/run-record.ts';
import { WorkbookEditor } from '#xlsx/edit/workbook-editor.ts';
import { parseXlsx } from '#xlsx/read/workbook.ts';
import { detectHeader } from './detect-header.ts';

// The years 2025 and 2026 count on above 700 and 710, so they pass as names; 1 and 2 above 3 and 4
// don't, because the lower row counts on as well. Under "Paid" the first cell is blank, and the 5
// further down decides.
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
        ['Who', 'Paid'],
        ['Ann', ''],
        ['Bob', '5'],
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
  // A new workbook for each case keeps longer lists from leaving rows behind.
  for (const [rows, expected] of cases) {
    const book = parseXlsx(createBlankWorkbook({ sheetName: 'One' }));
    const editor = new WorkbookEditor(book);
    const [{ id }] = book.sheets;
    // Entries count from 0, cells from 1.
    for (const [down, row] of rows.entries()) {
      for (const [across, text] of row.entries()) setInput(editor, id, down + 1, across + 1, text);
    }
    const range = { top: 1, left: 1, bottom: rows.length, right: rows[0]!.length };
    assert.equal(detectHeader(editor.sheet(id), range), expected, rows.join(' / '));
  }
});

test('a colored row below the headers is a row like the others', () => {
  const editor = new WorkbookEditor(parseXlsx(createBlankWorkbook({ sheetName: 'One' })));
  const values = [
    ['Name', 'City'],
    ['pear', 'Rome'],
    ['plum', 'Bonn'],
  ];
  runRecord(editor, { op: 'set_cells', at: 'A1', values });
  runRecord(editor, { op: 'format_cells', at: 'B2', fill: '#FFFF00' });
  // From row 2 the fill in B2 differs from row 3, yet the texts in row 1 show that the headers
  // stand above.
  const isHeader = (top: number) =>
    detectHeader(editor.book.sheets[0]!, { top, left: 1, bottom: 3, right: 2 });
  assert.deepEqual([isHeader(1), isHeader(2)], [true, false]);
});
