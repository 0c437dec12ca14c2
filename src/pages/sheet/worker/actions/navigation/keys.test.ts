/*
 * Runs navigation and typing actions against a real session and checks where the selection, the
 * active cell and the view end up. Each test opens its own session on an empty sheet, so nothing
 * carries over between tests, but within a test the steps build on each other and their order
 * matters. Most steps go by action name through `runAction`, as requests do; a few set up the
 * session or call a function directly.
 */
import assert from 'node:assert/strict';
import { test } from 'node:test';
import { changeObjects, insertNew, objectsOf, selectedObjects } from '#pages/sheet/objects/object-actions.ts';
import { selectedRange } from '#pages/sheet/selection/selection.ts';
import type { ActionName } from '#pages/sheet/worker/actions/actions.ts';
import { runAction } from '#pages/sheet/worker/session/requests/run-action.ts';
import { sheetFile } from '#test-support/office-file.ts';
import { openSession } from '#test-support/sheet-session.ts';
import { cellAddress, lastColumn, lastRow, parseRange, position, rangeText } from '#xlsx/model/address.ts';
import { moveByKey } from './keys.ts';

function opened() {
  const session = openSession(sheetFile({ A: '<sheetData/>' }));
  const run = (name: ActionName, ...args: readonly unknown[]) => runAction(session, name, args);
  const at = () => cellAddress(session.selection.active.row, session.selection.active.column);
  return {
    session,
    run,
    select: (text: string) => session.select(selectedRange(parseRange(text)), true),
    click: (address: string) => session.selectCell(position(address).row, position(address).column),
    /** Where a person is after each entry. */
    typed: (after: string, count: number) =>
      Array.from({ length: count }, (_, number) => {
        // Enters 0, 1, 2 and so on, and moves on in the given direction after each, so the first
        // entry of every call is 0.
        run('enter', String(number), after);
        return at();
      }).join(' '),
  };
}

test('typing goes on behind a merged cell, however it was reached', () => {
  const { session, run, select, click, typed } = opened();
  select('A1:D1');
  run('edit', { op: 'merge_cells', how: 'plain' });
  // Going to B1, which the merge covers, must lead to the same place as going to A1.
  for (const reach of [() => click('A1'), () => run('goTo', 'A1'), () => run('goTo', 'B1')]) {
    // Leaves the merged cell first, so that each way of reaching it really has to move the
    // selection.
    click('F5');
    reach();
    assert.equal(typed('down', 2), 'A2 A3');
    reach();
    assert.equal(typed('right', 2), 'E1 F1');
  }
  // Every round began with 0 in the merged cell, so any other value here would mean that an entry
  // went astray.
  assert.equal(session.sheet.cells.valueAt(1, 1), 0);
});

test('on a protected sheet Tab leads from one open cell to the next, filled or not', async () => {
  const { run, select, click, typed } = opened();
  const open = (range: string) => {
    select(range);
    run('edit', { op: 'format_cells', protection: { locked: false } });
  };
  // Unlocks columns E to G from top to bottom; all other cells keep their lock.
  open(`E1:G${lastRow}`);
  select('E3:F3');
  run('edit', { op: 'merge_cells', how: 'plain' });
  await run('protectSheet', { allow: ['selectLockedCells', 'selectUnlockedCells'] });
  click('E2');
  // The merged E3:F3 is one stop, so G3 follows E3 directly. After column G, Tab goes on in column
  // E of the next row.
  assert.equal(typed('right', 6), 'F2 G2 E3 G3 E4 F4', 'unlocked columns');
  assert.equal(typed('left', 5), 'E4 G3 E3 G2 F2', 'backwards');
  click('E2');
  typed('right', 2);
  // The two Tabs began in E2 and led to G2. The first Enter returns to column E, and the second
  // goes straight down from there.
  assert.equal(typed('down', 2), 'E3 E4', 'Enter begins the next line of a form');
  await run('unprotectSheet', '');
  select(`A1:${cellAddress(lastRow, lastColumn)}`);
  run('edit', { op: 'format_cells', protection: { locked: true } });
  // Opened out of reading order on purpose: Tab must go by row, C4 before D9, and from the last
  // cell around to B2.
  for (const cell of ['B2', 'D9', 'C4']) open(cell);
  await run('protectSheet', { allow: ['selectLockedCells', 'selectUnlockedCells'] });
  click('B2');
  assert.equal(typed('right', 4), 'C4 D9 B2 C4', 'a form');
  assert.equal(typed('left', 2), 'B2 D9');
});

