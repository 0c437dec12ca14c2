/*
 * Drives the sheet actions through `runAction`, as the page does, and checks the workbook, the
 * undo history and the references that typing gets. Each test opens a session of its own, so
 * nothing carries over between tests. Sheets are first grouped or spanned, and the actions after
 * that reach every sheet in the group until something ends it. The actions name sheets by id,
 * which counts from 1 in file order here, while `book.sheets` is an array from 0 in the present
 * order.
 */
import assert from 'node:assert/strict';
import { test } from 'node:test';
import { selectedRange } from '#pages/sheet/selection/selection.ts';
import type { ActionName } from '#pages/sheet/worker/actions/actions.ts';
import { sheetFile } from '#test-support/office-file.ts';
import { openSession } from '#test-support/sheet-session.ts';
import { parseRange } from '#xlsx/model/address.ts';
import { readPageSetup } from '#xlsx/print/page-setup.ts';
import { runAction } from './run-action.ts';

test('Shift and a click on a tab have the formula that is being typed name all sheets up to it', () => {
  const session = openSession(
    sheetFile({ Total: '<sheetData/>', Jan: '<sheetData/>', 'Feb 1': '<sheetData/>' }),
  );
  const run = (name: ActionName, ...args: readonly unknown[]) => runAction(session, name, args);
  const [total, jan, feb] = session.book.sheets.map(({ id }) => id);
  const press = { key: 'ArrowDown', shift: false, control: false, alt: false };
  run('beginTyping');
  run('showSheet', feb);
  // Nothing has been picked yet, so there is no reference to give back. The span is kept all the
  // same, and the next pick uses it.
  assert.equal(run('spanSheets', jan, false), undefined);
  // Feb was in front and Jan was added, yet the reference runs in tab order. The quotes are there
  // because of the space in "Feb 1".
  assert.equal(run('pickByKey', press, false), "'Jan:Feb 1'!A2");
  // Going to a sheet without Shift drops the span, so the next pick names Jan alone.
  run('showSheet', jan);
  assert.equal(run('pickByKey', press, false), 'Jan!A2');
  assert.equal(run('spanSheets', feb, true), "'Jan:Feb 1'!A2");
  run('enter', "=SUM('Jan:Feb 1'!A2)", 'stay');
  // Entering returns to the sheet where typing began and leaves no span behind. The 7 below
  // therefore goes into Jan only, and into A1, which the sum of A2 doesn't read: Total stays 0.
  assert.deepEqual([session.sheet.id, session.spanned], [total, []]);
  run('showSheet', jan);
  run('enter', '7', 'down');
  assert.deepEqual(
    session.book.sheets.map(({ cells }) => cells.valueAt(1, 1)),
    [0, 7, null],
  );
});

test('with Shift, the keys for the next sheet take it in, and the last one out again', () => {
  const session = openSession(
    sheetFile(Object.fromEntries('ABCD'.split('').map(name => [name, '<sheetData/>']))),
  );
  const run = (name: ActionName, ...args: readonly unknown[]) => runAction(session, name, args);
  // Only the answer to the last step comes back; the earlier ones are made for their effect.
  const reach = (...steps: readonly number[]) => steps.map(by => run('reachSheetBeside', by, true)).at(-1);
  run('showSheet', 2);
  // From sheet 2 the steps reach 3, then 4, then stay at 4 as there is none after it. The step
  // back takes 4 out, which leaves 2 and 3.
  reach(1, 1, 1, -1);
  assert.deepEqual(session.groupOf(2), [2, 3]);
  reach(-1, -1);
  // The sheet asked about comes first, then the others, so this isn't in tab order.
  assert.deepEqual(session.groupOf(2), [2, 1]);
  const width = () => session.book.sheets.map(({ columnWidths }) => columnWidths.get(1) !== undefined);
  session.selectCell(1, 1);
  run('enter', 'a text that is wider than its column', 'up');
  run('fit', 'column');
  assert.deepEqual(width(), [true, true, false, false]);
  run('groupSheet', 1, false);
  run('beginTyping');
  run('pickByKey', { key: 'ArrowDown', shift: false, control: false, alt: false }, false);
  // While a formula is typed, the same keys widen the reference instead: two steps from B reach D.
  assert.equal(reach(1, 1), 'B:D!A2');
});

test('what is done on a sheet happens on all that are grouped with it, as one step', () => {
  const [plain, guarded] = ['<sheetData/>', '<sheetData/><sheetProtection sheet="1"/>'];
  const session = openSession(sheetFile({ A: plain, B: plain, C: plain, D: guarded }));
  const run = (name: ActionName, ...args: readonly unknown[]) => runAction(session, name, args);
  const shown = () => session.book.sheets.map(({ cells }) => cells.valueAt(2, 2));
  run('groupSheet', 3, true);
  session.selectCell(2, 2);
  run('enter', '7', 'stay');
  assert.deepEqual(shown(), [7, 7, 7, null]);
  // The new row moves B2 down to B3 on all three sheets, so row 2 is empty everywhere. A single
  // undo brings all of them back.
  run('edit', { op: 'insert_lines', axis: 'row' });
  assert.deepEqual(shown(), [null, null, null, null]);
  session.undo();
  run('edit', { op: 'format_cells', font: { bold: true } });
  assert.ok(session.book.sheets[2].cells.at(2, 2)?.style.font.bold);
  run('groupSheet', 4, false);
  // D is protected and refuses. Whatever the other sheets had already taken is rolled back, which
  // the two checks below prove.
  assert.throws(() => run('edit', { op: 'format_cells', font: { italic: true } }), /protected/);
  assert.deepEqual(shown(), [7, 7, 7, null]);
  assert.ok(session.book.sheets.every(({ cells }) => !cells.at(2, 2)?.style.font.italic));
  run('showSheet', 2);
  run('showSheet', 1);
  // All four sheets were grouped, and going to another one and back has ended that: 8 reaches A
  // alone.
  run('enter', '8', 'stay');
  assert.deepEqual(shown(), [8, 7, 7, null]);
  run('groupSheet', 3, true);
  // Somebody typed on before it was known what the cell held.
  run('enter', '9.5', 'stay', { guessed: '9' });
  // The guess was 9, but A held 8. What was typed after the guess, ".5", goes behind the real
  // content, and B and C get that same 8.5 although they held 7.
  assert.deepEqual(shown(), [8.5, 8.5, 8.5, null]);
});

