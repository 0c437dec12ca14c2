/*
 * Each test opens a session on a small sheet, selects cells, lets an action or an edit record
 * write to them, and then reads values, formulas, formats or the range of the table. They cover
 * what happens around an entry: tables that grow, formats taken over from the list above, totals
 * that stretch, and filtered rows that are passed over. The last ones are about text for a formula
 * being typed: ranges picked with the pointer, arguments, and parts calculated on their own. Steps
 * within a test build on each other, so their order matters.
 */
import assert from 'node:assert/strict';
import { test } from 'node:test';
import { selectedRange } from '#pages/sheet/selection/selection.ts';
import { type ActionName, actions } from '#pages/sheet/worker/actions/actions.ts';
import { Pointer } from '#pages/sheet/worker/pointer/pointer.ts';
import { runAction } from '#pages/sheet/worker/session/requests/run-action.ts';
import type { SheetSession } from '#pages/sheet/worker/session/sheet-session.ts';
import { contentTypes, relationships, sheetFile, sheetNamespaces } from '#test-support/office-file.ts';
import { openSession } from '#test-support/sheet-session.ts';
import { runRecord } from '#xlsx/edit/records/run-record.ts';
import { lastColumn, parseRange, rangeText } from '#xlsx/model/address.ts';
import { pickedText } from './typing.ts';

/** The table Stock in A1:B4. */
function opened(): SheetSession {
  const headers = '<c r="A1" t="str"><v>Item</v></c><c r="B1" t="str"><v>Twice</v></c>';
  // Each Item equals the number of its row, so a result tells which row was read. Column B stays
  // blank below its header.
  const rows = [2, 3, 4].map(row => `<row r="${row}"><c r="A${row}"><v>${row}</v></c></row>`).join('');
  // Three parts have to agree for the table to be found: the sheet names rId1, its relationships
  // lead from there to table1.xml, and the content types say what that is.
  const file = sheetFile(
    {
      Data: `<sheetData><row r="1">${headers}</row>${rows}</sheetData><tableParts count="1"><tablePart r:id="rId1"/></tableParts>`,
    },
    {
      '[Content_Types].xml': contentTypes({
        'xl/workbook.xml': 'spreadsheetml.sheet.main',
        'xl/worksheets/sheet1.xml': 'spreadsheetml.worksheet',
        'xl/tables/table1.xml': 'spreadsheetml.table',
      }),
      'xl/worksheets/_rels/sheet1.xml.rels': relationships({ rId1: ['table', '../tables/table1.xml'] }),
      'xl/tables/table1.xml': `<table ${sheetNamespaces} id="1" name="Stock" displayName="Stock" ref="A1:B4"><tableColumns count="2"><tableColumn id="1" name="Item"/><tableColumn id="2" name="Twice"/></tableColumns></table>`,
    },
  );
  const session = openSession(file);
  session.size = { width: 700, height: 420, scale: 1 };
  return session;
}

test('whatever way a formula comes into a table, its columns are stored with the name of the table', async () => {
  const session = opened();
  const select = (range: string) => session.select(selectedRange(parseRange(range)), true);
  const formulas = (...cells: string[]) => cells.map(cell => session.sheet.cells.get(cell)?.formula);
  const full = 'Stock[[#This Row],[Item]]';

  select('B2:C3');
  await actions.edit(session, { op: 'enter_in_all', text: '=[@Item]*A2' });
  // A2 is relative and moves with each cell: a row down it is A3, and a column further right B3.
  // The reference to Item stays the same in all three.
  assert.deepEqual(formulas('B2', 'B3', 'C3'), [`${full}*A2`, `${full}*A3`, `${full}*B3`]);

  select('B4');
  // The formula of B3 comes as it is, still with A3, and in the short form that can be written
  // inside the table.
  assert.equal(actions.textAbove(session, 'input'), '=[@Item]*A3');
  await actions.paste(session, '=[@Item]+1');
  assert.deepEqual(formulas('B4'), [`${full}+1`]);
  const found = [{ sheet: session.sheet.id, row: 4, column: 2 }];
  const query = {
    text: '+1',
    matchCase: false,
    wholeWords: false,
    wholeCell: false,
    allSheets: false,
    shownOnly: false,
    byColumns: false,
  };
  // The search text is +1 and the replacement uses the short form, yet the cell must end up with
  // the full one. The result counts the one replacement in B4.
  assert.equal(await actions.replace(session, query, '+[@Item]', found), 1);
  assert.deepEqual(formulas('B4'), [`${full}+${full}`]);
  // Item is 4 in row 4, where the selection still is, so 4 + 1.
  assert.equal(actions.previewFormula(session, '[@Item]+1'), '5');
  select('C4');
  // C4 lies outside the table, so here the text has to name Stock.
  assert.equal(actions.textAbove(session, 'input'), '=Stock[@Item]*B3');
});

