/*
 * Inserts one sparkline over eleven cells and one over a whole column, both still empty, then
 * fills in three numbers. Each time it draws through the sheet's rules and measures how far the
 * line reaches, which tells whether room is kept for cells without numbers.
 */
import assert from 'node:assert/strict';
import { test } from 'node:test';
import { sheetFile } from '#test-support/office-file.ts';
import { runRecord } from '#xlsx/edit/records/run-record.ts';
import { WorkbookEditor } from '#xlsx/edit/workbook-editor.ts';
import type { GridLook } from '#xlsx/grid/cells/grid-look.ts';
import { RuleKeeper } from '#xlsx/grid/cells/sheet-rules.ts';
import { parseXlsx } from '#xlsx/read/workbook.ts';

test('a sparkline for months to come appears with the first numbers, and leaves room for the others', () => {
  const editor = new WorkbookEditor(parseXlsx(sheetFile({ One: '<sheetData/>' })));
  // One keeper serves both rounds, so its rules also have to follow the edited book.
  const keeper = new RuleKeeper();
  /** How far the line reaches through the cell, in percent. */
  const reach = (row: number) => {
    const { behind } = keeper.of(editor.book, editor.book.sheets[0]);
    const look = { scale: 1 } as GridLook;
    // The margin of 3 pixels on either side leaves 100, so the x of a path command reads as a
    // percentage.
    const box = { x: 0, y: 0, width: 106, height: 20 };
    const [line] = behind.flatMap(draw => draw(look, row, 3, box));
    return line?.kind === 'path' ? Math.max(...line.commands.map(([, x = 0]) => Number(x))) : undefined;
  };
  runRecord(editor, { op: 'insert_sparklines', at: 'C1', kind: 'line', source: 'A1:A11' });
  runRecord(editor, { op: 'insert_sparklines', at: 'C2', kind: 'line', source: 'A1:A1048576' });
  assert.deepEqual([reach(1), reach(2)], [undefined, undefined]);
  runRecord(editor, { op: 'set_cells', at: 'A1', values: [[1], [2], [3]] });
  // The third of eleven places is 2 / 10 of the way. The whole column is cut to its three used
  // rows, so there the third number is the last and stands at the right end.
  assert.deepEqual([reach(1), reach(2)], [20, 100]);
});
