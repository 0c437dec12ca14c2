/*
 * Checks how formulas in one open workbook go on reading another one while that is changed,
 * undone, renamed or closed. All tests but one start from `opened`, which pairs a source session
 * with a reader session and returns helpers bound to both. The reader tells what it reads and how
 * far it has followed, the source answers with changes and values, and the reader takes them in.
 * Asking for shown values or formula texts runs such rounds, so the order of edits, undos and
 * readings is itself under test. The test of copied formulas reads a closed file and hands over
 * its bytes instead.
 */
import assert from 'node:assert/strict';
import { test } from 'node:test';
import { listNames, renameTable, saveName } from '#pages/sheet/formulas/names/name-actions.ts';
import { actions } from '#pages/sheet/worker/actions/actions.ts';
import { sheetFile } from '#test-support/office-file.ts';
import { openSession } from '#test-support/sheet-session.ts';
import { runRecord } from '#xlsx/edit/records/run-record.ts';
import { linkedBooks } from '#xlsx/read/linked-books.ts';
import { validationRules } from '#xlsx/validation/stored-rules.ts';

/** A workbook of accounts, and one that reads 3500 there. */
function opened(...formulas: readonly string[]) {
  const file = sheetFile({ Accounts: '<sheetData/>', Jan: '<sheetData/>', Feb: '<sheetData/>' });
  const source = openSession(file);
  const edit = (record: Parameters<typeof runRecord>[1]) => runRecord(source.editor, record);
  // The cells are filled after `file` was made, so the bytes given along with a formula hold empty
  // sheets. A reader that shows 3500 must have got it from the open session.
  edit({ op: 'set_cells', at: 'C3', values: [[2000], [3500], [50]] });
  const reader = openSession(sheetFile({ Here: '<sheetData/>' }));
  const follow = () => {
    // One round between the two sessions. `asOf` tells the source which changes this reader hasn't
    // heard of yet, and a link without an answer keeps what it had.
    for (const { link, reads, asOf } of actions.linkedFiles(reader)) {
      const answer = actions.answerReader(source, reads, asOf);
      if (answer) actions.followSource(reader, Number(link), answer);
    }
    return reader.sheet.cells;
  };
  // Entering moves the selection down, so the first formula stands in A1 and the next in A2. The
  // helpers below count on that when they read row `at + 1` of column 1.
  for (const text of formulas) {
    const links = [{ address: 'Rates.xlsx', bytes: file }];
    void actions.enter(reader, `=${text}`, 'down', { links });
    follow();
  }
  // A round runs before each cell is read, so two formulas mean two rounds per call. With a single
  // formula there is just one, which is why some tests call this twice.
  const shown = () => formulas.map((_, at) => follow().valueAt(at + 1, 1));
  const written = () => formulas.map((_, at) => follow().at(at + 1, 1)?.formula);
  return { source, reader, edit, shown, written };
}

test('a formula reads the same cells of another open workbook, whatever moves or is undone there', () => {
  const { source, reader, edit, shown, written } = opened(
    "'[Rates.xlsx]Accounts'!$C$4",
    'SUM([Rates.xlsx]Accounts!C3:C5)',
  );
  const as = (what: string, ...values: readonly unknown[]) => assert.deepEqual(shown(), values, what);
  as('as typed', 3500, 5550);
  // Two rows above the cells turn C4 into C6 and C3:C5 into C5:C7. The values stay, so the formula
  // texts have to be compared to see that the change was followed.
  edit({ op: 'insert_lines', axis: 'row', at: '2:3' });
  as('rows inserted above', 3500, 5550);
  assert.deepEqual(written(), ['[1]Accounts!$C$6', 'SUM([1]Accounts!C5:C7)']);
  assert.ok(reader.editor.hasUnsavedChanges);
  source.undo();
  as('undone', 3500, 5550);
  source.redo();
  // Row 6 now holds 3500. The single reference loses its cell, while the range shrinks and sums up
  // 2000 + 50 = 2050.
  edit({ op: 'delete_lines', axis: 'row', at: '6:6' });
  as('deleted', '#REF!', 2050);
  source.undo();
  as('the deletion undone', 3500, 5550);
  edit({ op: 'rename_sheet', sheet: 'Accounts', name: 'All accounts' });
  as('renamed', 3500, 5550);
  assert.equal(written()[0], "'[1]All accounts'!$C$6");
  source.undo();
  // The undone renaming can no longer be redone after this. C5 holds 2000 here, and 3500 and 50
  // move up, so the sum is 3550 while the first formula follows its cell to C5.
  edit({ op: 'delete_cells', at: 'C5', move: 'up' });
  as('another step in the place of the undone one', 3500, 3550);

  // What was undone here is older than the changes there.
  void actions.enter(reader, '7', 'down');
  // The first undo takes back the 7 and the second the SUM formula. The redo brings that formula
  // back as it was before the other workbook changed, so the changes it has missed must be applied
  // to it again.
  reader.undo();
  reader.undo();
  reader.redo();
  as('undone and redone here', 3500, 3550);
  // Both formulas are undone and the first is redone, which leaves the second cell empty: null.
  reader.undo();
  reader.undo();
  reader.redo();
  as('as it was before anything was followed', 3500, null);
});

