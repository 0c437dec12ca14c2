/*
 * Builds small workbooks in memory, runs filter, sort and cell edits on them, and reads the
 * outcome back as hidden rows, menu choices or the range of the filter. An edit gives the editor
 * another book instead of changing the old one, so the tests fetch sheet, filter and ground anew
 * after a step; one kept from before would still show the old state. Rows and columns of cells
 * count from 1, whereas a filter's columns are offsets from the left edge of its range, starting
 * at 0.
 */
import assert from 'node:assert/strict';
import { test } from 'node:test';
import { finished } from '#core/bytes/paced.ts';
import { sheetFile } from '#test-support/office-file.ts';
import { setInput } from '#xlsx/edit/cells/enter.ts';
import { sortRows } from '#xlsx/edit/data/sorting/sort-rows.ts';
import { runRecord } from '#xlsx/edit/records/run-record.ts';
import { WorkbookEditor } from '#xlsx/edit/workbook-editor.ts';
import type { ColumnFilter } from '#xlsx/filters/column-filter.ts';
import { conditionTest } from '#xlsx/filters/conditions.ts';
import { periodTest } from '#xlsx/filters/filter-dates.ts';
import { sheetFilter } from '#xlsx/filters/filter-place.ts';
import { parseRange, rangeText } from '#xlsx/model/address.ts';
import { sheetRowHidden } from '#xlsx/model/sheet.ts';
import { parseXlsx } from '#xlsx/read/workbook.ts';
import { saveWorkbook } from '#xlsx/save/save-workbook.ts';
import { filteringInPlace } from './advanced-filter.ts';
import { clearFilters, setColumnFilter, toggleAutoFilter } from './filter-commands.ts';
import { filterChoices } from './filter-values.ts';

/**
 * The value goes into the markup unescaped, so it must not hold `<` or `&`. Inline strings spare
 * the sheet a table of shared strings.
 */
const text = (address: string, value: string) =>
  `<c r="${address}" t="inlineStr"><is><t>${value}</t></is></c>`;
/**
 * Paired with `counts` by position, the first pair being row 2. The expected rows below hang on
 * these values: two spellings of apple, one blank, and counts that add up to 54, an average of 9.
 */
const names = ['pear', 'Apple', '', 'fig', 'apple', 'plum'];
const counts = [10, 2, 7, 1, 30, 4];

function listBook() {
  // An empty name writes no cell in column A at all, so row 4 has just B4.
  const rows = names.map(
    (name, at) =>
      `<row r="${at + 2}">${name && text(`A${at + 2}`, name)}<c r="B${at + 2}"><v>${counts[at]}</v></c></row>`,
  );
  const header = `<row r="1">${text('A1', 'Name')}${text('B1', 'Count')}</row>`;
  // The space in the sheet's name makes quotes necessary wherever a formula names the sheet.
  const opened = parseXlsx(sheetFile({ 'My list': `<sheetData>${header}${rows.join('')}</sheetData>` }));
  const editor = new WorkbookEditor(opened);
  const id = opened.sheets[0].id;
  const place = () => sheetFilter(editor.book, editor.sheet(id))!;
  return { opened, editor, id, place };
}

/**
 * Joins the numbers of the visible rows: '346' means rows 3, 4 and 6. This stays readable because
 * the list ends at row 7, with one digit for each row.
 */
function shown(editor: WorkbookEditor, id: number): string {
  const sheet = editor.sheet(id);
  return [2, 3, 4, 5, 6, 7].filter(row => !sheetRowHidden(sheet, row)).join('');
}

