/*
 * Pastes the same three cells of one sheet onto two others and compares a formula, two data bars
 * and a list, which all depend on a rate. The sheets have different rates, so each number tells
 * which sheet was read. Every paste but the last is undone, so that the next one finds the targets
 * as they were.
 */
import assert from 'node:assert/strict';
import { test } from 'node:test';
import { sheetFile } from '#test-support/office-file.ts';
import { ConditionalLooks } from '#xlsx/conditional/conditional-looks.ts';
import { copiedCells } from '#xlsx/edit/clipboard/copied-cells.ts';
import { pasteCells } from '#xlsx/edit/clipboard/paste-cells.ts';
import { runRecord } from '#xlsx/edit/records/run-record.ts';
import { WorkbookEditor } from '#xlsx/edit/workbook-editor.ts';
import { parseRange } from '#xlsx/model/address.ts';
import { parseXlsx } from '#xlsx/read/workbook.ts';
import { listItems } from '#xlsx/validation/check-input.ts';

test('cells, bars and lists that go to another sheet still find the names and cells of their old one', () => {
  const sheets = { Jan: '<sheetData/>', Notes: '<sheetData/>', Feb: '<sheetData/>' };
  const editor = new WorkbookEditor(parseXlsx(sheetFile(sheets)));
  // January and February each have a name Rate and an H1 of their own, 8 and 16; Notes has
  // neither.
  for (const [sheet, rate] of [
    ['Jan', 8],
    ['Feb', 16],
  ] as const) {
    runRecord(editor, { op: 'set_cells', sheet, at: 'H1', values: [[rate]] });
    runRecord(editor, { op: 'define_name', sheet, ofSheet: true, name: 'Rate', refersTo: `=${sheet}!$H$1` });
  }
  runRecord(editor, { op: 'set_cells', sheet: 'Jan', at: 'A1', values: [[4, '=Rate*2', 4]] });
  for (const [at, text] of [
    ['A1', '=Rate'],
    ['C1', '=$H$1'],
  ] as const) {
    // One bar gets its upper end through the name and the other straight from H1, as the two are
    // rewritten in different ways.
    const stops = [{ type: 'num', text: '0' } as const, { type: 'formula', text } as const];
    const bar = { kind: 'bar', color: '#638EC6', showsValue: true, stops } as const;
    runRecord(editor, { op: 'add_rule', sheet: 'Jan', at, rule: bar });
  }
  runRecord(editor, { op: 'set_validation', sheet: 'Jan', at: 'A1', type: 'list', first: '=Rate' });
  const paste = (to: number, cut: boolean) => {
    const copied = copiedCells(editor.book, editor.sheet(1), [parseRange('A1:C1')], cut);
    pasteCells(editor, to, parseRange('A1'), copied);
    const sheet = editor.sheet(to);
    const looks = new ConditionalLooks(editor.book, sheet);
    const items = listItems(editor.book, sheet, 1, 1)?.map(({ label }) => label);
    const bars = [1, 3].map(column => looks.marks(1, column).bar?.to);
    return [sheet.cells.get('B1')?.value, bars, items];
  };
  // February has a rate of its own, which copies take; its H1 is what a copy reads there, too.
  assert.deepEqual(paste(3, false), [32, [1 / 4, 1 / 4], ['16']]);
  editor.undo();
  // Notes has no Rate, so the copies go on with January's: 4 of 8 is half a bar. $H$1 is an empty
  // cell there, which leaves the second one without a bar.
  assert.deepEqual(paste(2, false), [16, [1 / 2, undefined], ['8']]);
  editor.undo();
  // Cut cells keep to January even where February has the same name: 8*2 is 16, and both bars are
  // 4 of 8.
  assert.deepEqual(paste(3, true), [16, [1 / 2, 1 / 2], ['8']]);
});
