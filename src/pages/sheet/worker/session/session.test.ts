/*
 * Drives a sheet session the way a user does, by typing, pointer, keys and actions, and checks the
 * cell values, formulas, selection and window position that come out. Each test starts with
 * `opened`, which returns one session along with helpers that read or act on that same session.
 * Most actions take no cell as an argument but work on the session's current selection, so a
 * `selectCell` or `select` goes before them and the order of the calls matters. Steps also build
 * on the undo history and on what was copied earlier in the same test, so taking one out of the
 * middle changes what the later ones find.
 */
import assert from 'node:assert/strict';
import { test } from 'node:test';
import { createCanvas } from '@napi-rs/canvas';
import { protectionActions } from '#pages/sheet/protection/protection-actions.ts';
import { selectedRange } from '#pages/sheet/selection/selection.ts';
import { answerQuestion, doOtherwise } from '#pages/sheet/worker/actions/clipboard/afterwards.ts';
import {
  copySelection,
  cutSelection,
  insertCopied,
  paste,
  pasteOwn,
} from '#pages/sheet/worker/actions/clipboard/clipboard.ts';
import { edit } from '#pages/sheet/worker/actions/edit.ts';
import { deleteHere } from '#pages/sheet/worker/actions/insert-here.ts';
import {
  filterColumn,
  sort,
  sortableList,
  sortsPartOfList,
  toggleFilter,
} from '#pages/sheet/worker/actions/lists/sort-and-filter.ts';
import { followLink } from '#pages/sheet/worker/actions/navigation/go-to.ts';
import { goToCorner, moveByKey, toggleMode } from '#pages/sheet/worker/actions/navigation/keys.ts';
import { addSheet, freeze, removeSheet } from '#pages/sheet/worker/actions/sheets.ts';
import { enter } from '#pages/sheet/worker/actions/typing/typing.ts';
import { Pointer } from '#pages/sheet/worker/pointer/pointer.ts';
import type { PointerAt } from '#pages/sheet/worker/pointer/tool.ts';
import type { PaintContext } from '#painting/text/context-font.ts';
import { seededRandom } from '#test-support/documents/large-files.ts';
import { relationships, sheetFile, sheetNamespaces } from '#test-support/office-file.ts';
import { openSession, painterOf } from '#test-support/sheet-session.ts';
import { formatRange } from '#xlsx/edit/cells/looks/format.ts';
import { setLinesHidden } from '#xlsx/edit/lines/sizes.ts';
import { groupLines, showOutlineLevel } from '#xlsx/edit/outline/outline-commands.ts';
import { updatePageSetup } from '#xlsx/edit/page-setup/update-page-setup.ts';
import { makeTable } from '#xlsx/edit/tables/make-table.ts';
import { sheetFilter } from '#xlsx/filters/filter-place.ts';
import { cellAddress, parseRange, type Range, rangeText } from '#xlsx/model/address.ts';
import { saveWorkbook } from '#xlsx/save/save-workbook.ts';
import type { SheetSession } from './sheet-session.ts';
import { selectionStats } from './told-to-page/selection-stats.ts';

/**
 * Size of the window in pixels, also used for the canvas of the painting test. Tests that need a
 * cell out of sight rely on it being this small: row 42 and row 3 don't fit into 420 pixels
 * together.
 */
const [width, height] = [700, 420];

const blankFile = sheetFile({ One: '<sheetData/>' });

/**
 * Builds a session by really typing the given cells in the order of the object's keys, so formulas
 * are calculated, tables grow and column widths adapt as they would for a user. Two things stay
 * behind that tests count on: the last cell typed is the active one, and the entries are in the
 * undo history.
 */
async function opened(cells: Readonly<Record<string, string>> = {}, file = blankFile) {
  const session = openSession(file);
  session.size = { width, height, scale: 1 };
  for (const [address, text] of Object.entries(cells)) {
    const { top, left } = parseRange(address);
    session.selectCell(top, left);
    await enter(session, text, 'stay');
  }
  const pointer = new Pointer(session);
  // Reads the sheet that is current when it is called, not the one that was current at opening.
  // After `addSheet` it therefore looks at the new sheet. A cell that isn't there gives null, as
  // does one without a value.
  const value = (address: string) => session.sheet.cells.get(address)?.value ?? null;
  /** The middle of a cell, or a corner of a range, in the window. */
  const at = (range: string, place: 'middle' | 'corner' | 'edge' = 'middle'): PointerAt => {
    // The box comes from the window as it is scrolled and sized at this moment, so a point is
    // worked out shortly before its use and not kept across scrolling or a change of column
    // widths.
    const box = session.window().boxOf(parseRange(range) as Range);
    // Fractions of the box's width and height. For a box that begins at x 100 and is 64 wide, the
    // middle is at 132 and both the corner and the edge are at 164; the corner lies at the bottom,
    // the edge at half the height.
    const [x, y] = { middle: [0.5, 0.5], corner: [1, 1], edge: [1, 0.5] }[place];
    return { x: box.x + box.width * x, y: box.y + box.height * y, shift: false, control: false, clicks: 1 };
  };
  // Both points are worked out by the caller before the press, so what the press changes doesn't
  // shift the target. The release is awaited because the cells are filled or moved there, and
  // their values are read right afterwards.
  const drag = async (from: PointerAt, to: PointerAt) => {
    pointer.down(from);
    pointer.move(to);
    await pointer.up();
  };
  return { session, pointer, value, at, drag };
}

test('the pointer selects, fills on, moves cells and sizes columns', async () => {
  const { session, value, at, drag } = await opened({ A1: '1', A2: '2', C1: '=A1+10' });
  const selected = () => session.selection.ranges.map(rangeText).join();
  await drag(at('A1'), at('A2'));
  assert.equal(selected(), 'A1:A2');
  // The two selected numbers 1 and 2 set the step of the series, so A3 to A5 become 3, 4 and 5. A
  // copy of the cells would end with 1 in A5.
  await drag(at('A1:A2', 'corner'), at('A5'));
  assert.deepEqual([value('A5'), selected()], [5, 'A1:A5']);
  // The edge of A1:A5 is held at half its height, which is in row 3. Letting go in row 4 moves the
  // block down by one row, so A1 lands in E2 and not in E4. The formula in C1 follows its cell
  // there and stays at 1 + 10 = 11.
  await drag(at('A1:A5', 'edge'), { ...at('E2'), y: at('E4').y });
  assert.deepEqual([value('A1'), value('E2'), value('C1')], [null, 1, 11]);
  // Five pixels from the top is inside the strip of column headings, and the x is the border
  // between B and C. Pulling it by 36 widens B from 64 to 100 pixels; undoing it gives 64 again.
  const heading = { ...at('B1', 'edge'), y: 5 };
  await drag(heading, { ...heading, x: heading.x + 36 });
  assert.equal(session.geometry(session.sheet).columns.size(2), 100);
  session.undo();
  assert.equal(session.geometry(session.sheet).columns.size(2), 64);
});