test('selected sheets are moved and copied together, and the copies calculate with each other', () => {
  const plain = '<sheetData/>';
  const session = openSession(sheetFile({ A: plain, B: plain, K: plain, D: plain }));
  const run = (name: ActionName, ...args: readonly unknown[]) => runAction(session, name, args);
  const names = () => session.book.sheets.map(({ name }) => name).join();
  run('enter', '=K!A1+D!A1', 'stay');
  run('groupSheet', 3, false);
  run('placeSheet', 1, 3);
  assert.equal(names(), 'B,D,A,K');
  run('moveSheetBefore', 3, 2, true);
  assert.equal(names(), 'A (2),K (2),B,D,A,K');
  // K was copied along with A, so the copy of A reads the copy of K. D wasn't, so that reference
  // stays. The original, now fifth, keeps its formula.
  assert.equal(session.book.sheets[0].cells.at(1, 1)?.formula, "'K (2)'!A1+D!A1");
  assert.equal(session.book.sheets[4].cells.at(1, 1)?.formula, 'K!A1+D!A1');
  // Moving two sheets was one step and copying them another, so two undos restore the first order.
  session.undo();
  session.undo();
  assert.equal(names(), 'A,B,K,D');
});

test('a new sheet ends the work on several', () => {
  const session = openSession(sheetFile({ A: '<sheetData/>', B: '<sheetData/>', C: '<sheetData/>' }));
  const run = (name: ActionName, ...args: readonly unknown[]) => runAction(session, name, args);
  run('groupSheet', 2, false);
  run('addSheet');
  run('showSheet', 1);
  run('enter', '7', 'stay');
  // Had the group outlived the new sheet, B would hold 7 too.
  assert.deepEqual(
    session.book.sheets.map(({ cells }) => cells.valueAt(1, 1)),
    [7, null, null, null],
  );
});

test('all selected sheets get one page setup, one look and one color, and are hidden together', () => {
  const plain = '<sheetData/>';
  const session = openSession(sheetFile({ A: plain, B: plain, C: plain }));
  const run = (name: ActionName, ...args: readonly unknown[]) => runAction(session, name, args);
  run('groupSheet', 2, false);
  run('edit', { op: 'set_up_page', landscape: true });
  run('changeView', { showGridlines: false });
  run('colorSheet', 1, '#FF0000');
  const { book } = session;
  const told = book.sheets.map(sheet => [
    readPageSetup(book, sheet).landscape,
    sheet.view.showGridlines,
    sheet.tabColor,
  ]);
  const [one, two, three] = told;
  // `one` stands in the expected value as well, so B must equal A, while C keeps the defaults.
  assert.deepEqual([one, two, three], [[true, false, '#FF0000'], one, [false, true, undefined]]);
  run('hideSheet', 1);
  assert.deepEqual(
    session.book.sheets.map(({ state }) => state),
    ['hidden', 'hidden', 'visible'],
  );
  session.undo();
  assert.equal(session.book.sheets[1]!.state, 'visible');
});

test('filled, pasted and moved cells reach all sheets of the group, each with what is its own', async () => {
  const rows = (value: number) => `<sheetData><row r="1"><c r="A1"><v>${value}</v></c></row></sheetData>`;
  const session = openSession(sheetFile({ A: rows(1), B: rows(2), C: rows(3) }));
  const run = (name: ActionName, ...args: readonly unknown[]) => runAction(session, name, args);
  const select = (text: string) => session.select(selectedRange(parseRange(text)), true);
  const shown = (row: number, column: number) =>
    session.book.sheets.map(({ cells }) => cells.valueAt(row, column));
  run('groupSheet', 2, false);
  select('A1:C1');
  await run('edit', { op: 'fill_cells', to: 'right' });
  // Each sheet fills from its own A1, not from that of the sheet in front.
  assert.deepEqual(shown(1, 3), [1, 2, null], 'Ctrl+R');
  select('A1');
  await run('copySelection');
  select('A3');
  await run('pasteOwn');
  assert.deepEqual(shown(3, 1), [1, 2, null], 'copied');
  await run('cutSelection');
  select('A5');
  await run('pasteOwn');
  assert.deepEqual(
    [shown(3, 1), shown(5, 1)],
    [
      [null, null, null],
      [1, 2, null],
    ],
    'moved',
  );
  run('undo');
  assert.deepEqual(shown(3, 1), [1, 2, null], 'one step');
  select('A7');
  await run('paste', '7');
  assert.deepEqual(shown(7, 1), [7, 7, null], 'from elsewhere');
  run('showSheet', 3);
  select('A1');
  await run('copySelection');
  run('showSheet', 1);
  run('groupSheet', 2, false);
  select('A9');
  // The copied sheet isn't in the group, so both sheets get its 3 rather than a value of their
  // own.
  await run('pasteOwn');
  assert.deepEqual(shown(9, 1), [3, 3, null], 'from a sheet outside of the group');
});
