/*
 * Builds small workbooks, makes tables in them, edits around them and checks that table ranges,
 * column names, formulas, totals, filters and formats still agree. Edits mostly run as records
 * through runRecord; setInput and functions wrapped in transact drive the lower-level paths. State
 * lives in the editor, whose book is read afresh after an edit, so the steps in a test build on
 * each other and their order matters. Results are mostly read from the first sheet, as formula
 * text where the wording counts and as calculated values where the outcome counts.
 */
import assert from 'node:assert/strict';
import { test } from 'node:test';
import { finished } from '#core/bytes/paced.ts';
import { sheetFile } from '#test-support/office-file.ts';
import { liveWatches, withWatched } from '#xlsx/calculation/audit/watched-cells.ts';
import { setInput } from '#xlsx/edit/cells/enter.ts';
import { copiedCells } from '#xlsx/edit/clipboard/copied-cells.ts';
import { insertingCopied } from '#xlsx/edit/clipboard/insert-cells.ts';
import { fillingCells } from '#xlsx/edit/data/series/fill.ts';
import type { FillWay } from '#xlsx/edit/data/series/fill-series.ts';
import { deleteLines } from '#xlsx/edit/lines/shift-lines.ts';
import { runRecord } from '#xlsx/edit/records/run-record.ts';
import { WorkbookEditor } from '#xlsx/edit/workbook-editor.ts';
import { sheetFilter, tableFilter } from '#xlsx/filters/filter-place.ts';
import { lastRow, parseRange, position, rangeText } from '#xlsx/model/address.ts';
import { sheetRowHidden } from '#xlsx/model/sheet.ts';
import { parseXlsx } from '#xlsx/read/workbook.ts';
import { validationRules } from '#xlsx/validation/stored-rules.ts';
import { calculateColumn, columnsToCalculate } from './column-formula.ts';
import { addTableRow, growTable, growthFor } from './grow-table.ts';

/**
 * The cells are written from A1 by a set_cells record, so strings that begin with "=" become
 * formulas. The locale settles how typed dates are read: here 1/31/2026 is month first. The second
 * sheet stays empty for formulas that must lie outside the edited rows.
 */
function editorWith(values: readonly (readonly (string | number | null)[])[]): WorkbookEditor {
  const editor = new WorkbookEditor(parseXlsx(sheetFile({ One: '<sheetData/>', Two: '<sheetData/>' })), {
    locale: 'en-US',
  });
  runRecord(editor, { op: 'set_cells', at: 'A1', values });
  return editor;
}

/**
 * Gives a formula as text with its "=", not its result, and null for a cell that doesn't exist.
 * Tests that need the calculated value read it from the cell instead.
 */
const shown = (editor: WorkbookEditor, at: string) => {
  const { row, column } = position(at);
  const cell = editor.book.sheets[0]!.cells.at(row, column);
  return cell?.formula === undefined ? (cell?.value ?? null) : `=${cell.formula}`;
};