test('cells whose corner is held a little outside them are filled to the side, and nothing below', async () => {
  const { value, at, drag } = await opened({ A2: 'below', A1: 'x' });
  const corner = at('A1', 'corner');
  // Three pixels right of and below the corner of A1 is already over B2. The drag then goes
  // sideways at that height, which is still in row 2, so a fill that went by the row under the
  // pointer would overwrite A2.
  const held = { ...corner, x: corner.x + 3, y: corner.y + 3 };
  await drag(held, { ...held, x: at('B1').x });
  assert.deepEqual([value('A2'), value('B1')], ['below', 'x']);
});

test('a double click on the corner fills down to the end of the list, past empty cells beside it, and leaves totals alone', async () => {
  const { session, pointer, value, at } = await opened({
    ...{ A1: '1', A2: '2', A3: '3', A4: '4', A6: 'apart', B1: 'x', B3: 'y' },
    ...{ C1: '=A1*10', E1: '=A1*10' },
  });
  const fill = async (cell: string) => {
    session.selectCell(parseRange(cell).top, parseRange(cell).left);
    pointer.down({ ...at(cell, 'corner'), clicks: 2 });
    await pointer.up();
  };
  // Column B has a gap in row 2, but the list in column A goes on to row 4, so C2 to C4 get 20, 30
  // and 40. Row 5 is empty and ends the list, which keeps A6 out of it.
  await fill('C1');
  assert.deepEqual(['C2', 'C3', 'C4', 'C5', 'C6'].map(value), [20, 30, 40, null, null]);
  // Column D is still empty here, so E1 touches no list and nothing tells how far to fill. This
  // has to come before D1 is typed below, which would join E to the list.
  await fill('E1');
  assert.equal(value('E2'), null, 'stands apart');
  for (const [cell, text] of Object.entries({ D1: '=A1', D4: '=SUM(D1:D3)' })) {
    session.selectCell(parseRange(cell).top, parseRange(cell).left);
    await enter(session, text, 'stay');
  }
  // D4 already holds the total and is where the fill stops: D2 and D3 become 2 and 3, and the
  // total is 1 + 2 + 3 = 6. Filled over, D4 would be `=A4`, which is 4.
  await fill('D1');
  assert.deepEqual(['D2', 'D3', 'D4'].map(value), [2, 3, 6]);
});

test('after a right click the selection stays as it is, wherever the pointer goes', async () => {
  const { session, pointer, at } = await opened();
  const heading = { ...at('B1'), y: 5 };
  for (const [pressed, selected] of [
    [at('B2'), 'B2'],
    [heading, 'B1:B1048576'],
  ] as const) {
    // No release follows the press, so the move comes while the pointer still counts as down.
    // Without the `menu` mark the same two calls would drag a selection to D6.
    pointer.down({ ...pressed, menu: true });
    pointer.move(at('D6'));
    assert.equal(session.selection.ranges.map(rangeText).join(), selected);
  }
});

test('on a protected sheet, keys and clicks pass over cells that can’t be selected', async () => {
  const { session, pointer, at } = await opened();
  // Cells are locked unless told otherwise, so B1 and B3 become the two places that can be
  // selected once the sheet is protected.
  for (const address of ['B1', 'B3']) {
    formatRange(session.editor, session.sheet, parseRange(address) as Range, {
      protection: { locked: false },
    });
  }
  session.selectCell(1, 2);
  // Not awaited at once, so that the next line can see the work still pending on the session. It
  // must be awaited before the clicks, which depend on the protection being in force.
  const protecting = protectionActions.protectSheet(session, {
    allow: ['selectUnlockedCells'],
    password: 'x',
  });
  assert.ok(session.work, 'whatever is asked now waits for the protection');
  await protecting;
  const active = () => cellAddress(session.selection.active.row, session.selection.active.column);
  pointer.down(at('A2'));
  await pointer.up();
  assert.equal(active(), 'B1');
  // From B1 the arrow skips the locked B2 and stops at B3. The arrow to the right then finds no
  // unlocked cell further along row 3, so the selection stays where it is instead of landing on a
  // locked one.
  moveByKey(session, { key: 'ArrowDown', shift: false, control: false, alt: false });
  assert.equal(active(), 'B3');
  moveByKey(session, { key: 'ArrowRight', shift: false, control: false, alt: false });
  assert.equal(active(), 'B3');
});

