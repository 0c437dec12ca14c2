/*
 * Builds small workbooks as sheet XML with a What-If data table in them, recalculates them, and
 * compares what the table shows with results worked out by hand. A helper writes the cells and
 * hands back an editor with shortcuts to type into a cell and to read an area. The tests then edit
 * the inputs, the values to try or the calculation mode, and read the area again. Steps within a
 * test build on each other, so their order matters.
 */
import assert from 'node:assert/strict';
import { test } from 'node:test';
import { sheetFile } from '#test-support/office-file.ts';
import { setInput } from '#xlsx/edit/cells/enter.ts';
import { WorkbookEditor } from '#xlsx/edit/workbook-editor.ts';
import { parseRange, position } from '#xlsx/model/address.ts';
import { parseXlsx } from '#xlsx/read/workbook.ts';

type Cells = Record<string, string | number>;

/** A sheet with these cells and a data table whose stored results are all 0. */
function withTable(inputs: string, ref: string, cells: Cells) {
  const { top, left, bottom, right } = parseRange(ref);
  const stored = new Map<number, string[]>();
  // Cells of a row keep the order in which they are put: the given ones first, then the table's.
  // Only the rows are sorted afterwards.
  const put = (row: number, xml: string) => stored.set(row, [...(stored.get(row) ?? []), xml]);
  for (const [address, content] of Object.entries(cells)) {
    const { row } = position(address);
    // Text becomes a formula without a stored result. It goes into the XML as it is, so an
    // ampersand has to come escaped.
    const xml = typeof content === 'number' ? `<v>${content}</v>` : `<f>${content}</f>`;
    put(row, `<c r="${address}">${xml}</c>`);
  }
  for (let row = top; row <= bottom; row++) {
    for (let column = left; column <= right; column++) {
      const settings = row === top && column === left ? `<f t="dataTable" ref="${ref}" ${inputs}/>` : '';
      // One letter names the column, 6 giving F, so a table must end at column Z or before.
      put(row, `<c r="${String.fromCharCode(64 + column)}${row}">${settings}<v>0</v></c>`);
    }
  }
  const rows = [...stored].sort(([one], [other]) => one - other);
  const data = rows.map(([row, xml]) => `<row r="${row}">${xml.join('')}</row>`).join('');
  const editor = new WorkbookEditor(parseXlsx(sheetFile({ One: `<sheetData>${data}</sheetData>` })));
  editor.calculateOpened();
  return {
    editor,
    enter(address: string, text: string) {
      const { row, column } = position(address);
      setInput(editor, editor.book.sheets[0], row, column, text);
    },
    /** What the area shows, row by row. */
    shown(range: string) {
      const area = parseRange(range);
      const { cells: grid } = editor.book.sheets[0];
      const values: unknown[] = [];
      for (let row = area.top; row <= area.bottom; row++) {
        for (let column = area.left; column <= area.right; column++) values.push(grid.at(row, column)?.value);
      }
      return values;
    },
  };
}

// B1 is a price and B2 a number of pieces; E2:E3 hold prices to try, F1:G1 formulas or numbers of pieces.
const model = { B1: 10, B2: 3, B3: 'B1*B2', E2: 20, E3: 30 };

test('data tables follow their formulas, the values beside them and everything that those read', () => {
  const { editor, enter, shown } = withTable('dt2D="0" dtr="0" r1="B1"', 'F2:G3', {
    ...model,
    F1: 'B3',
    G1: '"a"&amp;B3',
    H1: 'SUM(F2:F3)',
    I1: 'INDIRECT("F2")',
  });
  // B1 takes 20, then 30, while B2 stays 3: 20*3 = 60 and 30*3 = 90.
  assert.deepEqual(shown('F2:G3'), [60, 'a60', 90, 'a90']);
  assert.deepEqual(shown('H1'), [150]);
  enter('B2', '5');
  assert.deepEqual(shown('F2:G3'), [100, 'a100', 150, 'a150']);
  assert.deepEqual(shown('I1'), [100]);
  enter('E3', '1');
  assert.deepEqual([...shown('F3:G3'), ...shown('H1')], [5, 'a5', 105]);
  enter('B1', '7');
  // B3 follows the new price, 7*5 = 35. The table stays, because its trials replace B1 by 20 and
  // 1.
  assert.deepEqual([...shown('F2:F3'), ...shown('B3')], [100, 5, 35]);
  editor.undo();
  editor.undo();
  // Two steps back restore B1 and E3 but leave B2 at 5, hence 20*5 and 30*5.
  assert.deepEqual(shown('F2:F3'), [100, 150]);
});

test('tables of two inputs, of a row input and of one that is random', () => {
  const both = withTable('dt2D="1" dtr="1" r1="B2" r2="B1"', 'F2:G3', { ...model, E1: 'B3', F1: 1, G1: 2 });
  // B2 takes 1 and 2 from the top row, B1 takes 20 and 30 from the left column; the formula stands
  // in the corner, E1.
  assert.deepEqual(both.shown('F2:G3'), [20, 40, 30, 60]);
  const row = withTable('dt2D="0" dtr="1" r1="B2"', 'F2:G2', { B1: 10, B2: 3, E2: 'B1*B2', F1: 1, G1: 2 });
  assert.deepEqual(row.shown('F2:G2'), [10, 20]);
  // With one input, the corner may itself be the input cell: E1 holds 3, so F1 shows 7, and trying
  // 4 and 5 gives 6 and 5.
  const corner = { E1: 3, F1: '10-E1', E2: 4, E3: 5 };
  const inCorner = withTable('dt2D="0" dtr="0" r1="E1"', 'F2:F3', corner);
  assert.deepEqual(inCorner.shown('F1:F3'), [7, 6, 5]);
  inCorner.enter('E3', '1');
  assert.deepEqual(inCorner.shown('F1:F3'), [7, 6, 9]);
  const random = withTable('dt2D="0" dtr="0" r1="D9"', 'F2:F3', { ...model, F1: 'RAND()' });
  // No formula reads D9, yet RAND has to be drawn anew for each trial: F1 and both results differ.
  assert.equal(new Set(random.shown('F1:F3')).size, 3);
});

test('a workbook that calculates all but its tables leaves them until it is asked to', () => {
  const { editor, enter, shown } = withTable('dtr="0" r1="B1"', 'F2:F3', { ...model, F1: 'B3' });
  editor.transact('', () => {
    const calculation = { ...editor.book.calculation, mode: 'automaticExceptTables' } as const;
    editor.changeBook({ calculation });
  });
  enter('B2', '4');
  // Still the results for three pieces, though B2 is now 4.
  assert.deepEqual(shown('F2:F3'), [60, 90]);
  editor.calculate();
  assert.deepEqual(shown('F2:F3'), [80, 120]);
  enter('B2', '5');
  editor.calculateSheet(editor.book.sheets[0]);
  assert.deepEqual(shown('F2:F3'), [100, 150]);
});