test('a table takes in the rows that are pasted below it, and leaves totals outside', async () => {
  // Anything right below makes the table longer, even if the paste starts inside it or leaves the
  // first cell blank. In the third case only column B belongs to the table, so it gains a row but
  // no column. Sums over the rows above stay outside, as does A6, which a blank row parts from the
  // table.
  const cases = [
    ['A5', '5', 'A1:B5'],
    ['A4', '4\n5\n6', 'A1:B6'],
    ['B5', '5\tbeside', 'A1:B5'],
    ['A5', '\t5\n6', 'A1:B6'],
    ['A5', '5\t=Stock[@Item]*2', 'A1:B5'],
    ['A5', '=SUM(A2:A4)', 'A1:B4'],
    ['A5', 'Total\t=SUM(B2:B4)', 'A1:B4'],
    ['A6', '5', 'A1:B4'],
  ] as const;
  for (const [at, text, range] of cases) {
    const session = opened();
    session.selectCell(2, 2);
    // Gives column B a formula before the rows arrive, so that a pasted value there can be told
    // from a calculated one.
    await actions.paste(session, '=[@Item]*2');
    session.select(selectedRange(parseRange(at)), true);
    await actions.paste(session, text);
    assert.equal(rangeText(session.sheet.tables[0]!.range), range, text);
    // The pasted 5 must win over the formula of the column, which would come to 0 beside a blank
    // A5.
    if (text.startsWith('\t')) assert.equal(session.sheet.cells.valueAt(5, 2), 5);
  }
});

test('codes that go on with a table’s column of texts keep their zeros', async () => {
  const session = opened();
  const select = (at: string) => session.select(selectedRange(parseRange(at)), true);
  // The text format is what makes 00261 a code; read as a number it would be 261.
  runRecord(session.editor, { op: 'format_cells', at: 'A2:A4', numberFormat: '@' });
  select('A5');
  await actions.enter(session, '00261', 'down');
  // Entering moved the selection down to A6, so these two codes land in A6 and A7.
  await actions.paste(session, '00262\n00263');
  const codes = ['A5', 'A6', 'A7'].map(at => session.sheet.cells.get(at)?.value);
  assert.deepEqual(
    [...codes, rangeText(session.sheet.tables[0]!.range)],
    ['00261', '00262', '00263', 'A1:B7'],
  );
});

test('an entry right below a list looks like the list', async () => {
  const session = openSession(sheetFile({ A: '<sheetData/>' }));
  session.selectCell(1, 1);
  // Columns A and C hold numbers, B texts and D dates. C gets no format of its own below, which
  // makes it the case where there is nothing to take over.
  await actions.paste(session, '4\tx\t7\t3/5/2026\n5\ty\t8\t3/6/2026\n6\tz\t9\t3/7/2026');
  const format = (at: string, numberFormat: string) =>
    runRecord(session.editor, { op: 'format_cells', at, numberFormat });
  format('A1:A3', '0.00"€"');
  format('B1:B3', '@');
  runRecord(session.editor, { op: 'format_cells', at: 'B1:B3', font: { bold: true } });
  format('D1:D3', 'dd.mm.yyyy');
  // A format is taken over where the entry is of the list's kind: 6.8 becomes an amount and 007 a
  // bold text. A date below amounts keeps its own format, and so does 5% below plain numbers.
  // 46113 is the serial number of April 1, 2026.
  const cases = [
    ['A4', '6.8', 6.8, '0.00"€"', false],
    ['A5', '4/1/2026', 46113, 'm/d/yyyy', false],
    ['A6', '7', 7, 'General', false],
    ['B4', '007', '007', '@', true],
    ['C4', '5%', 0.05, '0%', false],
    ['D4', '4/1/2026', 46113, 'dd.mm.yyyy', false],
    ['D5', 'late', 'late', 'General', false],
  ] as const;
  // All cases share one session, so their order counts: A6 stands below the date in A5 and D5
  // below the one in D4.
  for (const [at, text, ...expected] of cases) {
    session.select(selectedRange(parseRange(at)), true);
    await actions.enter(session, text, 'down');
    const { value, style } = session.sheet.cells.get(at)!;
    assert.deepEqual([value, style.numberFormat, style.font.bold ?? false], expected, at);
  }
});