test('a table takes in what is typed below and beside it, and Tab behind its last cell adds a row', async () => {
  // The table part is written by hand so that the test starts from a table read out of a file. Its
  // third column carries a stored column formula, which is what new rows are filled from.
  const table = (range: string, columns: string) =>
    `<table ${sheetNamespaces} id="1" name="Costs" displayName="Costs" ref="${range}"><autoFilter ref="${range}"/><tableColumns count="3">${columns}</tableColumns></table>`;
  const columns =
    '<tableColumn id="1" name="Item"/><tableColumn id="2" name="Amount"/><tableColumn id="3" name="Tax"><calculatedColumnFormula>B2*2</calculatedColumnFormula></tableColumn>';
  const words = (row: number, ...cells: string[]) => `<row r="${row}">${cells.join('')}</row>`;
  const text = (at: string, value: string) => `<c r="${at}" t="str"><v>${value}</v></c>`;
  const rows =
    words(1, text('A1', 'Item'), text('B1', 'Amount'), text('C1', 'Tax')) +
    words(2, text('A2', 'Rent'), '<c r="B2"><v>800</v></c><c r="C2"><f>B2*2</f><v>1600</v></c>') +
    words(3, text('A3', 'Gas'), '<c r="B3"><v>50</v></c><c r="C3"><f>B3*2</f><v>100</v></c>');
  // Refers to the amounts twice, once by the table's column name and once by plain cells. With 800
  // and 50 both give 850, hence the stored 1700. The two kinds of reference have to grow with the
  // table each in their own way.
  const total = '<row r="9"><c r="F9"><f>SUM(Costs[Amount])+SUM(B2:B3)</f><v>1700</v></c></row>';
  const file = sheetFile(
    {
      One: `<sheetData>${rows}${total}</sheetData><tableParts count="1"><tablePart r:id="rId1"/></tableParts>`,
    },
    {
      'xl/worksheets/_rels/sheet1.xml.rels': relationships({ rId1: ['table', '../tables/table1.xml'] }),
      'xl/tables/table1.xml': table('A1:C3', columns),
    },
  );
  const { session, value } = await opened({ A4: 'Loan', B4: '900' }, file);
  const range = () => rangeText(session.sheet.tables[0].range);
  // Typing in A4 has taken row 4 into the table. The amounts are now 800 + 50 + 900 = 1750, and
  // 3500 shows that both references in F9 reach the new row. C4 got the column's formula, 900 * 2
  // = 1800.
  assert.deepEqual([range(), value('F9'), value('C4')], ['A1:C4', 3500, 1800]);
  session.selectCell(4, 3);
  moveByKey(session, { key: 'Tab', shift: false, control: false, alt: false });
  assert.deepEqual([range(), session.selection.active], ['A1:C5', { row: 5, column: 1 }]);
  session.selectCell(2, 4);
  // D2 lies directly right of the table, so the table takes in column D, gives it the header
  // Column1 and fills the formula down: D4 is 900 + 1 = 901.
  await enter(session, '=B2+1', 'stay');
  assert.deepEqual([range(), value('D1'), value('D4')], ['A1:D5', 'Column1', 901]);
  // Takes back the growth but keeps what was typed: D2 still holds 800 + 1 = 801, while the filled
  // D4 is empty again and the range ends at column C.
  await doOtherwise(session, 'growth', { none: true });
  assert.deepEqual([range(), value('D2'), value('D4')], ['A1:C5', 801, null]);
  session.selectCell(6, 2);
  // B6 is right below the last row, where a typed value would be taken in as a new row. A sum over
  // the column above it is left outside, so the table doesn't swallow its own total.
  await enter(session, '=SUM(B2:B5)', 'stay');
  assert.equal(range(), 'A1:C5');
});

test('a formula typed into an empty column of a table fills it, also in rows that come later', async () => {
  const { session, value } = await opened({
    A1: 'Item',
    A2: '1',
    A3: '2',
    A4: '3',
    B1: 'Twice',
    B6: '=SUM(B2:B5)',
  });
  const { editor, sheet } = session;
  session.change('Table', () =>
    makeTable(editor, sheet.id, parseRange('A1:B4') as Range, { hasHeaders: true }),
  );
  session.selectCell(3, 2);
  // Typed in the middle row on purpose: the rows above and below are both filled, each with its
  // own reference, giving 2, 4 and 6. B6 sums them to 12, with B5 still empty.
  await enter(session, '=A3*2', 'stay');
  assert.deepEqual([value('B2'), value('B3'), value('B4'), value('B6')], [2, 4, 6, 12]);
  session.selectCell(5, 1);
  await enter(session, '4', 'stay');
  assert.equal(value('B5'), 8);
  // Three steps back remove the new row's entry and the filling of the column, but leave the
  // formula typed in B3. That works because the filling is a step apart from the typing, so a user
  // can undo it and keep the entry.
  editor.undo();
  editor.undo();
  editor.undo();
  assert.deepEqual([value('B2'), value('B3')], [null, 4]);
  session.selectCell(4, 2);
  // B3 now holds a different formula, so the column is no longer empty and the new one stays in
  // its cell: B4 is 3 * 3 = 9 and B2 remains empty.
  await enter(session, '=A4*3', 'stay');
  assert.deepEqual([value('B2'), value('B3'), value('B4')], [null, 4, 9]);
});

test('pasted, filled and changed formulas calculate their whole column of a table, too', async () => {
  const { session, value } = await opened({
    A1: 'Item',
    A2: '1',
    A3: '2',
    B1: 'Twice',
    C1: 'More',
    E2: '=$A2*2',
  });
  const { editor, sheet } = session;
  session.change('Table', () =>
    makeTable(editor, sheet.id, parseRange('A1:C3') as Range, { hasHeaders: true }),
  );
  // Row 4 lies below the table at first and reads as null. It gets values once a third item is
  // typed there and the table grows.
  const column = (name: string) => [2, 3, 4].map(row => value(`${name}${row}`));
  session.selectCell(2, 5);
  copySelection(session);
  session.selectCell(2, 2);
  // The `$` in `=$A2*2` holds on to column A when the formula moves from E to B. Pasted into B2
  // alone it spreads to B3, giving 2 and 4; the other way offered afterwards leaves just the
  // pasted cell.
  await pasteOwn(session);
  assert.deepEqual(column('B'), [2, 4, null]);
  await doOtherwise(session, 'column', { none: true });
  assert.deepEqual(column('B'), [2, null, null]);
  session.redo();
  // Filled over all rows, by Ctrl+Enter here, it is there for new ones.
  session.select(selectedRange(parseRange('C2:C3') as Range));
  await edit(session, { op: 'enter_in_all', text: '=A2+1' });
  session.selectCell(4, 1);
  await enter(session, '3', 'stay');
  assert.deepEqual(column('C'), [2, 3, 4]);
  session.selectCell(3, 3);
  // Unlike an entry beside a single stray formula, this one replaces a formula the whole column
  // shares, so the other rows change as well: 1 + 10, 2 + 10 and 3 + 10.
  await enter(session, '=A3+10', 'stay');
  assert.deepEqual(column('C'), [11, 12, 13]);
});

test('copied cells that are put between others stay marked where they are then', async () => {
  const { session, value } = await opened({ A1: '1', A2: '2', A3: '3' });
  session.select(selectedRange(parseRange('A3') as Range));
  copySelection(session);
  // Each round inserts a copy at A2 and pushes the original down by one, from A3 to A4 and then to
  // A5. If the marking kept its old address, the second round would copy a different cell.
  for (const expected of ['A4', 'A5']) {
    session.selectCell(2, 1);
    await insertCopied(session, 'down');
    assert.deepEqual([session.copied?.ranges.map(rangeText), value('A2')], [[expected], 3]);
  }
});

