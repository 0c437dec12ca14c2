/*
 * Seeks goals for several formulas in B1 by changing A1, and compares the inputs found with known
 * solutions. After each search it checks that A1 holds its starting value again. The last case has
 * no solution and must be reported as not found.
 */
import assert from 'node:assert/strict';
import { test } from 'node:test';
import { sheetFile } from '#test-support/office-file.ts';
import { runRecord } from '#xlsx/edit/records/run-record.ts';
import { WorkbookEditor } from '#xlsx/edit/workbook-editor.ts';
import { position } from '#xlsx/model/address.ts';
import { parseXlsx } from '#xlsx/read/workbook.ts';
import { seekGoal } from './goal-seek.ts';

test('goals are found along lines and curves, and nothing stays changed', () => {
  const editor = new WorkbookEditor(parseXlsx(sheetFile({ One: '<sheetData/>' })), { locale: 'en-US' });
  const seek = (formula: string, wanted: number, start: number) => {
    runRecord(editor, { op: 'set_cells', at: 'A1', values: [[start, formula]] });
    const before = editor.book;
    const found = seekGoal(editor, before.sheets[0]!, position('B1'), wanted, position('A1'));
    assert.equal(editor.book.sheets[0]!.cells.valueAt(1, 1), start);
    assert.equal(editor.hasUnsavedChanges, true);
    return found;
  };
  // The tolerance grows with the expected value but not below 1e-5: 0.002 for 200, and 0.00001 for
  // Math.exp(-5).
  const isNear = (one: number, other: number) => Math.abs(one - other) <= 1e-5 * Math.max(1, Math.abs(other));
  for (const [formula, wanted, start, input] of [
    ['=A1*3+2', 17, 0, 5],
    ['=A1^2', 2, 1, Math.SQRT2],
    ['=-PMT(A1/12,180,100000)', 900, 0.05, 0.070_206],
    ['=EXP(A1)', 1000, 1, Math.log(1000)],
    ['=LN(A1)', -5, 1, Math.exp(-5)],
    ['=1000/A1', 5, 0, 200],
  ] as const) {
    // For 1000/A1 the start of 0 gives no number, so the search sets out from 2 and 1 instead.
    const found = seek(formula, wanted, start);
    assert.ok(found.isFound && isNear(found.input, input), `${formula}: ${found.input}`);
  }
  // A square can't go below 0, so the result stays at least 5 away from -5.
  assert.equal(seek('=A1^2', -5, 1).isFound, false);
});