test('a name or table of another open workbook says when it or its cells are gone there, until that is undone', () => {
  const { source, edit, shown } = opened('Rates.xlsx!Rate', 'SUM(Rates.xlsx!Stock[Amount])');
  edit({ op: 'define_name', name: 'Rate', refersTo: '=Accounts!$C$4' });
  edit({ op: 'set_cells', at: 'C2', values: [['Amount']] });
  // C2 is the heading, so Stock[Amount] covers C3:C5 and sums up to 5550.
  edit({ op: 'create_table', at: 'C2:C5', name: 'Stock' });
  assert.deepEqual(shown(), [3500, 5550]);
  edit({ op: 'delete_lines', axis: 'row', at: '2:5' });
  assert.deepEqual(shown(), ['#REF!', '#REF!']);
  source.undo();
  assert.deepEqual(shown(), [3500, 5550]);
  for (const end of [
    () => edit({ op: 'delete_lines', axis: 'row', at: '4:4' }),
    () => edit({ op: 'delete_name', name: 'Rate' }),
  ]) {
    end();
    // Just the first value is compared, as the second depends on the case: deleting row 4 also
    // takes 3500 out of the table, deleting the name leaves the table alone.
    assert.equal(shown()[0], '#REF!');
    source.undo();
    shown();
    assert.deepEqual(shown(), [3500, 5550]);
  }
});

test('names, tables and columns of another open workbook are read on when they are renamed there, and back', () => {
  const { source, edit, shown, written } = opened(
    'Rates.xlsx!Rate',
    '[Rates.xlsx]Jan!Rate',
    '[Rates.xlsx]Feb!Rate',
    'SUM(Rates.xlsx!Stock[[Amount]:[Amount]])',
  );
  edit({ op: 'set_cells', at: 'C2', values: [['Amount']] });
  edit({ op: 'create_table', at: 'C2:C5', name: 'Stock' });
  edit({ op: 'define_name', name: 'Rate', refersTo: '=Accounts!$C$4' });
  // Jan has a Rate of its own that hides the one of the workbook. Feb has none, so `Feb!Rate`
  // falls back to $C$4 and shows 3500, where Jan shows 7.
  edit({ op: 'define_name', name: 'Rate', refersTo: '=7', sheet: 'Jan', ofSheet: true });
  const values = [3500, 7, 3500, 5550];
  assert.deepEqual(shown(), values);
  const before = written();
  const [table] = listNames(source).tables;
  // These are functions so that each renaming runs on its own in the loop below, with a reading
  // after it. Each is one step in the source, and the undos further down count on that.
  const renames = [
    () => saveName(source, { name: 'Price', refersTo: '=Accounts!$C$4', comment: '' }, { name: 'Rate' }),
    () => renameTable(source, table!.table, 'Goods'),
    () => edit({ op: 'set_cells', at: 'C2', values: [['On hand']] }),
    () => edit({ op: 'rename_sheet', sheet: 'Jan', name: 'January' }),
  ];
  for (const rename of renames) {
    rename();
    assert.deepEqual(shown(), values);
  }
  // Feb!Rate has become Price because it meant the name of the workbook. The Rate of Jan keeps its
  // name, and just its sheet is called otherwise.
  assert.deepEqual(written(), [
    '[1]!Price',
    '[1]January!Rate',
    '[1]Feb!Price',
    'SUM([1]!Goods[[On hand]:[On hand]])',
  ]);
  for (const _ of renames) source.undo();
  assert.deepEqual([shown(), written()], [values, before]);
});