test('copied cells can be pasted whatever was done meanwhile, with zeros and formulas', async () => {
  // The leading apostrophe makes the entry a text, so its zeros survive. Copied as a number it
  // would arrive without them.
  const { session, value } = await opened({ A1: "'00100000", B1: '=1+1' });
  session.select(selectedRange(parseRange('A1:B1') as Range));
  copySelection(session);
  // The new sheet becomes the current one, with A1 active. Typing there moves on to A2, and the
  // paste goes to that place although both the sheet and its contents have changed since the
  // copying.
  addSheet(session);
  await enter(session, 'here', 'down');
  assert.deepEqual([session.selection.active.row, value('A2')], [2, null]);
  await pasteOwn(session);
  assert.deepEqual([value('A2'), session.sheet.cells.get('B2')?.formula], ['00100000', '1+1']);
});

test('the status bar counts the cells that show, and sorting keeps what was filled beside a filtered list', async () => {
  const { session, value } = await opened({
    A1: 'Who',
    B1: 'Sum',
    A2: 'c',
    B2: '1',
    A3: 'a',
    B3: '20',
    A4: 'b',
    B4: '3',
  });
  session.selectCell(1, 1);
  toggleFilter(session);
  const filter = { kind: 'values', texts: ['c', 'b'], blanks: false, dates: [] } as const;
  await filterColumn(session, { row: 1, column: 1 }, filter);
  session.select(selectedRange(parseRange('B2:B4') as Range));
  // The filter lets through c and b, so the row with 20 is hidden and the sum is 1 + 3 = 4, not
  // 24.
  assert.equal(selectionStats(session).sum, 4);
  await filterColumn(session, { row: 1, column: 1 }, undefined);
  // The notes are typed into column C, outside the filter's range A1:B4. Sorting has to carry them
  // along nevertheless, or each note would end up beside a different name.
  for (const [row, note] of ['Note', 'of c', 'of a', 'of b'].entries()) {
    session.selectCell(row + 1, 3);
    await enter(session, note, 'stay');
  }
  session.selectCell(2, 1);
  await sort(session, false);
  assert.deepEqual(['A2', 'C2', 'A4', 'C4'].map(value), ['a', 'of a', 'c', 'of c']);
  const { range } = sortableList(session);
  // Two separate areas can't be sorted as a block, so the list is found from its surroundings,
  // just as with a single cell selected.
  const ranges = ['A1:B2', 'A4:B4'].map(each => parseRange(each) as Range) as [Range, Range];
  session.select({ ...session.selection, ranges });
  assert.deepEqual(sortableList(session).range, range, 'several areas mean the list around them');
});

test('a sum may be typed behind a sign; telephone numbers from elsewhere stay texts', async () => {
  const { session, value } = await opened({
    A1: '+1200+350',
    A2: '-2*3',
    A3: '- see below',
    A4: '+49 30 1234',
  });
  assert.deepEqual(['A1', 'A2', 'A3', 'A4'].map(value), [1550, -6, '- see below', '+49 30 1234']);
  session.selectCell(5, 1);
  // Typed, this would count as a sum, 1 - 800 - 5550 = -6349. Pasted text is not read that way,
  // which saves numbers written with hyphens.
  await paste(session, '+1-800-5550');
  assert.equal(value('A5'), '+1-800-5550');
});

test('a longer format widens its column, dates are filled by months, and all selected sheets are deleted', async () => {
  const { session, value, at, drag } = await opened({ A1: '1234567', B1: '1/31/2025' });
  const width = () => session.geometry(session.sheet).columns.size(1);
  const before = width();
  session.select(selectedRange(parseRange('A1:A1048576') as Range));
  edit(session, { op: 'format_cells', numberFormat: '_(* #,##0.00_)' });
  const formatted = width();
  assert.ok(formatted > before, `${formatted} pixels`);
  session.selectCell(2, 1);
  // A2 takes over the column's format and its result has three more digits than A1, so the column
  // must grow once more, this time for a calculated value and not for typed text.
  await enter(session, '=A1*1000', 'stay');
  assert.ok(width() > formatted, 'a result needs its place too');
  session.selectCell(1, 2);
  await drag(at('B1', 'corner'), at('B3'));
  // The day number of January 31, 2025 is 45688. Filled by days, B3 is two days later, 45690. By
  // months it is the end of March, 45747, reached although February has no 31st.
  assert.equal(value('B3'), 45690);
  await doOtherwise(session, 'dates', { by: 'month' });
  assert.equal(value('B3'), 45747);
  addSheet(session);
  addSheet(session);
  const [first, second, third] = session.book.sheets;
  // The second sheet is grouped with the current third one. Removing the third by its id takes the
  // whole group, so just the first remains.
  session.groupWith([second.id]);
  removeSheet(session, third.id);
  assert.deepEqual(
    session.book.sheets.map(({ id }) => id),
    [first.id],
  );
});

test('a new sheet begins at its first cell, whatever was selected in a deleted one', async () => {
  const { session } = await opened();
  addSheet(session);
  session.selectCell(7, 3);
  removeSheet(session, session.sheet.id);
  addSheet(session);
  assert.deepEqual(session.selection.active, { row: 1, column: 1 });
});

test('keys go to ends, extend and add areas as long as their mode is on', async () => {
  const { session } = await opened({ A1: '1', A2: '2', A3: '3', C1: '4', D5: 'last' });
  // The second End switches the mode off again, so the arrow moves by one cell. In the row with
  // Add, the new area first wanders from A2 to A3; once Shift has stretched it to A3:B3, the next
  // arrow begins another area at A4. In the last row, going to another corner keeps A1:B2
  // selected, and the next Shift+ArrowDown still grows it.
  const cases: readonly (readonly [keys: string, selected: string])[] = [
    ['End ArrowDown', 'A3'],
    ['End End ArrowDown', 'A2'],
    ['End Home', 'D5'],
    ['End Enter', 'C1'],
    ['F8 ArrowDown ArrowRight', 'A1:B2'],
    ['Add ArrowDown ArrowDown Shift+ArrowRight ArrowDown', 'A1,A3:B3,A4'],
    ['Shift+ArrowDown Shift+ArrowRight Corner Shift+ArrowDown', 'A1:B3'],
  ];
  for (const [keys, selected] of cases) {
    // A mode outlives the key that switched it on, so the one left by F8 or Add would change how
    // the next row of cases moves.
    session.mode = undefined;
    session.selectCell(1, 1);
    for (const key of keys.split(' ')) {
      if (key === 'F8' || key === 'Add') toggleMode(session, key === 'F8' ? 'extend' : 'add');
      else if (key === 'Corner') goToCorner(session);
      else {
        const shift = key.startsWith('Shift+');
        moveByKey(session, { key: key.replace('Shift+', ''), shift, control: false, alt: false });
      }
    }
    assert.equal(session.selection.ranges.map(rangeText).join(), selected, keys);
  }
});