test('each kind of filter shows its rows, and the file brings them back', () => {
  // The two highest counts are 30 and 10, in rows 6 and 2. Below the average of 9 are 2, 7, 1 and
  // 4, in rows 3, 4, 5 and 7. 'APPLE' finds both spellings, and `blanks` adds row 4.
  const cases: readonly [number, ColumnFilter, string][] = [
    [0, { kind: 'values', texts: ['APPLE'], blanks: true, dates: [] }, '346'],
    [0, { kind: 'custom', and: true, conditions: [{ operator: 'equal', value: '*p*' }] }, '2367'],
    [0, { kind: 'custom', and: true, conditions: [{ operator: 'notEqual', value: ' ' }] }, '23567'],
    [1, { kind: 'custom', and: true, conditions: [{ operator: 'lessThan', value: '3' }] }, '35'],
    [1, { kind: 'top10', top: true, percent: false, value: 2 }, '26'],
    [1, { kind: 'average', above: false }, '3457'],
  ];
  for (const [offset, filter, rows] of cases) {
    const { opened, editor, id, place } = listBook();
    toggleAutoFilter(editor, id, parseRange('A1:B7'));
    setColumnFilter(editor, id, place(), offset, filter);
    assert.equal(shown(editor, id), rows, JSON.stringify(filter));
    // Hidden rows and criterion now have to come from the saved file, not from the first editor's
    // state.
    const again = new WorkbookEditor(parseXlsx(saveWorkbook(editor.book, opened)));
    assert.equal(shown(again, id), rows);
    assert.deepEqual(sheetFilter(again.book, again.sheet(id))!.columns.get(offset), filter);
    assert.equal(again.book.names[0].formula, "'My list'!$A$1:$B$7");
    clearFilters(again, id, sheetFilter(again.book, again.sheet(id))!);
    assert.equal(shown(again, id), '234567');
    // One undo for the criterion and one for switching the filter on. The strict comparison then
    // asks for the very book object that was opened, not just an equal one.
    editor.undo();
    editor.undo();
    assert.equal(editor.book, opened);
  }
});

test('a menu offers what the other columns let through, and sorting leaves hidden rows alone', () => {
  const { editor, id, place } = listBook();
  toggleAutoFilter(editor, id, parseRange('A1:B7'));
  // Leaves rows 2, 4, 6 and 7 visible, with the counts 10, 7, 30 and 4; 'Apple' with 2 and 'fig'
  // with 1 are hidden.
  setColumnFilter(editor, id, place(), 1, {
    kind: 'custom',
    and: true,
    conditions: [{ operator: 'greaterThan', value: '2' }],
  });
  const ground = { book: editor.book, sheet: editor.sheet(id), today: 0 };
  // The choices for the names come from the rows that the filter on the counts lets through, so
  // 'fig' is missing and the blank of row 4 is offered.
  const choices = filterChoices(ground, place(), 0);
  assert.deepEqual(
    choices.texts.map(each => each.text),
    ['apple', 'pear', 'plum'],
  );
  assert.equal(choices.blanks, true);
  // Sorts pear, blank, apple and plum among rows 2, 4, 6 and 7, with the blank last. 'Apple' and
  // 'fig' keep rows 3 and 5, which gives the mixed order expected below.
  sortRows(editor, id, parseRange('A2:B7'), [{ line: 1, descending: false }]);
  const { cells } = editor.sheet(id);
  const column = [2, 3, 4, 5, 6, 7].map(row => cells.valueAt(row, 1));
  assert.deepEqual(column, ['apple', 'Apple', 'pear', 'fig', 'plum', null]);
});

test('conditions and periods', () => {
  // Passes a cell as the row tests do: a number along with its text, or a text with no number.
  const holds = (operator: string, value: string, cell: number | string) =>
    conditionTest({ operator: operator as 'equal', value })(
      typeof cell === 'number' ? cell : undefined,
      String(cell),
    );
  // A number and a text have no order between them, whichever side the number is on.
  assert.equal(holds('greaterThan', '10', 'text'), false);
  assert.equal(holds('greaterThan', 'b', 7), false);
  // The tilde takes the wildcard meaning from the star after it, so the pattern matches a real
  // star and nothing else.
  assert.equal(holds('equal', 'a~*', 'a*'), true);
  assert.equal(holds('equal', 'a~*', 'ab'), false);
  // Measures processor time in microseconds instead of elapsed time, so that other work on the
  // machine doesn't count. Trying each way to spread the stars over 30,000 letters would take far
  // longer than the limit.
  const begun = process.cpuUsage();
  assert.equal(holds('equal', '*a*a*a*a*b', 'a'.repeat(30_000)), false);
  assert.ok(process.cpuUsage(begun).user < 500_000, 'A hostile pattern takes half a second');
  // A Wednesday, the 15th of January 2025.
  const days = (type: string) => {
    const test = periodTest(type, 45_672, false)!;
    // Tries 800 days in a row, from 372 before the Wednesday to 427 after it, and gives the first
    // match relative to that day and the number of matches.
    const found = Array.from({ length: 800 }, (_, at) => 45_300 + at).filter(test);
    return [found[0] - 45_672, found.length];
  };
  // Weeks start on Sunday: the 12th is three days before the Wednesday.
  assert.deepEqual(days('thisWeek'), [-3, 7]);
  assert.deepEqual(days('lastMonth'), [-45, 31]);
  // From the 1st of April, 76 days ahead, to the end of June: 30 + 31 + 30 = 91 days.
  assert.deepEqual(days('nextQuarter'), [76, 91]);
  assert.deepEqual(days('yearToDate'), [-14, 15]);
});

