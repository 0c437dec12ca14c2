/*
 * Checks that row heights follow what the cells hold, through the same session actions that edits
 * take. One test reads the stored heights of rows that moved or were typed in. The others read
 * laid-out sizes after the Normal font or a whole row's font changed, also after saving and
 * undoing.
 */
import assert from 'node:assert/strict';
import { test } from 'node:test';
import { selectedRange } from '#pages/sheet/selection/selection.ts';
import { copySelection, insertCopied } from '#pages/sheet/worker/actions/clipboard/clipboard.ts';
import { enter } from '#pages/sheet/worker/actions/typing/typing.ts';
import { sheetFile } from '#test-support/office-file.ts';
import { openSession } from '#test-support/sheet-session.ts';
import { lastColumn } from '#xlsx/model/address.ts';
import { saveWorkbook } from '#xlsx/save/save-workbook.ts';
import { runAction } from './requests/run-action.ts';

const row = (at: number, cells: string, height = '') => `<row r="${at}" ${height}>${cells}</row>`;

test('rows that others make room for keep the heights of their file, until they are typed in', async () => {
  // The heights 33 and 44 lack customHeight, so nobody chose them and a refit may replace them.
  const rows = [
    row(1, '<c r="A1"><v>1</v></c>'),
    row(2, '<c r="A2"><v>2</v></c>', 'ht="33"'),
    row(3, '<c r="A3"><f>A2*2</f><v>4</v></c>', 'ht="44"'),
  ];
  const session = openSession(sheetFile({ One: `<sheetData>${rows.join('')}</sheetData>` }));
  // Undefined means that nothing is stored and the row has the sheet's default height.
  const heights = () => [1, 2, 3, 4].map(at => session.sheet.rowHeights.get(at));
  session.select(selectedRange({ top: 1, left: 1, bottom: 1, right: lastColumn }, { row: 1, column: 1 }));
  copySelection(session);
  session.selectCell(2, 1);
  await insertCopied(session, 'down');
  assert.equal(session.sheet.cells.at(4, 1)?.formula, 'A3*2');
  // The old rows 2 and 3 now stand at 3 and 4 and bring 33 and 44 along. The formula was rewritten
  // from A2*2 to A3*2, which doesn't count as an edit.
  assert.deepEqual(heights(), [undefined, undefined, 33, 44]);
  session.selectCell(3, 1);
  await enter(session, '5', 'stay');
  // Only row 3 was typed in. The result in A4 goes from 4 to 10, but its formula is the same, so
  // 44 stays.
  assert.deepEqual(heights(), [undefined, undefined, undefined, 44]);
  session.selectCell(4, 1);
  await enter(session, '=A3*3', 'stay');
  // Another formula is an edit, so now row 4 is fitted too.
  assert.deepEqual(heights(), [undefined, undefined, undefined, undefined]);
});

test('all rows and columns have room for a larger Normal font at once, also in the saved file', () => {
  const numbers =
    row(1, '<c r="A1"><v>1</v></c>', 'ht="15"') +
    row(9, '<c r="A9"><v>1</v></c>', 'ht="60" customHeight="1"');
  const session = openSession(
    sheetFile({
      One: `<sheetData>${numbers}</sheetData>`,
      Two: `<sheetData>${row(1, '<c r="A1" t="str"><v>x</v></c>')}</sheetData>`,
    }),
  );
  const sizes = () =>
    session.book.sheets.map(sheet => {
      // Row 1 has a cell, row 2 is empty and row 9 has a chosen height in the first sheet only.
      const { rows, columns } = session.geometry(sheet);
      return [rows.size(1), rows.size(2), rows.size(9), columns.size(1)];
    });
  const before = sizes();
  session.selectCell(3, 3);
  runAction(session, 'edit', [{ op: 'format_cells', font: { size: 28 } }]);
  // Normal takes over the font of the selected cell, C3, which was just made larger.
  runAction(session, 'edit', [{ op: 'update_cell_style', style: 'Normal' }]);
  const [[high, empty, chosen, wide], other] = sizes() as [number[], number[]];
  assert.ok(high! > 40 && wide! > 120, `${high} high, ${wide} wide`);
  // The chosen 60 points stay 80 pixels (60 × 96 / 72). In the second sheet nobody chose a height
  // for row 9, so it grows like the others.
  assert.deepEqual([empty, chosen, other], [high, 80, [high, high, high, wide]]);
  // The other sheets may have chosen heights.
  session.editor.transact('Chosen', () => {
    for (const sheet of session.book.sheets)
      session.editor.changeSheet(sheet, { defaultHeightIsChosen: true, defaultRowHeight: 90 });
  });
  runAction(session, 'edit', [{ op: 'add_sheet' }]);
  // The new sheet follows the Normal font, not the 90 that was chosen for the others.
  assert.equal(sizes()[2]?.[1], high);
  // Takes back the added sheet and the chosen heights, so that the larger Normal font is what gets
  // saved.
  session.undo();
  session.undo();
  const saved = openSession(saveWorkbook(session.book, session.opened));
  assert.deepEqual(
    saved.book.sheets.map(sheet => saved.geometry(sheet).rows.size(1)),
    [high, high],
  );
  session.undo();
  assert.deepEqual(sizes(), before);
});

test('a row that is formatted as a whole is as high as its font, also without any cells', () => {
  const session = openSession(
    sheetFile({ One: `<sheetData>${row(1, '<c r="A1"><v>1</v></c>')}</sheetData>` }),
  );
  const height = (at: number) => session.geometry(session.sheet).rows.size(at);
  const resize = (at: number, size: number) => {
    const whole = { top: at, left: 1, bottom: at, right: lastColumn };
    session.select(selectedRange(whole, { row: at, column: 1 }));
    runAction(session, 'edit', [{ op: 'format_cells', font: { size } }]);
    return height(at);
  };
  const usual = height(5);
  // Row 1 has a cell and row 3 has none; both must grow, shrink below the usual height and come
  // back to it.
  for (const at of [1, 3]) {
    assert.ok(resize(at, 28) > 2 * usual);
    assert.ok(resize(at, 6) < usual);
    assert.equal(resize(at, 11), usual);
  }
});