test('what is typed into a cell right behind the click on it belongs to that cell', async () => {
  const { session, value } = await opened({ A1: 'old', A2: 'kept' });
  session.selectCell(2, 1);
  // The typing started from the text `old`, guessed before it was known that A2 had been selected.
  // The part added to the guess, `!`, is put onto what A2 really holds, giving `kept!`.
  await enter(session, 'old!', 'stay', { guessed: 'old' });
  assert.deepEqual([value('A1'), value('A2')], ['old', 'kept!']);
});

test('entries walk with Tab and come back with Enter; lists are sorted below their headers', async () => {
  const { session, value } = await opened({
    A1: 'Name',
    B1: 'Age',
    A2: 'Cara',
    B2: '3',
    A3: 'Ann',
    B3: '41',
    A4: 'Bob',
    B4: '7',
  });
  session.selectCell(6, 2);
  await enter(session, 'x', 'right');
  await enter(session, 'y', 'right');
  // The entries went from B6 over C6 to D6. Moving down after that returns to column B, where the
  // row was begun, and not to D7.
  await enter(session, 'z', 'down');
  assert.deepEqual(session.selection.active, { row: 7, column: 2 });
  session.selectCell(3, 2);
  // The second argument asks for falling order. The active cell is in column B, so the ages
  // decide: 41, 7, 3 puts Ann, Bob and Cara below each other. The next sort has A1 active, so the
  // names decide and Cara comes first.
  await sort(session, true);
  assert.deepEqual([value('A1'), value('A2'), value('A3'), value('A4')], ['Name', 'Ann', 'Bob', 'Cara']);
  session.select(selectedRange(parseRange('A1:B4')));
  await sort(session, true);
  assert.deepEqual([value('A1'), value('A2'), value('A4')], ['Name', 'Cara', 'Ann'], 'selected headers stay');
  session.selectCell(3, 2);
  moveByKey(session, { key: 'End', shift: false, control: true, alt: false });
  assert.deepEqual(session.selection.active, { row: 6, column: 4 });
});

test('a heading across a list neither cuts it in pieces nor takes the place of its headers', async () => {
  const rows = ['Name,,Sum', 'Pens,,', 'b,,2', 'a,,1', 'Ink,,', 'c,,3'].map(row => row.split(','));
  // The six rows start in row 2, below the title. Empty pieces are typed too, so the subheadings
  // in rows 3 and 6 have text in column A alone, and merging them loses nothing.
  const cells = rows.flatMap((row, at) => row.map((text, column) => [`${'ABC'[column]}${at + 2}`, text]));
  const { session, value } = await opened({ A1: 'Prices', ...Object.fromEntries(cells) });
  const merges = ['A1:C1', 'A3:C3', 'A6:C6'].map(text => parseRange(text));
  session.editor.transact('', () => session.editor.changeSheet(session.sheet, { merges }));
  session.selectCell(4, 3);
  // The async wrapper turns an error thrown straight away into a rejection, so the check holds
  // whether `sort` throws or rejects. The values read afterwards show that nothing was moved
  // before the refusal.
  await assert.rejects(async () => sort(session, false), /Merged cells/);
  assert.deepEqual([value('C4'), value('C5')], [2, 1]);
  const filtered = () => sheetFilter(session.book, session.sheet)?.range;
  toggleFilter(session);
  // The range starts at the real headers in row 2, leaving out the merged title, and runs past
  // both merged subheadings to row 7. Selecting nothing but the header row must lead to the same
  // range.
  assert.deepEqual(filtered(), parseRange('A2:C7'));
  toggleFilter(session);
  session.select(selectedRange(parseRange('A2:C2')));
  toggleFilter(session);
  assert.deepEqual(filtered(), parseRange('A2:C7'));
});

test('of a list with a selected column, whole rows can be taken', async () => {
  const { session } = await opened({ A1: 'Name', B1: 'Sum', A2: 'b', B2: '1', A3: 'a', B3: '2' });
  session.select(selectedRange(parseRange('B1:B3')));
  assert.equal(sortsPartOfList(session), true);
  // With the second argument the list around the selection is given, and the selected column comes
  // separately. Without it, as in the last check, the selection itself is the range to sort.
  const { range, selected, hasHeader } = sortableList(session, true);
  assert.deepEqual([range, selected], [parseRange('A1:B3'), parseRange('B1:B3')]);
  assert.equal(hasHeader, true);
  assert.deepEqual(sortableList(session).range, parseRange('B1:B3'));
});

test('in a filtered list, clearing and deleting leave the hidden rows alone', async () => {
  const cells = { A1: 'Name', A2: 'a', A3: 'b', A4: 'a', A5: 'b', A6: 'a' };
  const { session, value } = await opened(cells);
  session.selectCell(1, 1);
  toggleFilter(session);
  const filter = { kind: 'values', texts: ['a'], blanks: false, dates: [] } as const;
  await filterColumn(session, { row: 1, column: 1 }, filter);
  const rows = () => ['A2', 'A3', 'A4', 'A5', 'A6'].map(value);
  session.select(selectedRange(parseRange('A2:A6')));
  edit(session, { op: 'clear_cells', what: 'contents' });
  assert.deepEqual(rows(), [null, 'b', null, 'b', null]);
  session.undo();
  edit(session, { op: 'delete_lines', axis: 'row' });
  // Rows 2, 4 and 6 show and are deleted; the hidden rows 3 and 5 move up into 2 and 3. Deleting
  // the selection as one block would have taken them as well.
  assert.deepEqual(rows(), ['b', 'b', null, null, null]);
  session.undo();
  assert.deepEqual(rows(), ['a', 'b', 'a', 'b', 'a']);
  session.select(selectedRange(parseRange('A2:A4')));
  // This just tells what a deletion would take here; the cells stay, as the insertion below still
  // finds them. Moving single cells up would shift hidden rows against shown ones, so that is
  // refused.
  assert.equal(deleteHere(session), 'rows');
  assert.throws(() => edit(session, { op: 'delete_cells', move: 'up' }), /filtered list/);
  // Of the selected rows 2 to 4 two are showing, so two rows are inserted, not three. The old
  // contents begin again at row 4.
  edit(session, { op: 'insert_lines', axis: 'row' });
  assert.deepEqual(rows(), [null, null, 'a', 'b', 'a']);
  session.undo();
  session.select(selectedRange(parseRange('A2:A6')));
  // Just the three rows in sight are copied, and they are pasted without gaps into C10 to C12.
  assert.equal(copySelection(session).text, 'a\na\na');
  session.selectCell(10, 3);
  await pasteOwn(session);
  assert.deepEqual(['C10', 'C11', 'C12', 'C13'].map(value), ['a', 'a', 'a', null]);
});