test('whole columns in the name box leave the top of a sheet with frozen rows in view', () => {
  const { session, run, click } = opened();
  // A fixed window makes it certain which rows are in view, on which the scroll positions below
  // depend.
  session.size = { width: 700, height: 420, scale: 1 };
  click('A2');
  run('freeze', 'panes');
  // Column D begins in the frozen row 1, so the first row behind it counts as the start. That one
  // is in view, and nothing scrolls.
  run('goTo', 'D:D');
  assert.equal(session.window().scroll.y, 0);
  // The range is far larger than the window, but its first cell is in view, which is enough to
  // stay.
  run('goTo', 'D3:ZZ2000');
  assert.deepEqual(session.window().scroll, { x: 0, y: 0 });
  // Row 900 is out of view, so it must become the first row shown behind the frozen one.
  run('goTo', 'D900:D2000');
  assert.equal(session.window().rows.cornerAt(session.window().scroll.y), 900);
});

test('whole columns stay whole while Shift and arrows take in their neighbors, and the view stays', () => {
  const { session, run, select, click } = opened();
  session.size = { width: 700, height: 420, scale: 1 };
  // The merged title crosses columns A to F. Growing whole columns must not widen them to all that
  // it covers.
  select('A1:F1');
  run('edit', { op: 'merge_cells', how: 'plain' });
  const press = (key: string) => run('moveByKey', { key, shift: true, control: false, alt: false });
  const selected = () => session.selection.ranges.map(rangeText).join();
  click('C5');
  run('selectLines', 'column');
  press('ArrowRight');
  assert.equal(selected(), `C1:D${lastRow}`);
  click('C5');
  run('selectLines', 'row');
  press('ArrowDown');
  assert.equal(selected(), `A5:${cellAddress(6, lastColumn)}`);
  run('goTo', 'D:D');
  press('ArrowRight');
  press('ArrowRight');
  assert.equal(selected(), `D1:F${lastRow}`);
  assert.equal(session.window().scroll.y, 0);
  // D1 lies under the merged title, so the active cell of column D must be D2 for the text to be
  // seen.
  run('enter', 'seen', 'stay');
  assert.equal(session.sheet.cells.valueAt(2, 4), 'seen', 'not behind the merged title');
});

test('keys name cells for a formula: each from the active cell, with Shift to the edge of the data', () => {
  const { session, run, click } = opened();
  run('edit', {
    op: 'set_cells',
    at: 'A1',
    values: [
      [1, 2],
      [3, 4],
      [5, 6],
      [7, 8],
    ],
  });
  click('C5');
  run('beginTyping');
  // The last argument is false for the first key and true for later ones: each call starts anew
  // from the active cell C5, and its later keys go on from the previous pick.
  const keys = (...presses: string[]) =>
    presses.map((press, index) => {
      // The last part is the key and what remains are modifiers: Control+Shift+ArrowUp leaves
      // Control and Shift.
      const parts = press.split('+');
      const key = parts.pop()!;
      const [shift, control] = [parts.includes('Shift'), parts.includes('Control')];
      return run('pickByKey', { key, shift, control, alt: false }, index > 0);
    });
  assert.deepEqual(keys('ArrowLeft'), ['B5']);
  assert.deepEqual(keys('ArrowLeft', 'ArrowLeft'), ['B5', 'A5']);
  assert.deepEqual(keys('ArrowLeft', 'ArrowUp', 'Shift+ArrowUp', 'Shift+ArrowUp', 'Shift+ArrowDown'), [
    'B5',
    'B4',
    'B3:B4',
    'B2:B4',
    'B3:B4',
  ]);
  // From A4 the edge of the data upwards is A1, and from there to the right it is column B, which
  // gives A1:B4.
  assert.deepEqual(keys('Home', 'ArrowUp', 'Control+Shift+ArrowUp', 'Control+Shift+ArrowRight'), [
    'A5',
    'A4',
    'A1:A4',
    'A1:B4',
  ]);
  // Picking cells for a formula leaves the active cell where the typing began.
  assert.equal(session.selection.active.row, 5);
});