test('text pasted into a filtered list goes into the rows that are seen', async () => {
  const session = opened();
  // Row 3 holds the 3 and is hidden by this.
  runRecord(session.editor, { op: 'filter_rows', at: 'A1:B4', column: 'A', texts: ['2', '4'] });
  session.selectCell(2, 2);
  await actions.paste(session, 'x\ty\nz');
  const { cells } = session.sheet;
  // The second line of the text skips hidden row 3 and lands in row 4, and nothing is written
  // unseen.
  assert.deepEqual([cells.valueAt(2, 2), cells.valueAt(3, 2), cells.valueAt(4, 2)], ['x', null, 'z']);
});

test('a total takes in a number that is typed into a new line above it', () => {
  const session = openSession(sheetFile({ A: '<sheetData/>' }));
  const run = (name: ActionName, ...args: readonly unknown[]) => runAction(session, name, args);
  // Column B from the first inserted row to the second total.
  const formulas = () => [6, 7, 8, 9].map(row => session.sheet.cells.at(row, 2)?.formula ?? null);
  session.selectCell(1, 2);
  run('paste', 'Amount\n1\n2\n3\n4\n=SUM(B2:B5)\n=MAX(B$2:B$5)-SUM(A2:A5)');
  // Two whole rows are inserted above the totals, which move from rows 6 and 7 to 8 and 9.
  session.select(selectedRange({ top: 6, bottom: 7, left: 1, right: lastColumn }), true);
  run('insertHere');
  const type = (row: number, column: number, text: string) => {
    session.selectCell(row, column);
    run('enter', text, 'down');
  };
  // A text, a cleared cell and a number in another column must leave both totals as they are.
  type(6, 2, 'five');
  type(6, 2, '');
  type(6, 1, '7');
  assert.deepEqual(formulas(), [null, null, 'SUM(B2:B5)', 'MAX(B$2:B$5)-SUM(A2:A5)'], 'nothing of theirs');
  // Each number joins the one above it, so row 6 has to be filled before row 7. Dollar signs stay,
  // and the second total stretches both of its ranges alike.
  type(6, 2, '5');
  type(7, 2, '6');
  assert.deepEqual(formulas(), [null, null, 'SUM(B2:B7)', 'MAX(B$2:B$7)-SUM(A2:A7)']);
  // 1 + 2 + 3 + 4 + 5 + 6.
  assert.equal(session.sheet.cells.valueAt(8, 2), 21);
  // A single undo takes back both the 6 and the longer range, and leaves the total as it was after
  // the 5.
  session.undo();
  assert.deepEqual([session.sheet.cells.valueAt(7, 2), formulas()[2]], [null, 'SUM(B2:B6)'], 'one step');
  run('redo');
  // Repeating must apply to the entry. If it inserted rows again, the totals would move down and
  // row 8 would no longer hold this formula.
  run('repeat');
  assert.equal(formulas()[2], 'SUM(B2:B7)', 'no more lines are inserted');
});

test('a total takes in a new line above it, however its cells are filled', async () => {
  /** Copies the line above the new one, and goes there. */
  const withCopy = (session: SheetSession) => {
    session.select(selectedRange(parseRange('A3:B3')));
    actions.copySelection(session);
    session.selectCell(4, 1);
    return session;
  };
  const values = { part: 'values', operation: 'none', skipBlanks: false, transpose: false } as const;
  // Every way puts 2 and 20 into row 4, between the list and its totals in row 5.
  const ways: readonly (readonly [string, (session: SheetSession) => unknown])[] = [
    ['Fill Down', session => runRecord(session.editor, { op: 'fill_cells', at: 'A3:B4', to: 'down' })],
    ['Paste', session => actions.pasteOwn(withCopy(session))],
    ['Paste Values', session => actions.pastePart(withCopy(session), values)],
    ['text of another program', session => actions.paste(withCopy(session), '2\t20')],
    [
      'Insert Copied Cells',
      session => {
        // Inserting brings its own row, so the blank one goes first. The totals move up to row 4
        // and are pushed back to row 5.
        runRecord(session.editor, { op: 'delete_lines', at: '4:4', axis: 'row' });
        return actions.insertCopied(withCopy(session), 'down');
      },
    ],
  ];
  for (const [name, fill] of ways) {
    const session = openSession(sheetFile({ A: '<sheetData/>' }));
    session.selectCell(1, 1);
    await actions.paste(session, 'Hours\tAmount\n1\t=A2*10\n2\t=A3*10\n\t\n=SUM(A2:A3)\t=SUM(B2:B3)');
    await fill(session);
    const { cells } = session.sheet;
    // 1 + 2 + 2 hours and 10 + 20 + 20; with the old ranges it would be 3 and 30.
    assert.deepEqual([cells.valueAt(5, 1), cells.valueAt(5, 2)], [5, 50], name);
  }
});