test('a formula that is dragged sideways goes on with the next columns of a table', () => {
  // The columns run Town, 2024, 2025, It's. One step to the right turns 2024 into 2025 and 2025
  // into It's, whose apostrophe is doubled inside brackets, and after the last column it starts
  // again at Town. A column written as a span, [[Town]:[Town]], stays fixed, and so does
  // [#Totals], which names no column. With the way "copy" the names stay, too.
  const cases: readonly (readonly [formula: string, next: string, way?: FillWay])[] = [
    ['SUM(Budget[2024])', 'SUM(Budget[2025])'],
    ['SUM(budget[[#Totals],[2025]])', "SUM(budget[[#Totals],[It''s]])"],
    ["SUM(Budget[It''s])", 'SUM(Budget[Town])'],
    [
      'SUMIFS(Budget[2024],Budget[[Town]:[Town]],$A$9)+Budget[#Totals]',
      'SUMIFS(Budget[2025],Budget[[Town]:[Town]],$A$9)+Budget[#Totals]',
    ],
    ['SUM(Budget[2024])*C$1', 'SUM(Budget[2025])*D$1'],
    ['SUMIFS(Budget[2025],Budget[2024],C$1)', 'SUMIFS(Budget[2025],Budget[2024],D$1)'],
    ['SUM(Budget[2024])', 'SUM(Budget[2024])', 'copy'],
  ];
  for (const [formula, next, way] of cases) {
    const editor = editorWith([
      ['Town', 2024, 2025, "It's"],
      ['a', 1, 2, 3],
    ]);
    runRecord(editor, { op: 'create_table', at: 'A1:D2', name: 'Budget' });
    // The numbers are sheet, row and column, counted from one: row 9, column 7 is G9. The formula
    // lies well away from the table in A1:D2, so only its references matter.
    setInput(editor, 1, 9, 7, `=${formula}`);
    // The target range includes its source G9, which leaves H9 as the one cell to be filled.
    const fill = fillingCells(editor, 1, parseRange('G9'), parseRange('G9:H9'), way);
    editor.transact('Fill', () => finished(fill));
    assert.equal(shown(editor, 'H9'), `=${next}`);
  }
});

test('what can’t become a table is refused, and headers are made to differ', () => {
  const editor = editorWith([
    ['Name', 'name', 2024],
    ['a', 'b', 1],
  ]);
  runRecord(editor, { op: 'create_table', at: 'A1:C2' });
  // Column names must differ without regard to case, so "name" after "Name" becomes "name2". The
  // number 2024 becomes the text "2024", as names are strings.
  assert.deepEqual(editor.book.sheets[0]!.tables[0]!.columns, ['Name', 'name2', '2024']);
  // These records only run in the loop further down, after K2 and K6:L8 have been filled. AB12
  // can't be a name because it reads as a cell address. The table made first was given no name,
  // yet "table1" is already taken by it.
  const refused = [
    [{ op: 'create_table', at: 'C2:D9' }, /overlap another table/],
    [{ op: 'create_table', at: 'F1:G9', name: 'table1' }, /already exists/],
    [{ op: 'change_table', at: 'A1', name: 'AB12' }, /not valid/],
    [{ op: 'change_table', at: 'A1', name: 'two words' }, /not valid/],
    [{ op: 'resize_table', at: 'A1', range: 'A2:C9' }, /keeps its header row/],
    [{ op: 'resize_table', at: 'A1', range: 'A1:K2' }, /fill several cells/],
    [{ op: 'total_table_column', at: 'A2', function: 'sum' }, /no total row/],
    [{ op: 'create_data_table', at: 'B1:C3', columnInput: 'F9' }, /can’t lie in a table/],
    [{ op: 'enter_array', at: 'C1:D3', text: '=K1:K3*2' }, /can’t lie in a table/],
    [{ op: 'create_table', at: 'K1:L3' }, /fill several cells/],
    [{ op: 'create_table', at: 'K5:L8' }, /fill several cells/],
  ] as const;
  // Row 2, column 11 is K2, so the two results fill K2:K3. That is what A1:K2 and K1:L3 run into,
  // while K5:L8 meets the data table made next.
  setInput(editor, 1, 2, 11, '=SEQUENCE(2)');
  runRecord(editor, { op: 'create_data_table', at: 'K6:L8', columnInput: 'N1' });
  const before = editor.book;
  for (const [record, message] of refused) assert.throws(() => runRecord(editor, record), { message });
  // Compares by identity: a refused record must leave the very same book object, not merely an
  // equal one, so nothing of a failed edit remains.
  assert.equal(editor.book, before);
  // The merged cells lie just below the table in A1:C2. Growing it by a row takes them in, and the
  // merge has to go.
  runRecord(editor, { op: 'merge_cells', at: 'A3:B3', how: 'plain' });
  runRecord(editor, { op: 'resize_table', at: 'A1', range: 'A1:C3' });
  assert.equal(editor.book.sheets[0]!.merges.length, 0);
  // A formula for one cell is none of them, however it was entered.
  runRecord(editor, { op: 'enter_array', at: 'F2', text: '=SUM(C2:C9*2)' });
  // Only F1 is given; the range is found from the neighbouring cells and takes in the formula in
  // F2.
  runRecord(editor, { op: 'create_table', at: 'F1' });
  assert.equal(rangeText(editor.book.sheets[0]!.tables[1]!.range), 'F1:F2');
});