test('dates with times are offered and filtered by the hour', () => {
  const { editor, id, place } = listBook();
  const typed = ['1/2/2025 9:00', '1/2/2025 14:00', '3/1/2027 9:00'];
  // Overwrites the counts of rows 2 to 4; the filter below ends at row 4, so the plain numbers
  // further down stay out of the menu.
  for (const [at, date] of typed.entries()) setInput(editor, id, at + 2, 2, date);
  toggleAutoFilter(editor, id, parseRange('A1:B4'));
  const dates = () => {
    const ground = { book: editor.book, sheet: editor.sheet(id), today: 0 };
    return filterChoices(ground, place(), 1).dates.map(({ date, checked }) =>
      [date.year, date.month, date.day, date.hour, checked].join(' '),
    );
  };
  // The latest year comes first, but the hours within a day ascend. Without a criterion all are
  // checked.
  assert.deepEqual(dates(), ['2027 3 1 9 true', '2025 1 2 9 true', '2025 1 2 14 true']);
  const afternoon = { grouping: 'hour', year: 2025, month: 1, day: 2, hour: 14 } as const;
  setColumnFilter(editor, id, place(), 1, { kind: 'values', texts: [], blanks: false, dates: [afternoon] });
  // The column's own criterion changes the check marks and not what is offered, or nobody could
  // choose a hidden date again.
  assert.deepEqual(dates(), ['2027 3 1 9 false', '2025 1 2 9 false', '2025 1 2 14 true']);
});

test('rows that only a deleted column had left out show again', () => {
  const values = [
    ['Name', 'Count'],
    ['pear', 1],
    ['plum', 2],
    ['pear', 3],
  ];
  // The same steps for a filter of the sheet and for one that belongs to a table.
  for (const isTable of [false, true]) {
    const editor = new WorkbookEditor(parseXlsx(sheetFile({ One: '<sheetData/>' })));
    const hidden = () => [2, 3, 4].filter(row => sheetRowHidden(editor.book.sheets[0]!, row));
    runRecord(editor, { op: 'set_cells', at: 'A1', values });
    if (isTable) runRecord(editor, { op: 'create_table', at: 'A1:B4' });
    runRecord(editor, { op: 'filter_rows', at: 'A1:B4', column: 'A', texts: ['pear'] });
    // Row 3 is hidden by its name 'plum', row 4 by its count of 3, so each column has one row that
    // it alone leaves out.
    runRecord(editor, { op: 'filter_rows', at: 'A1:B4', column: 'B', texts: ['1', '2'] });
    assert.deepEqual(hidden(), [3, 4]);
    // The counts move into column A with their criterion. Row 3 passes it with 2 and shows again,
    // while row 4 stays hidden.
    runRecord(editor, { op: 'delete_lines', at: 'A1', axis: 'column' });
    assert.deepEqual(hidden(), [4]);
    runRecord(editor, { op: 'delete_cells', at: 'A1:A4', move: 'left' });
    assert.deepEqual(hidden(), []);
  }
});

test('a stored filter that covers only half of its list takes in the rest that an edit names', () => {
  // The list is rows 1 to 5 in two columns. Row 6 is blank and parts it from the note in row 7,
  // which must stay visible.
  const cups = ['Cup', 'CL', 'Liga', 'CL', 'Liga', '', 'Note'];
  const rows = cups.map((cup, at) => {
    const cells = cup && text(`A${at + 1}`, cup) + (at < 5 ? text(`B${at + 1}`, 'x') : '');
    return `<row r="${at + 1}">${cells}</row>`;
  });
  const data = `<sheetData>${rows.join('')}</sheetData>`;
  // One cell, the exact list and whole columns all have to lead to A1:B5, although the stored
  // filter ends at A3.
  for (const at of ['A1', 'A1:B5', 'A:B']) {
    const editor = new WorkbookEditor(parseXlsx(sheetFile({ One: `${data}<autoFilter ref="A1:A3"/>` })));
    runRecord(editor, { op: 'filter_rows', at, column: 'A', texts: ['CL'] });
    const [sheet] = editor.book.sheets;
    assert.deepEqual(
      [3, 5],
      [2, 3, 4, 5, 6, 7].filter(each => sheetRowHidden(sheet!, each)),
    );
    assert.equal(rangeText(sheetFilter(editor.book, sheet!)!.range), 'A1:B5');
  }
});