test('amounts and codes that come right below a list look like it, however they come', async () => {
  const values = { part: 'values', operation: 'none', skipBlanks: false, transpose: false } as const;
  const ways: readonly (readonly [string, (session: SheetSession) => unknown])[] = [
    ['text of another program', session => actions.paste(session, '007\t50\n008\t60')],
    [
      'Paste Values',
      session => {
        // Only values are pasted, so the format 0.00 in column B can't come from E1:E2, which
        // don't have it.
        session.select(selectedRange(parseRange('D1:E2')));
        actions.copySelection(session);
        session.selectCell(6, 1);
        return actions.pastePart(session, values);
      },
    ],
    [
      'the agent',
      ({ editor }) =>
        runRecord(editor, {
          op: 'set_cells',
          at: 'A6',
          values: [
            ['007', 50],
            ['008', 60],
          ],
        }),
    ],
  ];
  for (const [name, write] of ways) {
    const session = openSession(sheetFile({ A: '<sheetData/>' }));
    // Has to come before the paste, or 007 and the other codes would be read as numbers and lose
    // their zeros.
    for (const columns of ['A2:A5', 'D1:D2'])
      runRecord(session.editor, { op: 'format_cells', at: columns, numberFormat: '@' });
    runRecord(session.editor, { op: 'format_cells', at: 'B2:B5', numberFormat: '0.00' });
    session.selectCell(1, 1);
    // The list fills A1:B5, and the source for the copy stands apart from it in D1:E2.
    await actions.paste(session, 'Code\tSum\t\t007\t50\n001\t1\t\t008\t60\n002\t2\n003\t3\n004\t4');
    session.selectCell(6, 1);
    await write(session);
    const shown = ['A6', 'B6', 'A7', 'B7'].map(address => {
      const cell = session.sheet.cells.get(address);
      return [cell?.value, cell?.style.numberFormat];
    });
    const expected = [
      ['007', '@'],
      [50, '0.00'],
      ['008', '@'],
      [60, '0.00'],
    ];
    assert.deepEqual(shown, expected, name);
  }
});

test('a total takes in the cells that are pulled into a new column before it', () => {
  const session = openSession(sheetFile({ A: '<sheetData/>' }));
  session.size = { width: 900, height: 420, scale: 1 };
  session.selectCell(1, 1);
  // The first two totals end at column B, right beside the new column. The third sums A3 alone and
  // must stay as it is.
  const rows = ['1\t2\t\t=SUM(A1:B1)', '=A1*2\t=B1*2\t\t=SUM(A2:B2)', '=A1+7\t=B1*3\t\t=SUM(A3:A3)'];
  runAction(session, 'paste', [rows.join('\n')]);
  session.select(selectedRange(parseRange('B1:B3')));
  const pointer = new Pointer(session);
  const { x, y, width, height } = session.window().boxOf(parseRange('B1:B3'));
  const at = { shift: false, control: false, clicks: 1 };
  // The lower right corner of the selection is where it can be pulled to fill further cells.
  pointer.down({ ...at, x: x + width, y: y + height });
  // Half a column to the right ends in column C, and 5 pixels up keeps the pointer within row 3.
  pointer.move({ ...at, x: x + width * 1.5, y: y + height - 5 });
  // Nothing waits for the result, so the cells must be written before this call returns.
  void pointer.up();
  const { cells } = session.sheet;
  // B2 and B3 refer to B1, so their copies follow C1: 2 * 2 is 4 and 2 * 3 is 6.
  assert.deepEqual(
    [1, 2, 3].map(row => [cells.valueAt(row, 3), cells.at(row, 4)?.formula]),
    [
      [2, 'SUM(A1:C1)'],
      [4, 'SUM(A2:C2)'],
      [6, 'SUM(A3:A3)'],
    ],
  );
});