test('a formula goes on meaning the same cell when the other workbook was closed, saved or not', () => {
  for (const isSaved of [true, false]) {
    const { source, reader, edit, shown, written } = opened('[Rates.xlsx]Accounts!C4');
    // What counts as saved is the state before the rows are inserted. That leaves the source with
    // unsaved changes, and `answerReader` gives `ifDropped` just in that case.
    source.editor.markSaved(source.book);
    void actions.enter(reader, '7', 'down');
    edit({ op: 'insert_lines', axis: 'row', at: '2:3' });
    assert.deepEqual([shown(), written()], [[3500], ['[1]Accounts!C6']]);
    const [{ reads, asOf }] = actions.linkedFiles(reader) as [ReturnType<typeof actions.linkedFiles>[0]];
    const { ifDropped } = actions.answerReader(source, reads, asOf)!;
    // Dropping the changes leads the reader back from C6 to C4, where 3500 stands in the saved
    // file. If they were saved, C6 remains right and nothing is to be followed.
    if (!isSaved) actions.followSource(reader, 1, ifDropped!);
    // Reads the cells directly, since `shown` would ask the source again, and that one counts as
    // closed from here on.
    const now = () => [reader.sheet.cells.valueAt(1, 1), reader.sheet.cells.at(1, 1)?.formula];
    const expected = [3500, `[1]Accounts!${isSaved ? 'C6' : 'C4'}`];
    assert.deepEqual(now(), expected);
    actions.undo(reader);
    assert.deepEqual(now(), expected, 'what is undone here is older than that');
    actions.redo(reader);
    assert.deepEqual(now(), expected);
  }
});

test('formulas that moved here have their cells again once the deletion there is undone', () => {
  const { source, reader, edit, shown } = opened('[Rates.xlsx]Accounts!C4', '[Rates.xlsx]Accounts!C5');
  // The formulas stand in column B once a column is inserted, so `shown` is called for its rounds
  // and its result is ignored.
  const cells = () => {
    shown();
    shown();
    return [1, 2].map(row => reader.sheet.cells.valueAt(row, 2));
  };
  edit({ op: 'delete_lines', axis: 'row', at: '4:5' });
  assert.deepEqual(shown(), ['#REF!', '#REF!']);
  runRecord(reader.editor, { op: 'insert_lines', axis: 'column', at: 'A:A' });
  source.undo();
  assert.deepEqual(cells(), [3500, 50]);
  // Nothing is read between the renaming and the deletion, so one answer has to carry both
  // changes: Accounts becomes Old, and then Old is gone.
  edit({ op: 'rename_sheet', sheet: 'Accounts', name: 'Old' });
  edit({ op: 'delete_sheet', sheet: 'Old' });
  assert.deepEqual(cells(), ['#REF!', '#REF!']);
});

test('a range in another open workbook has its ends again once their deletion is undone there', () => {
  const { source, reader, edit, shown, written } = opened('SUM([Rates.xlsx]Accounts!C3:C5)');
  const range = '=[Rates.xlsx]Accounts!$C$3:$C$5';
  runRecord(reader.editor, { op: 'define_name', name: 'amounts', refersTo: range });
  runRecord(reader.editor, { op: 'set_validation', at: 'H1', type: 'list', first: range });
  // The rows are counted as they stand at each step. Without 2000 the sum is 3550, then 50 stands
  // in row 4 and its loss leaves 3500, and the last deletion takes the only cell left.
  const steps = [
    { deleted: '3:3', left: 3550 },
    { deleted: '4:4', left: 3500 },
    { deleted: '3:3', left: '#REF!' },
  ];
  for (const { deleted, left } of steps) {
    edit({ op: 'delete_lines', axis: 'row', at: deleted });
    assert.deepEqual(shown(), [left], `without row ${deleted}`);
  }
  for (const before of [3500, 3550, 5550]) {
    source.undo();
    // Formulas that changed ask once more.
    shown();
    assert.deepEqual(shown(), [before]);
  }
  assert.deepEqual(written(), ['SUM([1]Accounts!C3:C5)']);
  const [rule] = validationRules(reader.book, reader.sheet);
  // A name and a validation rule hold the range too, and their texts must find their way back just
  // like those in cells.
  const elsewhere = [reader.book.names[0]?.formula, rule?.formula1];
  assert.deepEqual(elsewhere, ['[1]Accounts!$C$3:$C$5', '[1]Accounts!$C$3:$C$5']);

  // A row within makes the range as long as it was.
  edit({ op: 'delete_lines', axis: 'row', at: '3:3' });
  assert.deepEqual(shown(), [3550]);
  // C3:C4 grows to C3:C5, the same text as at the start, but with a blank row between 3500 and 50.
  // The undos below show that the lost first row is still told apart from this one.
  edit({ op: 'insert_lines', axis: 'row', at: '4:4' });
  assert.deepEqual(written(), ['SUM([1]Accounts!C3:C5)']);
  for (const before of [3550, 5550]) {
    source.undo();
    shown();
    assert.deepEqual(shown(), [before]);
  }
});