test('a filter by numbers means the same in a region with other decimal signs', () => {
  const { editor, id, place } = listBook();
  setInput(editor, id, 3, 2, '2.5');
  toggleAutoFilter(editor, id, parseRange('A1:B7'));
  setColumnFilter(editor, id, place(), 1, { kind: 'values', texts: ['2.5'], blanks: false, dates: [] });
  const ground = { book: editor.book, sheet: editor.sheet(id), today: 0, locale: 'de-DE' };
  const shown = filterChoices(ground, place(), 1).texts.filter(({ checked }) => checked);
  // The criterion keeps '2.5', yet the menu shows the number in German writing and still finds it
  // checked.
  assert.deepEqual(shown, [{ text: '2,5', checked: true }]);
});

test('numbers among the criteria of an advanced filter are numbers in every region', () => {
  const file = sheetFile({ One: '<sheetData/>' });
  const editor = new WorkbookEditor(parseXlsx(file), { locale: 'de-DE' });
  const [sheet] = editor.book.sheets;
  const values = [
    ['Sum', null, 'Sum'],
    [1.5, null, 1.5],
    [2, null, null],
  ];
  runRecord(editor, { op: 'set_cells', at: 'A1', values });
  // The heading 'Sum' in C1 ties the criterion to the list's column; the empty column B keeps the
  // two apart.
  const criteria = { sheet: editor.sheet(sheet!), range: parseRange('C1:C2') };
  const filter = { list: parseRange('A1:A3'), criteria, unique: false };
  editor.transact('Filter', () => finished(filteringInPlace(editor, sheet!, filter)));
  assert.deepEqual(
    [2, 3].map(row => sheetRowHidden(editor.sheet(sheet!), row)),
    [false, true],
  );
});

test('rows written right below a filtered list belong to it, totals do not', () => {
  const { editor, id, place } = listBook();
  toggleAutoFilter(editor, id, parseRange('A1:B7'));
  const bottom = () => place().range.bottom;
  // Row 8 touches the list and was blank before, so the filter grows by it.
  setInput(editor, id, 8, 1, 'kiwi');
  assert.equal(bottom(), 8);
  setInput(editor, id, 9, 1, 'Total');
  // The sum makes row 9 a row of totals, which has to be outside the range even if its label alone
  // had let it in. The note in row 11 has a blank row above it and doesn't join either.
  setInput(editor, id, 9, 2, '=SUM(B2:B8)');
  setInput(editor, id, 11, 1, 'A note');
  assert.equal(bottom(), 8);
  assert.equal(editor.book.names[0]!.formula, "'My list'!$A$1:$B$8");
  setColumnFilter(editor, id, place(), 0, { kind: 'values', texts: ['fig'], blanks: false, dates: [] });
  // 'kiwi' is filtered like the older rows, whereas the totals stay visible below the list.
  assert.equal(sheetRowHidden(editor.sheet(id), 8), true);
  assert.equal(sheetRowHidden(editor.sheet(id), 9), false);
});

test('truth values and errors are offered and found as the cells of a German window show them', () => {
  const writing = { locale: 'de-DE', formulaLanguage: 'de' };
  const editor = new WorkbookEditor(parseXlsx(sheetFile({ One: '<sheetData/>' })), writing);
  const [{ id }] = editor.book.sheets;
  for (const [at, typed] of ['Bezahlt', 'WAHR', 'FALSCH', '#NV'].entries())
    setInput(editor, id, at + 1, 1, typed);
  toggleAutoFilter(editor, id, parseRange('A1:A4'));
  const place = () => sheetFilter(editor.book, editor.sheet(id))!;
  const ground = { book: editor.book, sheet: editor.sheet(id), today: 0, ...writing };
  const offered = filterChoices(ground, place(), 0).texts.map(({ text }) => text);
  // Sorted here, so the order within the menu isn't part of the test.
  assert.deepEqual(offered.toSorted(), ['#NV', 'FALSCH', 'WAHR']);
  // Files from elsewhere have English names.
  for (const name of ['WAHR', 'TRUE']) {
    // Both names have to find the same cell in row 2: the one that the window shows and the
    // English one.
    setColumnFilter(editor, id, place(), 0, { kind: 'values', texts: [name], blanks: false, dates: [] });
    assert.deepEqual(
      [2, 3, 4].filter(row => !sheetRowHidden(editor.sheet(id), row)),
      [2],
    );
  }
});