test('with Shift, a formula takes all cells from the one that was clicked before', () => {
  const session = openSession(sheetFile({ A: '<sheetData/>' }));
  session.size = { width: 900, height: 420, scale: 1 };
  actions.beginTyping(session);
  const pointer = new Pointer(session);
  const click = (address: string, shift: boolean) => {
    const { x, y } = session.window().boxOf(parseRange(address));
    // While a formula is typed, a press with picks hands back the range instead of just moving the
    // selection.
    const { picked } = pointer.down({ x: x + 9, y: y + 9, shift, control: false, clicks: 1, picks: true });
    void pointer.up();
    return picked && rangeText(picked);
  };
  // The clicks run in this order, and F2 stays the fixed corner for both with Shift: D4 spans
  // D2:F4, not a range from F9. C3 without Shift starts anew.
  assert.deepEqual(
    [click('F2', false), click('F9', true), click('D4', true), click('C3', false)],
    ['F2', 'F2:F9', 'D2:F4', 'C3'],
  );
});

test('pointed at, cells of a table are called by its columns where these are meant', () => {
  const session = opened();
  const pointed = (from: string, range: string) => {
    // The same range is named differently depending on the cell that holds the formula, so that
    // one is selected first.
    session.select(selectedRange(parseRange(from)), true);
    actions.beginTyping(session);
    const text = pickedText(session, parseRange(range));
    actions.stopTyping(session);
    return text;
  };
  // The short name needs the same row or all rows of the column, and Stock comes in front outside
  // the table. A2 seen from B3, a part of a column, or a range with the headers is none of these
  // and stays an address.
  const cases = [
    ['B3', 'A3', '[@Item]'],
    ['B3', 'A2', 'A2'],
    ['B3', 'A2:A4', '[Item]'],
    ['D3', 'A3', 'Stock[@Item]'],
    ['D8', 'A2:A4', 'Stock[Item]'],
    ['D8', 'A2:B4', 'Stock'],
    ['D8', 'A1:B4', 'A1:B4'],
    ['D8', 'A2:A3', 'A2:A3'],
  ] as const;
  assert.deepEqual(
    cases.map(([from, range]) => pointed(from, range)),
    cases.map(([, , text]) => text),
  );
});

test('words and conditions are texts as arguments of a function, names and cells are not', () => {
  const session = openSession(sheetFile({ One: '<sheetData/>' }));
  // This name is what sets Rate apart from a word such as pear; rate*2 shows that case doesn't
  // matter.
  runRecord(session.editor, { op: 'define_name', name: 'Rate', refersTo: '=One!$A$2' });
  const texts = ['pear', 'New York', '>5', 'a*', 'Rate', 'rate*2', '=B2:B9', 'SUM(', '"x"', '5%', ''];
  // Stands in the order of the texts above. A leading equals sign is dropped, and what is already
  // quoted, unfinished or empty stays as it is.
  const read = ['"pear"', '"New York"', '">5"', '"a*"', 'Rate', 'rate*2', 'B2:B9', 'SUM(', '"x"', '5%', ''];
  assert.deepEqual(
    texts.map(text => actions.readArgument(session, text)),
    read,
  );
});

test('F9 shows what a part of a formula comes to, as the formula may go on with it', () => {
  const cells = '<row r="1"><c r="A1"><v>0.1</v></c><c r="B1"><v>2</v></c></row>';
  const session = openSession(sheetFile({ One: `<sheetData>${cells}</sheetData>` }));
  // Parts are read and results written in German: SUMME, WAHR and a decimal comma.
  session.writeAs({ locale: 'de-DE', formulaLanguage: 'de' });
  // Results come as text that fits into the formula: texts keep their quotes, and in an array a
  // dot parts the columns, as the comma is taken by decimals. A blank cell counts as 0, an error
  // is a result too, and a part that breaks off gives nothing.
  assert.deepEqual(
    ['=SUMME(A1:B1)', 'A1:B1', 'A1/3', '"a"&B1', 'B1>1', 'Z9', 'A1+', 'Z9/0'].map(part =>
      actions.calculatedPart(session, part),
    ),
    ['2,1', '{0,1.2}', '0,0333333333333333', '"a2"', 'WAHR', '0', undefined, '#DIV/0!'],
  );
});