test('what scrolling and edits leave in the window is what a fresh painting gives', async () => {
  // A fixed seed gives the same cells and the same scrolling on each run, so a failing round can
  // be repeated. Addresses may come up twice, in which case the later text wins and there are
  // fewer than 120 cells.
  const random = seededRandom(9);
  const cells = Object.fromEntries(
    Array.from({ length: 120 }, (_, index) => [
      `${'ABCDEFGHIJKL'[index % 12]}${1 + Math.floor(random() * 60)}`,
      index % 3 ? String(Math.floor(random() * 1e6)) : index % 2 ? 'a text over its neighbors' : 'שלום',
    ]),
  );
  const { session } = await opened(cells);
  session.selectCell(3, 2);
  freeze(session, 'panes');
  const painter = painterOf(session);
  // Paints onto a new, empty canvas with the same painter, so whatever the painter has kept from
  // earlier rounds must be complete enough to fill it correctly.
  const pixels = () => {
    const canvas = createCanvas(width, height);
    const context = canvas.getContext('2d');
    painter.paint(context as unknown as PaintContext);
    return Buffer.from(context.getImageData(0, 0, width, height).data.buffer);
  };
  for (let round = 0; round < 25; round++) {
    if (round === 13) session.editor.changeView(session.sheet, { rightToLeft: true });
    if (round % 5 === 4) await enter(session, `edit ${round}`, 'down');
    // Shifts lie between -60 and 100 sideways and between -120 and 180 downwards. On the whole the
    // window wanders away from the start, but it also turns back over parts that were painted
    // before.
    session.scrollBy(Math.round(random() * 160 - 60), Math.round(random() * 300 - 120));
    // The order matters: the picture made with what the painter kept has to be taken before
    // `forget` drops it. The second painting then starts from nothing and serves as the measure.
    const kept = pixels();
    painter.forget();
    assert.ok(kept.equals(pixels()), `after round ${round}`);
  }
});

test('the status bar writes sums as the first number is formatted, and hours beyond a day', async () => {
  const { session } = await opened({
    A1: '$4.50',
    A2: '6',
    B1: '1:00 PM',
    B2: '20:00',
    C1: '1',
    C2: '2.5',
    C3: '=1/0',
    D1: '3/1/2027',
    D2: '8:00',
  });
  const told = (text: string) => {
    session.select(selectedRange(parseRange(text)));
    return selectionStats(session).formatted;
  };
  assert.deepEqual(told('A1:A2'), { average: '$5.25', least: '$4.50', most: '$6.00', sum: '$10.50' });
  // 13 hours and 20 hours make 33, and the sum is written as a duration, since a time of day would
  // show 9:00 AM. The average, 16.5 hours, still is a time of day.
  assert.deepEqual(told('B1:B2'), { average: '4:30 PM', least: '1:00 PM', most: '8:00 PM', sum: '33:00' });
  assert.equal(told('A1:B1'), undefined, 'money and hours');
  assert.equal(told('D1:D2'), undefined, 'days and hours');
  assert.equal(told('C1:C2'), undefined);
  assert.equal(selectionStats(session).numbers, 2);
  // The error in C3 leaves no numbers to calculate with, so `numbers` drops to 0 while the count
  // of filled cells is 3.
  assert.equal(told('C1:C3'), undefined);
  assert.deepEqual([selectionStats(session).count, selectionStats(session).numbers], [3, 0]);

  // Typed cells are kept elsewhere than those of the file.
  const stored = '<sheetData><row r="1"><c r="B1"><v>7</v></c></row></sheetData>';
  const other = openSession(sheetFile({ One: stored }));
  // The amount is typed into A1, where a freshly opened sheet starts, beside the 7 read from the
  // file. The sum, 4.50 + 7, has to bring both together and take its format from the first.
  await enter(other, '$4.50', 'stay');
  other.select(selectedRange(parseRange('A1:B1')));
  assert.equal(selectionStats(other).formatted?.sum, '$11.50');
});

test('the status bar keeps back what hidden columns hold, and on protected sheets what is marked as hidden', async () => {
  const { session } = await opened({ A1: '10', B1: '20', C1: '40' });
  session.select(selectedRange(parseRange('A1:C1')));
  setLinesHidden(session.editor, session.sheet, 'column', [{ from: 2, to: 2 }], true);
  formatRange(session.editor, session.sheet, parseRange('C1') as Range, { protection: { hidden: true } });
  assert.equal(selectionStats(session).sum, 50);
  // Marking C1 as hidden has no effect until the sheet is protected. The sum thus goes from 50,
  // with the 20 of the hidden column left out, to 10.
  await protectionActions.protectSheet(session, { allow: ['selectLockedCells'] });
  assert.deepEqual([selectionStats(session).sum, selectionStats(session).most], [10, 10]);
});

test('cells are found where they show: on pages, from right to left, and beside an outline', async () => {
  const { session } = await opened({ A1: '1', M200: '2' });
  updatePageSetup(session.editor, session.sheet, { titleRows: [1, 2], scale: 80, rowBreaks: [20] });
  const views = [
    { mode: 'pageLayout' },
    { mode: 'pageLayout', rightToLeft: true },
    { mode: 'normal' },
  ] as const;
  // Goes from a cell to its place and back: the cell is scrolled into sight, and the middle of its
  // box must lead to the same cell again. The addresses range from the first cell to one far
  // beyond the data.
  const step = () => {
    for (const address of ['A1', 'B3', 'C21', 'K60', 'M200', 'ZZ90000']) {
      const { top: row, left: column } = parseRange(address);
      session.reveal({ row, column });
      const window = session.window();
      const { x, y, width: wide, height: high } = window.boxOf(parseRange(address));
      assert.deepEqual(window.hit(x + wide / 2, y + high / 2), { zone: 'cells', row, column }, address);
      const before = window.scroll;
      // Asking for the position the window already has must change nothing. If `reveal` went past
      // the limits that `scrollTo` keeps to, the window would jump here.
      session.scrollTo(before.x, before.y);
      assert.deepEqual(session.window().scroll, before, `${address} stays where it is`);
    }
  };
  for (const view of views) {
    session.editor.changeView(session.sheet, view);
    step();
  }
  // Taken before any rows are grouped, since the outline needs space beside the row headings.
  // Hiding the outline must give exactly this width back.
  const plain = session.window().headings.width;
  groupLines(session.editor, session.sheet, 'row', { from: 2, to: 5 });
  step();
  assert.ok(session.window().headings.width > plain);
  session.editor.changeView(session.sheet, { showOutline: false });
  step();
  assert.equal(session.window().headings.width, plain);
});