test('headings that the agent writes beside those of a table give it columns, which calculate', () => {
  const perUnit = '=[@Price]/[@Count]';
  // Each case gives the range expected in the end, then the writes in order. The table starts as
  // A1:B3. Headings alone or with a formula below widen it, to D3 for two headings and to C3 for
  // one. The last two writes, a small list of constants and a label with a number beside it, leave
  // it as it was.
  const cases: readonly (readonly [
    range: string,
    ...writes: (readonly [string, readonly (string | number)[][]])[],
  ])[] = [
    ['A1:D3', ['C1', [['Each', 'Note']]], ['C2', [[perUnit]]]],
    ['A1:C3', ['C1', [['Each'], [perUnit]]]],
    [
      'A1:B3',
      [
        'C1',
        [
          ['Town', 'Count'],
          ['Bonn', 3],
        ],
      ],
    ],
    ['A1:B3', ['C1', [['Rate', 0.19]]]],
  ];
  for (const [range, ...writes] of cases) {
    const editor = editorWith([
      ['Price', 'Count'],
      [6, 3],
      [8, 4],
    ]);
    runRecord(editor, { op: 'create_table', at: 'A1:B3', name: 'Stock' });
    for (const [at, values] of writes) runRecord(editor, { op: 'set_cells', at, values });
    assert.equal(rangeText(editor.book.sheets[0]!.tables[0]!.range), range);
    if (range !== 'A1:B3')
      assert.equal(shown(editor, 'C3'), '=Stock[[#This Row],[Price]]/Stock[[#This Row],[Count]]');
  }
});

