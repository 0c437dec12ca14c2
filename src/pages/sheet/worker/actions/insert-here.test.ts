/*
 * Runs the Insert, Delete and clear actions on different selections and compares what the sheet
 * then holds, first on plain cells and then on a table. Every action is undone after its check, so
 * each expected result starts from the same cells, while the table and the later filter stay in
 * place.
 */
import assert from 'node:assert/strict';
import { test } from 'node:test';
import { selectedRange } from '#pages/sheet/selection/selection.ts';
import { runAction } from '#pages/sheet/worker/session/requests/run-action.ts';
import { sheetFile } from '#test-support/office-file.ts';
import { openSession } from '#test-support/sheet-session.ts';
import { lastColumn, lastRow, parseRange, rangeText } from '#xlsx/model/address.ts';

const column = { top: 1, bottom: lastRow, left: 2, right: 2 };
const row = { top: 2, bottom: 2, left: 1, right: lastColumn };

test('the keys for Insert and Delete go by what is selected when their turn comes', async () => {
  const session = openSession(sheetFile({ A: '<sheetData/>' }));
  await runAction(session, 'paste', ['1\t2\t3\n4\t5\t6\n7\t8\t9']);
  const lines = [1, 2, 3];
  // Nine cells as three words, with "-" for an empty cell: once column B is deleted, the first row
  // 1, 2, 3 reads "13-".
  const shown = () =>
    lines.map(row => lines.map(column => session.sheet.cells.valueAt(row, column) ?? '-').join('')).join(' ');
  const cases = [
    ['deleteHere', column, '13- 46- 79-'],
    ['insertHere', column, '1-2 4-5 7-8'],
    ['deleteHere', row, '123 789 ---'],
    ['insertHere', row, '123 --- 456'],
    ['clearHere', parseRange('A1:B2'), '--3 --6 789'],
  ] as const;
  for (const [action, range, expected] of cases) {
    session.select(selectedRange(range), true);
    await runAction(session, action, []);
    assert.equal(shown(), expected, action);
    session.undo();
  }
  // Neither whole lines nor cells of a table, so nothing is deleted and the answer says what to
  // ask about.
  session.select(selectedRange(parseRange('B2:C2')), true);
  assert.equal(await runAction(session, 'deleteHere', []), 'cells');
  session.select(selectedRange(parseRange('A1:C3')), true);
  await runAction(session, 'edit', [{ op: 'create_table', hasHeaders: false }]);
  const reaches = async (action: 'deleteHere' | 'insertHere', selected: string, expected: string) => {
    session.select(selectedRange(parseRange(selected)), true);
    await runAction(session, action, []);
    assert.equal(rangeText(session.sheet.tables[0]!.range), expected, `${action} ${selected}`);
    session.undo();
  };
  // The table has four rows by now, A1:C4, with its body in rows 2 to 4. One body row goes, though
  // only two of its cells are selected.
  await reaches('deleteHere', 'B3:C3', 'A1:C3');
  await reaches('deleteHere', 'B2:B4', 'A1:B4');
  await reaches('insertHere', 'A1:B4', 'A1:E4');
  // The full width of the body counts as rows, not columns: three selected rows put three more in,
  // so A1:C4 becomes A1:C7.
  await reaches('insertHere', 'A2:C4', 'A1:C7');
  await runAction(session, 'edit', [{ op: 'filter_rows', column: 'A', texts: ['1', '7'] }]);
  // The filter hides row 3, which holds the 4. Without the header, the selection means the rows
  // that are seen: 2 and 4 go, and the header and the hidden row remain.
  await reaches('deleteHere', 'B2:B4', 'A1:C2');
  await reaches('deleteHere', 'B1:B4', 'A1:B4');
});