test('Ctrl and a click follow links, stored ones and those of formulas', async () => {
  const links =
    '<sheetData/><hyperlinks><hyperlink ref="A1" r:id="rId1" location="top"/><hyperlink ref="A2" location="Two!C3"/><hyperlink ref="A3" location="Gone!A1"/></hyperlinks>';
  const file = sheetFile(
    { One: links, Two: '<sheetData/>' },
    {
      'xl/worksheets/_rels/sheet1.xml.rels': relationships({
        rId1: ['hyperlink', 'https://example.org/a', true],
      }),
    },
  );
  const typed = {
    B1: '7',
    B2: '=IF(B1>1,HYPERLINK("https://example.org/"&B1,"More"),"")',
    B3: '=HYPERLINK("#Two!B2")',
  };
  const { session, pointer, at } = await opened(typed, file);
  const first = session.sheet.id;
  // Links within the workbook change the sheet, so each call first returns to the one holding the
  // links. `followLink` gives back an address for targets outside; for places inside it gives
  // none, and the sheet and selection reached are reported instead.
  const follow = (cell: string) => {
    session.showSheet(first);
    const { follows } = pointer.down({ ...at(cell), control: true });
    pointer.up();
    const address = follows && followLink(session);
    return address ?? `${session.sheet.name}!${session.selection.ranges.map(rangeText).join()}`;
  };
  // For A1 the location is appended to the stored target behind a `#`. B2 has its target
  // calculated, with the 7 from B1 at its end.
  assert.deepEqual(['A1', 'A2', 'B2', 'B3'].map(follow), [
    'https://example.org/a#top',
    'Two!C3',
    'https://example.org/7',
    'Two!B2',
  ]);
  assert.throws(() => follow('A3'), /Gone!A1/);
  assert.deepEqual(session.book.names, []);
});

test('what was cut moves to a sheet that is made for it, and is only copied once its own sheet has changed', async () => {
  const { session } = await opened({ A1: '1', B1: '=A1+1', D1: '=B1*2' });
  const formulas = (sheet: number) =>
    ['A1', 'B1', 'D1', 'D4'].map(address => session.book.sheets[sheet]?.cells.get(address)?.formula ?? null);
  const cut = (range: string) => {
    session.select(selectedRange(parseRange(range)));
    cutSelection(session);
  };
  cut('A1:B1');
  addSheet(session);
  await pasteOwn(session);
  // The moved formula still points to A1, which moved along with it. D1 stayed behind and now
  // names the new sheet, because the cell it uses has gone there.
  assert.deepEqual(
    [formulas(0), formulas(1)],
    [
      [null, null, 'Sheet1!B1*2', null],
      [null, 'A1+1', null, null],
    ],
  );
  cut('B1');
  // Changing the sheet after the cut turns the paste into that of a copy, so references shift:
  // from B1 to D4 is two columns and three rows, which makes A1 into C4. A move would have kept
  // `A1+1`.
  await enter(session, '5', 'stay');
  session.select(selectedRange(parseRange('D4')));
  await pasteOwn(session);
  assert.deepEqual(formulas(1), [null, null, null, 'C4+1']);
});

test('what was pasted can be had in another way, as one step; Enter pastes and ends the marking', async () => {
  const { session, value, at, drag } = await opened({ A1: '1', B1: '=A1+1' });
  const select = (range: string) => session.select(selectedRange(parseRange(range)));
  const formula = (address: string) => session.sheet.cells.get(address)?.formula;
  select('A1:B1');
  copySelection(session);
  select('A3');
  await pasteOwn(session);
  assert.equal(formula('B3'), 'A3+1');
  await doOtherwise(session, 'cells', { part: 'values' });
  assert.deepEqual([formula('B3'), value('B3')], [undefined, 2]);
  // One undo removes the paste together with its change to values; the step before it is already
  // the typing from the start. Otherwise a user would first fall back to the pasted formulas.
  session.undo();
  assert.deepEqual([value('A3'), session.editor.undoLabel], [null, 'Typing']);
  select('A1:B1');
  copySelection(session);
  select('A5');
  const enter = { key: 'Enter', shift: false, control: false, alt: false };
  await moveByKey(session, enter);
  assert.deepEqual([value('A5'), session.copied?.isMarked], [1, false]);
  // The first Enter has ended the marking, so this one moves as usual. The pasted A5:B5 is
  // selected, and within it the next cell is B5.
  await moveByKey(session, enter);
  assert.deepEqual(session.selection.active, { row: 5, column: 2 }, 'the next one moves on');
  select('A5');
  // The press is on the right edge, half a column from the middle, so adding 30 pixels to the
  // target keeps the block in column A. A1 is filled, so the move waits for the answer and A5
  // still has its value until then.
  await drag(at('A5', 'edge'), { ...at('A1'), x: at('A1').x + 30 });
  assert.deepEqual(
    [value('A5'), session.question?.kind],
    [1, 'replace'],
    'filled cells aren’t replaced unasked',
  );
  await answerQuestion(session, true);
  assert.deepEqual([value('A5'), value('A1')], [null, 1]);
});

