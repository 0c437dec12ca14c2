/*
 * Edits page breaks and print areas on a small sheet and reads the result back through the page
 * setup. A break is stored as the line it follows, so one above row 5 reads as 4. The moving test
 * also plans the pages, to see that the lower scale really makes the lines fit.
 */
import assert from 'node:assert/strict';
import { test } from 'node:test';
import { sheetFile } from '#test-support/office-file.ts';
import { WorkbookEditor } from '#xlsx/edit/workbook-editor.ts';
import { sheetGeometry } from '#xlsx/grid/geometry/sheet-geometry.ts';
import { parseRange } from '#xlsx/model/address.ts';
import { readPageSetup } from '#xlsx/print/page-setup.ts';
import { planSheet, printedGeometry } from '#xlsx/print/sheet-plan.ts';
import { parseXlsx } from '#xlsx/read/workbook.ts';
import { addToPrintArea, insertPageBreak, moveBreak, resizePrintArea } from './page-breaks.ts';

/**
 * The same range as the used cells, so it matches the area that is planned when no print area is
 * set.
 */
const area = parseRange('A1:C100');

function plan() {
  // Two cells, in opposite corners, are enough to make the sheet reach from A1 to C100.
  const data =
    '<sheetData><row r="1"><c r="A1"><v>1</v></c></row><row r="100"><c r="C100"><v>2</v></c></row></sheetData>';
  const editor = new WorkbookEditor(parseXlsx(sheetFile({ Plan: data })));
  const [ref] = editor.book.sheets;
  return { editor, ref, setup: () => readPageSetup(editor.book, editor.sheet(ref)) };
}

test('breaks come above and before a cell, once', () => {
  const { editor, ref, setup } = plan();
  insertPageBreak(editor, ref, { row: 5, column: 3 });
  // Adds nothing: row 5 has its break already, and no break can come before column 1.
  insertPageBreak(editor, ref, { row: 5, column: 1 });
  insertPageBreak(editor, ref, { row: 9, column: 2 }, ['row']);
  assert.deepEqual([setup().rowBreaks, setup().columnBreaks], [[4, 8], [2]]);
});

test('a break that is pulled makes its page smaller, and goes where it leaves its area', () => {
  const { editor, ref, setup } = plan();
  const points = printedGeometry(sheetGeometry(ref, 7));
  insertPageBreak(editor, ref, { row: 11, column: 1 });
  moveBreak(editor, ref, { axis: 'row', area, from: 10, to: 70 }, points);
  const { scale, rowBreaks } = setup();
  assert.deepEqual(rowBreaks, [70]);
  // Rows 1 to 70 must fit on one page, which takes a smaller scale; the upper bound shows that it
  // was lowered.
  assert.ok(scale >= 60 && scale < 75, String(scale));
  assert.deepEqual(planSheet(editor.book, editor.sheet(ref), points).areas[0].rows, [
    [1, 70],
    [71, 100],
  ]);
  // Row 100 is the last of the area, so a break behind it would part nothing and is removed.
  moveBreak(editor, ref, { axis: 'row', area, from: 70, to: 100 }, points);
  assert.deepEqual(setup().rowBreaks, []);
  editor.undo();
  assert.deepEqual(setup().rowBreaks, [70]);
});

test('printed areas are added and pulled larger', () => {
  const { editor, ref, setup } = plan();
  const [one, part, two, larger] = ['A1:B5', 'A2:A3', 'D1:D9', 'A1:C7'].map(parseRange);
  // No print area exists yet, so the new range becomes the only one.
  resizePrintArea(editor, ref, area, one);
  // A2:A3 lies within A1:B5 and is left out; only D1:D9 is added.
  addToPrintArea(editor, ref, [part, two]);
  resizePrintArea(editor, ref, one, larger);
  assert.deepEqual(setup().printArea, [larger, two]);
});