test('formulas follow a table that is renamed, loses a column, and becomes plain cells', () => {
  const editor = editorWith([
    ['Item', 'Price', 'Count', 'All'],
    ['pen', 2, 3, null],
    ['ink', 5, 4, null],
  ]);
  runRecord(editor, { op: 'create_table', at: 'A1:D3', name: 'Stock' });
  runRecord(editor, { op: 'set_cells', at: 'D2', values: [['=[@Price]*[@Count]'], ['=[@Price]*[@Count]']] });
  runRecord(editor, {
    op: 'set_cells',
    at: 'F1',
    values: [['=SUM(Stock[All])', '=COUNTA(Stock)', '=SUM(Stock[Count])']],
  });
  // Renames and adds the total row in one record. F1 must follow the new name, and the total that
  // comes in D4 must use it already.
  runRecord(editor, { op: 'change_table', at: 'A1', name: 'Shelf', totalRow: true });
  assert.equal(shown(editor, 'F1'), '=SUM(Shelf[All])');
  assert.equal(shown(editor, 'D4'), '=SUBTOTAL(109,Shelf[All])');
  runRecord(editor, { op: 'convert_table', at: 'A1' });
  assert.equal(shown(editor, 'D3'), '=$B3*$C3');
  // A table's bare name means its data rows. The headers in row 1 and the totals in row 4
  // therefore stay out of $A$2:$D$3.
  assert.equal(shown(editor, 'G1'), '=COUNTA($A$2:$D$3)');
  runRecord(editor, { op: 'create_table', at: 'A1:D3', name: 'Again' });
  runRecord(editor, { op: 'set_cells', at: 'H1', values: [['=SUM(Again[All])']] });
  // Leaves out column D, which holds All. The formula in H1 names it and has nothing left to point
  // to, so it must show an error and not some neighbouring column.
  runRecord(editor, { op: 'resize_table', at: 'A1', range: 'A1:C3' });
  assert.match(String(shown(editor, 'H1')), /#REF!/);
});

test('a column that is cut and inserted elsewhere in its list keeps what names it, its total and its filter', () => {
  const list = [
    ['Net', 'Town', 'Gross'],
    [1, 'a', '=A2*2'],
    [5, 'b', '=A3*2'],
  ];
  const whole = `A1:A${lastRow}`;
  // A4 is the total row, so A1:A4 is exactly the table's column, and the other cut takes the whole
  // sheet column. The plain list is only tried with the latter.
  for (const [isTable, cut] of [
    [true, 'A1:A4'],
    [true, whole],
    [false, whole],
  ] as const) {
    const editor = editorWith(list);
    if (isTable) {
      runRecord(editor, { op: 'create_table', at: 'A1:C3', name: 'Sales' });
      runRecord(editor, { op: 'change_table', at: 'A1', totalRow: true });
      runRecord(editor, { op: 'total_table_column', at: 'A2', function: 'sum' });
    }
    // Stands in H1, outside the list, and has to find Net again after the move.
    setInput(editor, 1, 1, 8, isTable ? '=SUM(Sales[Net])' : '=SUM(A2:A3)');
    runRecord(editor, { op: 'filter_rows', at: 'A1:C3', column: 'A', texts: ['5'] });
    const copied = copiedCells(editor.book, editor.book.sheets[0]!, [parseRange(cut)], true);
    // Net leaves A and is inserted before Gross, so the order becomes Town, Net, Gross and Net
    // ends up in B.
    editor.transact('Move', () => finished(insertingCopied(editor, 1, position('C1'), copied, 'right')));
    const [sheet] = editor.book.sheets;
    const filter = isTable ? tableFilter(editor.book, sheet!.tables[0]!) : sheetFilter(editor.book, sheet!);
    // The total has moved along to B4. H1 still gives 1 + 5 = 6, since SUM also counts the row
    // that the filter hides. Filter columns are counted from zero within the list, so Net's
    // condition goes from 0 to 1.
    assert.deepEqual(
      [shown(editor, 'B1'), shown(editor, 'B4'), sheet!.cells.valueAt(1, 8), ...filter!.columns.keys()],
      ['Net', isTable ? '=SUBTOTAL(109,Sales[Net])' : null, 6, 1],
      `${cut} ${isTable}`,
    );
  }
});

test('headers stay the first row of a table, and totals its last one, whatever row goes or moves', () => {
  const rows = [
    ['Town', 'Net'],
    ['a', 1],
    ['b', 2],
    ['c', 4],
  ];
  // Returns the edit instead of doing it, so that each case can apply it to a fresh editor. The
  // cut cells are inserted at the target and push the others down.
  const moved = (cut: string, to: string) => (editor: WorkbookEditor) => {
    const copied = copiedCells(editor.book, editor.book.sheets[0]!, [parseRange(cut)], true);
    editor.transact('Move', () => finished(insertingCopied(editor, 1, position(to), copied, 'down')));
  };
  // With its total row the table is A1:B5. Row 3, worth 2, moved above the headers or below the
  // totals leaves the table: 1 + 4 = 5. Moved to A5 it lands just before the totals and stays in:
  // 7. Deleting row 5 removes the totals only, so the sum is still 7.
  const cases = [
    [moved('A3:B3', 'A1'), 'A2:B5', 5],
    [moved('A3:B3', 'A6'), 'A1:B4', 5],
    [moved('A3:B3', 'A5'), 'A1:B5', 7],
    [(editor: WorkbookEditor) => deleteLines(editor, 1, 'row', [{ from: 5, to: 5 }]), 'A1:B4', 7],
  ] as const;
  for (const [change, range, sum] of cases) {
    const editor = editorWith(rows);
    runRecord(editor, { op: 'create_table', at: 'A1:B4', name: 'Sales' });
    runRecord(editor, { op: 'change_table', at: 'A1', totalRow: true });
    // The sum is on the second sheet, where the moved and deleted rows can't shift it.
    setInput(editor, 2, 1, 1, '=SUM(Sales[Net])');
    change(editor);
    const table = editor.book.sheets[0]!.tables[0]!;
    assert.deepEqual([rangeText(table.range), editor.book.sheets[1]!.cells.valueAt(1, 1)], [range, sum]);
  }
  const editor = editorWith(rows);
  runRecord(editor, { op: 'create_table', at: 'A1:B4' });
  runRecord(editor, { op: 'change_table', at: 'A1', totalRow: true });
  // Putting the total row among the data can't be put right by a new range, so the move is refused
  // with a message.
  assert.throws(() => moved('A5:B5', 'A3')(editor), /total row .* stays below/);
});

test('a total row remembers what it calculated, also a formula that somebody wrote', () => {
  const editor = editorWith([
    ['Item', 'Price'],
    ['pen', 2],
    ['ink', 5],
  ]);
  runRecord(editor, { op: 'create_table', at: 'A1:B3', name: 'Stock' });
  runRecord(editor, { op: 'change_table', at: 'A1', totalRow: true });
  // Overwrites both totals by hand, with a label in A4 and a formula that is no plain SUBTOTAL in
  // B4. Both must come back after the row has been switched off and on.
  runRecord(editor, { op: 'set_cells', at: 'A4', values: [['All in all', '=MAX(Stock[Price])*2']] });
  runRecord(editor, { op: 'change_table', at: 'A1', totalRow: false });
  assert.equal(shown(editor, 'B4'), null);
  runRecord(editor, { op: 'change_table', at: 'A1', totalRow: true });
  assert.deepEqual([shown(editor, 'A4'), shown(editor, 'B4')], ['All in all', '=MAX(Stock[Price])*2']);
});

test('how many dates a column has is shown as a number, and the last of them as a date', () => {
  const editor = editorWith([
    ['Item', 'Day'],
    ['pen', '1/5/2026'],
    ['ink', '2/5/2026'],
  ]);
  const format = () => editor.book.sheets[0]!.cells.get('B4')?.style.numberFormat;
  runRecord(editor, { op: 'create_table', at: 'A1:B3', name: 'Stock' });
  runRecord(editor, { op: 'change_table', at: 'A1', totalRow: true });
  // For a last column of dates the total is a count, 103, and not a sum. A count in the date
  // format of its column would look like a day, hence General.
  assert.deepEqual([shown(editor, 'B4'), format()], ['=SUBTOTAL(103,Stock[Day])', 'General']);
  // The latest date is itself a date, so the format has to change with the function, and back
  // again when it is a count once more.
  runRecord(editor, { op: 'total_table_column', at: 'B4', function: 'max' });
  assert.equal(format(), 'm/d/yyyy');
  runRecord(editor, { op: 'total_table_column', at: 'B4', function: 'count' });
  assert.equal(format(), 'General');
});

test('rows that come into a table calculate like the others, and those that a filter left out stay out', () => {
  const editor = editorWith([
    ['Item', 'Price', 'Twice'],
    ['pen', 2, '=B2*2'],
    ['ink', 5, '=B3*2'],
    ['pad', 7, '=B4*2'],
  ]);
  const hidden = () => [2, 3, 4, 5].filter(row => sheetRowHidden(editor.book.sheets[0]!, row));
  runRecord(editor, { op: 'create_table', at: 'A1:C4' });
  runRecord(editor, { op: 'insert_lines', at: 'A3', axis: 'row' });
  // The inserted row 3 gets the column's formula for its own row, and the formula of the row
  // pushed down to 4 now points to B4.
  assert.deepEqual([shown(editor, 'C3'), shown(editor, 'C4')], ['=B3*2', '=B4*2']);
  runRecord(editor, { op: 'delete_lines', at: 'A3', axis: 'row' });
  runRecord(editor, { op: 'filter_rows', at: 'A1:C4', column: 'A', texts: ['pen', 'pad'] });
  assert.deepEqual(hidden(), [3]);
  runRecord(editor, { op: 'insert_table_lines', at: 'A2', axis: 'row' });
  // The new row 2 is empty and matches neither text of the filter, yet it stays visible. The
  // hidden "ink" has only moved from row 3 to row 4.
  assert.deepEqual(hidden(), [4]);
  // Removes the new row and "pen". "ink" comes up to row 2 and must bring its hidden state along.
  runRecord(editor, { op: 'delete_table_lines', at: 'A2:A3', axis: 'row' });
  assert.deepEqual([hidden(), shown(editor, 'A2')], [[2], 'ink']);
});

test('a column that calculates with arrays does so in new rows, too', () => {
  const editor = editorWith([
    ['Item', 'Count', 'Sum'],
    ['pen', 2, '=SUM(($A$2:$A$9=A2)*$B$2:$B$9)'],
    ['ink', 5, null],
    ['pen', 7, null],
  ]);
  // Reads calculated values from C2 downwards, as many as asked for, because a formula copied
  // without its array nature could look right and still give a wrong result.
  const sums = (count: number) =>
    Array.from({ length: count }, (_, at) => editor.book.sheets[0]!.cells.get(`C${at + 2}`)?.value);
  runRecord(editor, { op: 'create_table', at: 'A1:C4' });
  const { id } = editor.book.sheets[0]!;
  const [column] = columnsToCalculate(editor, id, parseRange('C2'));
  editor.transact('Fill', () => calculateColumn(editor, id, column!));
  // "pen" occurs twice, 2 + 7 = 9, and "ink" once, 5. The relative A2 in the formula must have
  // moved on with each row.
  assert.deepEqual(sums(3), [9, 5, 9]);
  runRecord(editor, { op: 'resize_table', at: 'A1', range: 'A1:C5' });
  // The added row 5 has its formula from the resize alone. Another "ink" with 1 makes 5 + 1 = 6 in
  // both of its rows.
  runRecord(editor, { op: 'set_cells', at: 'A5', values: [['ink', 1]] });
  assert.deepEqual(sums(4), [9, 6, 9, 6]);
});

test('a column goes on to calculate when its first row goes or comes, and behind a typed value', () => {
  const editor = editorWith([
    ['Count', 'Double'],
    [1, '=A2*2'],
    [2, '=A3*2'],
    [3, '=A4*2'],
  ]);
  runRecord(editor, { op: 'create_table', at: 'A1:B4' });
  // One row calculates nothing any more, so that the column's formula stands in the table's part alone.
  runRecord(editor, { op: 'set_cells', at: 'B4', values: [[7]] });
  // Reads the formula from the table's markup, since the cells can't tell what is kept there. It
  // is written without "=" and relative to the first data row, which is why it must say A2*2
  // whichever row is first.
  const stored = () =>
    /<calculatedColumnFormula>(.*?)</.exec(
      new TextDecoder().decode(editor.book.package.partPeek('xl/tables/table1.xml')),
    )?.[1];
  runRecord(editor, { op: 'delete_lines', at: '2:2', axis: 'row' });
  assert.equal(stored(), 'A2*2');
  runRecord(editor, { op: 'insert_lines', at: '2:3', axis: 'row' });
  assert.equal(stored(), 'A2*2');
  runRecord(editor, { op: 'resize_table', at: 'A1', range: 'A1:B7' });
  // Rows 2 and 3 are the inserted ones, row 4 is the formula row that was left, and the typed 7
  // has gone from B4 to B3 to B5. Rows 6 and 7 come from the resize and calculate although the
  // cell above them holds a plain value.
  assert.deepEqual(
    ['B2', 'B3', 'B4', 'B5', 'B6', 'B7'].map(at => shown(editor, at)),
    ['=A2*2', '=A3*2', '=A4*2', 7, '=A6*2', '=A7*2'],
  );
});

test('a new first row is checked like those below it', () => {
  const editor = editorWith([
    ['Item', 'Price'],
    ['pen', 2],
    ['ink', 5],
  ]);
  runRecord(editor, { op: 'create_table', at: 'A1:B3' });
  runRecord(editor, { op: 'set_validation', at: 'B2:B3', type: 'custom', first: '=B2>LEN(A2)' });
  runRecord(editor, { op: 'insert_table_lines', at: 'A2', axis: 'row' });
  const [rule] = validationRules(editor.book, editor.book.sheets[0]!);
  // The rule has to grow upwards to B2:B4, with its formula still written for the top cell. Had it
  // merely moved down with the old rows, the new row 2 would go unchecked.
  assert.deepEqual([rule!.ranges.map(rangeText), rule!.formula1], [['B2:B4'], 'B2>LEN(A2)']);
});

test('watched cells are found again after lines come and go, and when that is undone', () => {
  const editor = editorWith([[1]]);
  const watched = withWatched(editor.book, [], editor.book.sheets[0]!, [
    { row: 7, column: 3 },
    { row: 4, column: 3 },
  ]);
  // The list of watches is made once and never changed; places are worked out from the present
  // book at each call. This is why undoing is enough to bring a watch back.
  const rows = () => liveWatches(editor.book, watched).map(({ place }) => place.row);
  runRecord(editor, { op: 'insert_lines', at: 'A5:A7', axis: 'row' });
  // Three rows come in at row 5, so 7 becomes 10 and 4 stays. Deleting row 10 then takes that
  // watch away, and two undos restore both places.
  assert.deepEqual(rows(), [10, 4]);
  runRecord(editor, { op: 'delete_lines', at: 'A10', axis: 'row' });
  assert.deepEqual(rows(), [4]);
  editor.undo();
  editor.undo();
  assert.deepEqual(rows(), [7, 4]);
});

test('rows that are added to a table look like the one above, also with typed dates and formats that templates left', () => {
  const editor = editorWith([['Day', 'Sum', 'At']]);
  const formatted = (at: string, format: object) => runRecord(editor, { op: 'format_cells', at, ...format });
  // Row 2 is the pattern for new rows. B3 has an alignment of its own, and rows 4 to 7 carry
  // formats that new table rows must not keep.
  formatted('A2', { numberFormat: 'd-mmm-yy', font: { bold: true } });
  formatted('B2', { numberFormat: '$#,##0.00' });
  formatted('C2', { numberFormat: 'd-mmm-yy' });
  formatted('B3', { horizontal: 'center' });
  formatted('A4:C7', { horizontal: 'right', numberFormat: '0.0' });
  runRecord(editor, { op: 'create_table', at: 'A1:C2' });
  // Types into A3:C3, just below the table. The table takes that row in only when growTable runs.
  for (const [column, text] of ['1/7/2026', '850', '8:30'].entries())
    setInput(editor, 1, 3, column + 1, text);
  const sheet = () => editor.book.sheets[0]!;
  const growth = growthFor(sheet(), parseRange('A3:C3'))!;
  editor.transact('', () => growTable(editor, 1, growth));
  editor.transact('', () => addTableRow(editor, 1, growth.table.part));
  const looks = (row: number) =>
    [1, 2, 3].map(column => {
      const { numberFormat, horizontal, font } = sheet().cells.at(row, column)!.style;
      return [numberFormat, horizontal, font.bold ?? false];
    });
  // The typed date takes the look of A2, bold included. The amount gets the currency format but
  // keeps B3's own centring. The time stays h:mm, as the date format above it would hide what was
  // typed.
  const [day, sum] = [
    ['d-mmm-yy', 'general', true],
    ['"$"#,##0.00', 'center', false],
  ];
  assert.deepEqual(looks(3), [day, sum, ['h:mm', 'general', false]]);
  // Row 4 was formatted to the right with 0.0 beforehand and must nevertheless look like row 3.
  assert.deepEqual(looks(4), looks(3));
  setInput(editor, 1, 5, 1, '1/8/2026');
  editor.transact('', () => growTable(editor, 1, growthFor(sheet(), parseRange('A5'))!));
  assert.deepEqual(looks(5), looks(4));
});

test('a new column has one number format, however many digits the numbers beside it came with', () => {
  const editor = editorWith([['Signal'], [66.37], [70], [40.5]]);
  // Gives two of the three numbers a format and leaves A2 without one, so the column beside the
  // new one is mixed.
  for (const at of ['A3', 'A4']) runRecord(editor, { op: 'format_cells', at, numberFormat: '0.00' });
  runRecord(editor, { op: 'create_table', at: 'A1:A4' });
  setInput(editor, 1, 1, 2, 'Double');
  const sheet = () => editor.book.sheets[0]!;
  editor.transact('', () => growTable(editor, 1, growthFor(sheet(), parseRange('B1'))!));
  const formats = [2, 3, 4].map(row => sheet().cells.at(row, 2)?.style.numberFormat ?? 'General');
  // One common format for the new column, not a copy of each neighbour's, which would give General
  // once and 0.00 twice.
  assert.deepEqual(formats, ['General', 'General', 'General']);
});

test('formulas calculate in a new column beside texts, and show numbers beside dates', () => {
  // Taken over from the column beside it, the text format "@" would make the formula mere text,
  // and the date format would show the length 3 as a day. Both have to give way to General.
  for (const numberFormat of ['@', 'm/d/yyyy h:mm']) {
    const editor = editorWith([['Code'], [46_000], [46_001]]);
    runRecord(editor, { op: 'format_cells', at: 'A2:A3', numberFormat });
    runRecord(editor, { op: 'create_table', at: 'A1:A3' });
    setInput(editor, 1, 1, 2, 'Length');
    const growth = growthFor(editor.book.sheets[0]!, parseRange('B1'))!;
    editor.transact('', () => growTable(editor, 1, growth));
    setInput(editor, 1, 2, 2, '=LEN("abc")');
    const { formula, style } = editor.book.sheets[0]!.cells.at(2, 2)!;
    assert.deepEqual([formula, style.numberFormat], ['LEN("abc")', 'General'], numberFormat);
  }
});

test('headers are named by what they show, and by what is typed or replaced there', () => {
  const editor = editorWith([[46053, 0.25, 'Some', 2026]]);
  runRecord(editor, { op: 'format_cells', at: 'A1', numberFormat: 'm/d/yyyy' });
  runRecord(editor, { op: 'format_cells', at: 'B1', numberFormat: '0%' });
  runRecord(editor, { op: 'create_table', at: 'A1:D2', name: 'Months' });
  const columns = () => editor.book.sheets[0]!.tables[0]!.columns;
  // Names follow the formatted text and not the value: 46053 shows as 1/31/2026 and 0.25 as 25%.
  assert.deepEqual(columns(), ['1/31/2026', '25%', 'Some', '2026']);
  // Would be read as a date in an ordinary cell. As a header it keeps its typed wording, and so do
  // the leading zeros of 007 below.
  setInput(editor, 1, 1, 3, 'Jan-25');
  setInput(editor, 1, 4, 1, '=SUM(Months[Jan-25])');
  runRecord(editor, { op: 'replace_texts', at: 'C1', find: '-25', text: '-26' });
  setInput(editor, 1, 1, 1, '2/28/2026');
  setInput(editor, 1, 1, 2, '007');
  assert.deepEqual(columns(), ['2/28/2026', '007', 'Jan-26', '2026']);
  assert.equal(shown(editor, 'C1'), 'Jan-26');
  // The replacement changed the header only; the formula in A4 follows because the column was
  // renamed with it.
  assert.equal(shown(editor, 'A4'), '=SUM(Months[Jan-26])');
  // In a header even the text of an error value is kept as a string, as it has to serve as a name.
  setInput(editor, 1, 1, 4, '#N/A');
  assert.equal(editor.book.sheets[0]!.cells.at(1, 4)?.valueType, 's');
});
