/*
 * Checks that totals which skip hidden rows are calculated again when rows change their
 * visibility, though no cell value does.
 */
import assert from 'node:assert/strict';
import { test } from 'node:test';
import { sheetFile } from '#test-support/office-file.ts';
import { setInput } from '#xlsx/edit/cells/enter.ts';
import { setColumnFilter, toggleAutoFilter } from '#xlsx/edit/data/filters/filter-commands.ts';
import { setLinesHidden, setRowHeight } from '#xlsx/edit/lines/sizes.ts';
import { WorkbookEditor } from '#xlsx/edit/workbook-editor.ts';
import { sheetFilter } from '#xlsx/filters/filter-place.ts';
import { parseRange } from '#xlsx/model/address.ts';
import { parseXlsx } from '#xlsx/read/workbook.ts';

test('totals follow when rows are hidden, filtered out and shown again', () => {
  const editor = new WorkbookEditor(parseXlsx(sheetFile({ One: '<sheetData/>' })));
  const texts = ['Count', '1', '2', '4'];
  for (const [at, text] of texts.entries()) setInput(editor, 1, at + 1, 1, text);
  // The last formula reaches D1 only through a text, so it has to follow a total that changed
  // without an entry.
  const formulas = ['=SUBTOTAL(9,A2:A4)', '=SUBTOTAL(109,A2:A4)', '=AGGREGATE(9,5,A2:A4)', '=INDIRECT("D1")'];
  for (const [at, formula] of formulas.entries()) setInput(editor, 1, 1, at + 3, formula);
  const totals = () => [3, 4, 5, 6].map(column => editor.sheet(1).cells.valueAt(1, column));

  setLinesHidden(editor, 1, 'row', [{ from: 3, to: 3 }], true);
  // Row 3 holds the 2. Function 9 still counts rows hidden by hand, while 109 and option 5 leave
  // them out.
  assert.deepEqual(totals(), [7, 5, 5, 5]);
  editor.undo();
  assert.deepEqual(totals(), [7, 7, 7, 7]);
  // A height of 0 hides the row too: without the 4 in row 4, 3 is left.
  setRowHeight(editor, 1, [{ from: 4, to: 4 }], 0);
  assert.deepEqual(totals(), [7, 3, 3, 3]);
  editor.undo();

  toggleAutoFilter(editor, 1, parseRange('A1:A4'));
  const place = () => sheetFilter(editor.book, editor.sheet(1))!;
  const above = { kind: 'custom', and: true, conditions: [{ operator: 'greaterThan', value: '1' }] } as const;
  setColumnFilter(editor, 1, place(), 0, above);
  // The filter takes out the 1, and rows that a filter hides are left out by function 9 as well.
  assert.deepEqual(totals(), [6, 6, 6, 6]);
  setColumnFilter(editor, 1, place(), 0, undefined);
  assert.deepEqual(totals(), [7, 7, 7, 7]);
});