test('a row that comes where one was deleted in another open workbook is another row', () => {
  const { source, edit, shown, written } = opened(
    '[Rates.xlsx]Accounts!C4',
    'SUM([Rates.xlsx]Accounts!C3:C5)',
  );
  edit({ op: 'delete_lines', axis: 'row', at: '4:5' });
  assert.deepEqual(shown(), ['#REF!', 2000]);
  edit({ op: 'insert_lines', axis: 'row', at: '4:5' });
  // The new cells stand where the deleted ones were, but 7 and 8 must not show up: the first
  // formula has lost its cell, and the range has shrunk to C3.
  edit({ op: 'set_cells', at: 'C4', values: [[7], [8]] });
  assert.deepEqual(shown(), ['#REF!', 2000]);
  for (let step = 0; step < 3; step++) source.undo();
  shown();
  assert.deepEqual(shown(), [3500, 5550]);
  assert.deepEqual(written(), ['[1]Accounts!C4', 'SUM([1]Accounts!C3:C5)']);
});

test('a lookup in another open workbook finds the cell blank that was emptied or moved away there', () => {
  const { source, edit, shown } = opened(
    'INDEX([Rates.xlsx]Accounts!C3:C5,2)',
    'SUM(INDEX([Rates.xlsx]Accounts!B3:C5,2,0))',
  );
  assert.deepEqual(shown(), [3500, 3500]);
  edit({ op: 'clear_cells', at: 'C4', what: 'contents' });
  assert.deepEqual(shown(), [0, 0]);
  source.undo();
  assert.deepEqual(shown(), [3500, 3500]);
});

test('OFFSET reads in another open workbook what stands now in the cells that it reaches', () => {
  const { source, edit, shown } = opened(
    '[Rates.xlsx]Accounts!C4',
    'OFFSET([Rates.xlsx]Accounts!C3,1,0)',
    'OFFSET([Rates.xlsx]Accounts!C3,MATCH(50,[Rates.xlsx]Accounts!C3:C5,0)-1,1)',
  );
  assert.deepEqual(shown(), [3500, 3500, 0]);
  edit({ op: 'insert_lines', axis: 'row', at: '4:4' });
  edit({ op: 'set_cells', at: 'C4', values: [[7]] });
  edit({ op: 'set_cells', at: 'D6', values: [[9]] });
  shown();
  // The plain reference has followed its cell to C5. OFFSET starts from C3, which hasn't moved,
  // and so finds the new 7 in C4. 50 is now fourth, which leads to D6 and its 9.
  assert.deepEqual(shown(), [3500, 7, 9]);
  for (let step = 0; step < 3; step++) source.undo();
  shown();
  assert.deepEqual(shown(), [3500, 3500, 0]);
});

test('a link goes along when the other workbook gets another file', () => {
  const { reader } = opened('[Rates.xlsx]Accounts!C4');
  // The address is given in its escaped form, and the name of the file is read back with a space.
  actions.followFile(reader, 1, 'Costs%202027.xlsx');
  assert.equal(linkedBooks(reader.book)[0]?.file, 'Costs 2027.xlsx');
  assert.ok(reader.editor.hasUnsavedChanges);
});

test('a workbook that sums up a list of another one hears of its new subtotals', () => {
  // Subtotals come into column C. A range of several rows there would count them twice; one in
  // column B isn't affected, and neither is a single cell.
  for (const [formula, expected] of [
    ['SUM([Rates.xlsx]Accounts!C3:C5)', true],
    ['SUM([Rates.xlsx]Accounts!B3:B5)', false],
    ['[Rates.xlsx]Accounts!C4', false],
  ] as const) {
    const { source, reader, edit } = opened(formula);
    edit({ op: 'set_cells', at: 'B2', values: [['Who', 'Sum'], ['a'], ['b'], ['b']] });
    const list = { top: 2, left: 2, bottom: 5, right: 3 };
    const sums = {
      by: 2,
      kind: 'sum',
      columns: [3],
      replaces: true,
      breaksPages: false,
      below: true,
    } as const;
    void actions.subtotal(source, list, sums);
    // The reader hasn't followed since the subtotals came, so the answer still has them among its
    // changes.
    const [{ reads, asOf }] = actions.linkedFiles(reader) as [ReturnType<typeof actions.linkedFiles>[0]];
    const { changes } = actions.answerReader(source, reads, asOf)!;
    assert.equal(actions.countingSubtotals(reader, 1, changes) !== undefined, expected, formula);
  }
});