test('what is typed after its cell was hidden goes into the next one that shows', async () => {
  const names = { A1: 'Name', A2: 'Ann', A3: 'Bob', A4: 'Cid', A5: 'Dora' };
  // Four ways for the active cell A2 to get out of sight. In the last one row 3 is hidden first,
  // so deleting row 2 moves a hidden row up into its place.
  const ways: Readonly<Record<string, (session: SheetSession) => unknown>> = {
    hidden: session => edit(session, { op: 'hide_lines', at: 'A2:A3', axis: 'row', hidden: true }),
    filtered: session => {
      toggleFilter(session);
      const filter = { kind: 'values', texts: ['Cid'], blanks: false, dates: [] } as const;
      return filterColumn(session, { row: 1, column: 1 }, filter);
    },
    closed: session => {
      groupLines(session.editor, session.sheet, 'row', { from: 2, to: 3 });
      showOutlineLevel(session.editor, session.sheet, 'row', 1);
    },
    deleted: session => {
      setLinesHidden(session.editor, session.sheet, 'row', [{ from: 3, to: 3 }], true);
      return edit(session, { op: 'delete_lines', at: 'A2', axis: 'row' });
    },
  };
  for (const [way, hide] of Object.entries(ways)) {
    const { session, value } = await opened(names);
    session.selectCell(2, 1);
    await hide(session);
    const { row } = session.selection.active;
    await enter(session, way, 'stay');
    // After hiding rows 2 and 3 the entry goes to row 4 and Ann is untouched. After the deletion
    // Bob sits hidden in row 2, so row 3 is the next that shows.
    const expected = way === 'deleted' ? [3, 'Bob', way] : [4, 'Ann', way];
    assert.deepEqual([row, value('A2'), value(`A${row}`)], expected);
    // The first undo takes back the entry, the second what hid the cell, and the selection returns
    // to row 2. Redoing the hiding must move it on again.
    session.undo();
    session.undo();
    assert.equal(session.selection.active.row, 2, way);
    session.redo();
    assert.equal(session.selection.active.row, row, way);
  }
  const { session, value } = await opened(names);
  setLinesHidden(session.editor, session.sheet, 'row', [{ from: 3, to: 3 }], true);
  // Here the row was hidden before it was selected, so the entry stays in A3 and isn't passed on
  // to a row that shows.
  session.selectCell(3, 1);
  await enter(session, 'Bert', 'stay');
  assert.deepEqual(
    [value('A3'), session.selection.active.row],
    ['Bert', 3],
    'somebody went there on purpose',
  );
  // Whoever selects the rest of the columns by keys sees the last ones.
  session.select({ ...selectedRange(parseRange('D1:XFD1')), focus: { row: 1, column: 16_384 } });
  // The focus on the last column, 16384, has scrolled the window to the far right. With everything
  // from D on hidden, that position shows nothing, so the window has to come back to columns A to
  // C.
  await edit(session, { op: 'hide_lines', at: 'D1:XFD1', axis: 'column', hidden: true });
  assert.ok(session.window().boxOf(parseRange('A1') as Range).x > 0, 'the list is in sight again');
});

test('a filter of the agent leaves rows in sight for somebody who stands below the list', async () => {
  const { session } = await opened(Object.fromEntries([1, 2, 3, 30, 40].map(row => [`A${row}`, `${row}`])));
  session.selectCell(42, 1);
  const inSight = () => session.window().boxOf(parseRange('A3') as Range).y > 0;
  assert.ok(!inSight());
  // The rows are named by `at`, so the hiding works without the selection, which stays in row 42.
  // Between rows 3 and 42 nothing is left showing, and both fit into the window together.
  await edit(session, { op: 'hide_lines', at: 'A4:A41', axis: 'row', hidden: true });
  assert.ok(inSight());
});

test('a custom view brings back what was selected and where the sheet was scrolled to, also from a file', async () => {
  let { session } = await opened();
  // The first row of the last span of shown rows stands for how far the sheet is scrolled.
  const first = () => [session.selection, session.window().rows.spans().at(-1)!.first] as const;
  session.select(selectedRange(parseRange('C40:D41') as Range));
  edit(session, { op: 'add_custom_view', name: 'Far' });
  const [{ ranges }, row] = first();
  for (const again of [false, true]) {
    // The second round goes through a saved and reopened file. That is a new session, so it needs
    // its window size again before the scroll position can be compared.
    if (again) session = openSession(saveWorkbook(session.book, session.opened));
    session.size = { width, height, scale: 1 };
    session.selectCell(1, 1);
    edit(session, { op: 'show_custom_view', name: 'Far' });
    assert.deepEqual([first()[0].ranges, first()[1]], [ranges, row]);
    session.undo();
    assert.deepEqual(session.selection.active, { row: 1, column: 1 });
  }
});

test('the selected cell is followed where others put rows or columns before it', async () => {
  const list = { A1: 'Fee', B1: '24', A2: 'Cake', B2: '=B1*2', A3: 'Total', B3: '=SUM(B1:B2)' };
  // Each case gives the cells selected in the old list, the list as others left it, and where the
  // selection should be then. C9 lies below the data: it moves when a row comes in before the
  // total, but not when something is added at the end. Where rows merely swap or nothing is left
  // to compare, the address stays.
  const cases: readonly (readonly [
    string,
    string,
    (cells: typeof list) => Record<string, string>,
    string,
  ])[] = [
    [
      'a row before it',
      'B3',
      () => ({ ...list, A2: 'New', A3: 'Cake', A4: 'Total', B4: '=SUM(B1:B3)' }),
      'B4',
    ],
    ['a row behind it', 'B2', () => ({ ...list, A3: 'New', A4: 'Total' }), 'B2'],
    ['a row before the last, below all', 'C9', () => ({ ...list, A3: 'New', A4: 'Total' }), 'C10'],
    ['more at the end, below all', 'C9', () => ({ ...list, A4: 'New' }), 'C9'],
    [
      'a column before it',
      'A2:B3',
      () => ({ B1: 'Fee', C1: '24', B2: 'Cake', C2: '=C1', B3: 'Total' }),
      'B2:C3',
    ],
    ['rows in another order', 'A2', () => ({ ...list, A1: 'Cake', A2: 'Fee' }), 'A2'],
    ['nothing any more', 'B3', () => ({}), 'B3'],
  ];
  for (const [what, selected, change, followed] of cases) {
    const { session } = await opened(list);
    session.select(selectedRange(parseRange(selected) as Range));
    const { session: theirs } = await opened(change(list));
    // The new session first takes over the old one's place in the sheet, and is then moved by
    // comparing its cells with the old ones. It was typed from scratch, so no record of inserted
    // rows or columns can help.
    theirs.takeWindow(session);
    theirs.followCells(session);
    assert.equal(theirs.selection.ranges.map(rangeText).join(), followed, what);
  }
});

test('whoever filters a list from its last row sees the rows that are left', async () => {
  const { session } = await opened({ A1: 'Name', A2: 'a', A3: 'b', A4: 'a', A5: 'c' });
  session.selectCell(5, 1);
  toggleFilter(session);
  await filterColumn(
    session,
    { row: 1, column: 1 },
    { kind: 'values', texts: ['a'], blanks: false, dates: [] },
  );
  // The active row 5 is filtered out and no row of the list shows below it, so the selection goes
  // up to the first row left, A2, instead of on into the empty rows.
  assert.deepEqual(session.selection.active, { row: 2, column: 1 });
});