test('several areas are gone to, parted as in formulas of any region', () => {
  const { session, run } = opened();
  // The last form also has a quoted sheet name and a blank behind the separator.
  for (const typed of ['A1:B2,D4', 'A1:B2;D4', "'A'!A1:B2; D4"]) {
    run('goTo', 'F9');
    run('goTo', typed);
    assert.deepEqual(session.selection.ranges.map(rangeText), ['A1:B2', 'D4'], typed);
  }
});

test('columns of a table are gone to by their names', () => {
  const { session, run } = opened();
  run('edit', {
    op: 'set_cells',
    at: 'B2',
    values: [
      ['Time', 'Signal (mV)'],
      [1, 2],
      [3, 4],
    ],
  });
  run('edit', { op: 'create_table', at: 'B2:C4', name: 'Data' });
  // The column's name holds blanks and parentheses. Its header in C2 isn't part of the result.
  run('goTo', 'Data[Signal (mV)]');
  assert.deepEqual(session.selection.ranges, [parseRange('C3:C4')]);
  // An unknown column is no place, and the text can't become a new name for the selection either.
  assert.throws(() => run('goTo', 'Data[Gone]'));
});

test('with an object selected, Select All takes all objects, and hidden ones stay alone', () => {
  const { session, run } = opened();
  const box = { x: 10, y: 10, width: 50, height: 20 };
  for (const text of ['One', 'Two', 'Gone']) insertNew(session, text, { kind: 'textBox', label: text }, box);
  const [one, two, gone] = objectsOf(session).map(({ id }) => id);
  changeObjects(session, 'Hide', [gone!], { hidden: true });
  run('selectObjects', [one]);
  run('selectAll');
  assert.deepEqual(
    selectedObjects(session).map(({ id }) => id),
    [one, two],
  );
  // With no object selected the same action turns to cells, and as these are empty it takes the
  // whole sheet at once.
  run('selectObjects', []);
  run('selectAll');
  assert.equal(rangeText(session.selection.ranges[0]), `A1:XFD${lastRow}`);
});

test('in a table, keys select its data first, then its headers as well, and then whole columns or the sheet', () => {
  const { session, run, select } = opened();
  run('edit', {
    op: 'set_cells',
    at: 'B2',
    values: [
      ['a', 'b'],
      [1, 2],
      [3, 4],
    ],
  });
  run('edit', { op: 'create_table', at: 'B2:C4' });
  const pressed = (from: string, name: ActionName, ...args: readonly unknown[]) => {
    // Selected only once: each of the three presses goes on from what the one before selected.
    select(from);
    return [1, 2, 3].map(() => {
      run(name, ...args);
      return rangeText(session.selection.ranges[0]);
    });
  };
  assert.deepEqual(pressed('C3', 'selectLines', 'column'), ['C3:C4', 'C2:C4', `C1:C${lastRow}`]);
  assert.deepEqual(pressed('C3', 'selectAll'), ['B3:C4', 'B2:C4', `A1:XFD${lastRow}`]);
  // The data alone, B3:B4, would leave out the selected header, so the first press already takes
  // both.
  assert.equal(pressed('B2', 'selectLines', 'column')[0], 'B2:B4');
});

test('what is searched stays selected while its matches are gone through', () => {
  const { session, run, select } = opened();
  select('A1:B9');
  // The searched area is handed back as the ranges to keep, so only the active cell moves to the
  // match.
  run('showFound', { sheet: session.sheet.id, row: 4, column: 2 }, run('searchedArea'));
  const { ranges, active } = session.selection;
  assert.deepEqual([ranges.map(rangeText), active], [['A1:B9'], { row: 4, column: 2 }]);
});

test('a selected row grows down to the last filled one of its list, and stays whole', () => {
  const { session, run, select } = opened();
  run('edit', { op: 'set_cells', at: 'A1', values: [[1], [2], [3], [4]] });
  select('A2:XFD2');
  const press = { key: 'ArrowDown', shift: true, control: true, alt: false };
  // The far end of row 2 is empty, so the edge is looked for in the active cell's column A, where
  // the list ends in row 4. Pressed again, nothing filled lies below, and the rows reach the
  // sheet's end.
  moveByKey(session, press);
  assert.equal(rangeText(session.selection.ranges[0]!), 'A2:XFD4');
  moveByKey(session, press);
  assert.equal(rangeText(session.selection.ranges[0]!), `A2:XFD${lastRow}`);
});