test('copies of a formula read what they name of a closed workbook, and its file is asked for only then', () => {
  const rows = [1, 2, 4, 8].map(
    (value, at) => `<row r="${at + 2}"><c r="B${at + 2}"><v>${value}</v></c></row>`,
  );
  const file = sheetFile({ Prices: `<sheetData>${rows.join('')}</sheetData>` });
  const links = [{ address: 'Prices.xlsx', bytes: file }];
  const reader = openSession(sheetFile({ Here: '<sheetData/>' }));
  const edit = (record: Parameters<typeof runRecord>[1]) => runRecord(reader.editor, record);
  const shown = (...cells: readonly string[]) => cells.map(cell => reader.sheet.cells.get(cell)?.value);
  // Asking moves the point from which new formulas are counted. A second call without a change
  // between gives nothing, and a call whose result is dropped still matters.
  const asks = () => actions.filesOfCopied(reader).map(({ file }) => file);

  void actions.enter(reader, '=[Prices.xlsx]Prices!B2', 'right', { links });
  void actions.enter(reader, '=SUM([Prices.xlsx]Prices!B2:B3)', 'down', { links });
  assert.deepEqual(asks(), [], 'typed formulas have read it already');
  edit({ op: 'fill_cells', at: 'A1:B3', to: 'down' });
  // The first pass looks at the filled cells, the second at the same ones after the undo and redo
  // that end the first. The copies in column A read 2 and 4, those in column B sum up 2 + 4 and 4
  // + 8.
  for (const what of ['filled', 'undone and done again']) {
    assert.deepEqual(asks(), ['Prices.xlsx'], what);
    actions.completeLinks(reader, links);
    assert.deepEqual(shown('A1', 'A2', 'A3', 'B1', 'B2', 'B3'), [1, 2, 4, 3, 6, 12], what);
    assert.deepEqual(asks(), [], what);
    reader.undo();
    assert.deepEqual(asks(), []);
    reader.redo();
  }
  // The last redo has brought the copies back once more. This takes note of them, so that what
  // follows is judged by itself.
  asks();
  edit({ op: 'insert_lines', axis: 'row', at: '1:2' });
  edit({ op: 'set_cells', at: 'D1', values: [[7]] });
  assert.deepEqual(asks(), [], 'the same formulas elsewhere');
});

test('what another open workbook holds now has yet to be saved, and what it holds still has not', () => {
  const { source, reader, edit, shown } = opened(
    '[Rates.xlsx]Accounts!$C$4*2',
    'SUM([Rates.xlsx]Accounts!C3:D9)',
  );
  const { editor } = reader;
  shown();
  editor.markSaved(editor.book);
  assert.deepEqual([shown(), editor.hasUnsavedChanges], [[7000, 5550], false]);
  // SUM passes over text in a range, so no result here changes and there is nothing new to save.
  edit({ op: 'set_cells', at: 'D5', values: [['no number']] });
  assert.deepEqual([shown(), editor.hasUnsavedChanges], [[7000, 5550], false]);
  edit({ op: 'set_cells', at: 'C4', values: [[3000]] });
  // The values come first in the list because reading them is what makes the reader follow; the
  // flag must be looked at after that.
  assert.deepEqual([shown(), editor.hasUnsavedChanges], [[6000, 5050], true]);
  editor.markSaved(editor.book);
  source.undo();
  assert.deepEqual([shown(), editor.hasUnsavedChanges], [[7000, 5550], true]);
  editor.markSaved(editor.book);
  reader.options = { ...reader.options, readOnly: true };
  edit({ op: 'insert_lines', axis: 'row', at: '1:1' });
  // With the row inserted above, C5 is the cell that was C4. The results change as before, but a
  // reader that is read-only gets nothing to save.
  edit({ op: 'set_cells', at: 'C5', values: [[3000]] });
  assert.deepEqual([shown(), editor.hasUnsavedChanges], [[6000, 5050], false]);
});
