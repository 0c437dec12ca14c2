/*
 * Most tests here build a small workbook in memory, run editor commands on it (filters, sorts,
 * subtotals, cutting and pasting, formats) and compare the values that come out. `filled` types
 * the starting cells in and hands back the editor, the sheet's id, a reader of values and a way
 * through the saved file, so no workbook is shared between tests. Paced commands are generators
 * that do nothing until `finished` runs them, mostly inside `editor.transact`, which makes the
 * work one step to undo. Expected values are literal and depend on the exact rows of the starting
 * cells.
 */
import assert from 'node:assert/strict';
import { test } from 'node:test';
import { finished } from '#core/bytes/paced.ts';
import { createBlankWorkbook } from '#main/documents/blanks/workbook-blank.ts';
import { relationships, sheetFile, sheetNamespaces } from '#test-support/office-file.ts';
import { setInput } from '#xlsx/edit/cells/enter.ts';
import { insertHyperlink, removeHyperlinks } from '#xlsx/edit/cells/hyperlinks.ts';
import { formatRange } from '#xlsx/edit/cells/looks/format.ts';
import { isCharted } from '#xlsx/edit/charts/charted-cells.ts';
import { arrivedCells, carriedCells } from '#xlsx/edit/clipboard/between-workbooks/carried-cells.ts';
import { copiedCells } from '#xlsx/edit/clipboard/copied-cells.ts';
import { insertingCopied } from '#xlsx/edit/clipboard/insert-cells.ts';
import { pasteCells } from '#xlsx/edit/clipboard/paste-cells.ts';
import { listAround } from '#xlsx/edit/data/list-range.ts';
import type { SortLevel } from '#xlsx/edit/data/sorting/sort-keys.ts';
import { lastSort } from '#xlsx/edit/data/sorting/sort-state.ts';
import { insertLines } from '#xlsx/edit/lines/shift-lines.ts';
import { runRecord } from '#xlsx/edit/records/run-record.ts';
import { WorkbookEditor } from '#xlsx/edit/workbook-editor.ts';
import { parseRange, rangeText } from '#xlsx/model/address.ts';
import { sheetRowHidden } from '#xlsx/model/sheet.ts';
import { sheetLinks } from '#xlsx/read/links.ts';
import { namedStyles } from '#xlsx/read/styles/named-styles.ts';
import { parseXlsx } from '#xlsx/read/workbook.ts';
import { saveWorkbook } from '#xlsx/save/save-workbook.ts';
import {
  advancedFilterListOf,
  clearAdvancedFilter,
  copyingMatches,
  filteringInPlace,
} from './filters/advanced-filter.ts';
import { cellStylePatch } from './formats/cell-style-patches.ts';
import { builtInStyles } from './formats/cell-styles.ts';
import { customNumberFormats, deleteNumberFormat } from './formats/custom-number-formats.ts';
import { listedRules } from './rules/listed-rules.ts';
import { addRule } from './rules/rule-commands.ts';
import { sortRows } from './sorting/sort-rows.ts';
import { insertCheckboxes, toggleCheckboxes } from './tools/checkboxes.ts';
import { addingSubtotals, removeAllSubtotals, removeSubtotals } from './tools/subtotals.ts';

/**
 * Texts are entered one by one in the order of the record, as if typed: '5' becomes the number 5
 * and '=B1' a formula. The sheet has to be called One, because '=One!A1' and the defined name
 * Values refer to it.
 */
function filled(cells: Readonly<Record<string, string>>) {
  const opened = parseXlsx(createBlankWorkbook({ sheetName: 'One' }));
  const editor = new WorkbookEditor(opened);
  const [{ id }] = opened.sheets;
  for (const [address, text] of Object.entries(cells)) {
    const { top, left } = parseRange(address);
    setInput(editor, id, top, left, text);
  }
  // Values come row by row in one flat array, with null for an empty cell: 'A1:B2' reads A1, B1,
  // A2, B2.
  const shown = (range: string, now = editor) => {
    const found: unknown[] = [];
    const { top, left, bottom, right } = parseRange(range);
    for (let row = top; row <= bottom; row++) {
      for (let column = left; column <= right; column++) found.push(now.sheet(id).cells.valueAt(row, column));
    }
    return found;
  };
  /** The workbook as its saved file gives it back. */
  const again = () => new WorkbookEditor(parseXlsx(saveWorkbook(editor.book, opened)));
  return { editor, id, shown, again };
}

/**
 * Rows 2 and 5 are equal, which is what `unique` needs to have something to drop, and Peach has a
 * capital, so that ignoring case shows.
 */
const list = {
  A1: 'Name',
  B1: 'Count',
  A2: 'pear',
  B2: '5',
  A3: 'Peach',
  B3: '20',
  A4: 'plum',
  B4: '7',
  A5: 'pear',
  B5: '5',
};

test('an advanced filter takes its conditions from cells, in place and as a copy', () => {
  // A case holds the criteria cells, their range, whether repeats go, and the rows still visible.
  // Conditions in one row must hold together, while further rows are alternatives: 'pe' with '>5'
  // leaves Peach (20) and 'plum' adds row 4, hence '34'. Plain text matches beginnings, '=PEAR'
  // the whole text; its apostrophe keeps it from being entered as a formula. A heading that the
  // list lacks leaves no row. An empty condition lets every row through, and `unique` then hides
  // row 5 as a repeat of row 2.
  const cases: readonly [Readonly<Record<string, string>>, string, boolean, string][] = [
    [{ D1: 'name', D2: 'PE' }, 'D1:D2', false, '235'],
    [{ D1: 'Name', E1: 'Count', D2: 'pe', E2: '>5', D3: 'plum' }, 'D1:E3', false, '34'],
    [{ D1: 'Name', D2: "'=PEAR" }, 'D1:D2', false, '25'],
    [{ D1: 'Other', D2: 'pear' }, 'D1:D2', false, ''],
    [{ D1: 'Name' }, 'D1:D2', true, '234'],
  ];
  for (const [criteria, range, unique, rows] of cases) {
    const { editor, id, again } = filled({ ...list, ...criteria });
    const filter = {
      list: parseRange('A1:B5'),
      criteria: { sheet: editor.sheet(id), range: parseRange(range) },
      unique,
    };
    editor.transact('Filter', () => finished(filteringInPlace(editor, id, filter)));
    // Saved while the filter is on, so the hidden rows and the list's range must both survive the
    // file. Clearing below starts from this copy, with nothing but what the file kept.
    const saved = again();
    for (const now of [editor, saved]) {
      const left = [2, 3, 4, 5].filter(row => !sheetRowHidden(now.sheet(id), row)).join('');
      assert.equal(left, rows, JSON.stringify(criteria));
    }
    assert.deepEqual(advancedFilterListOf(saved.book, saved.sheet(id)), parseRange('A1:B5'));
    clearAdvancedFilter(saved, id);
    assert.equal(sheetRowHidden(saved.sheet(id), 4), false);
  }
  // Below 10 are 5, 7 and 5 again, of which `unique` leaves 5 and 7. The heading in G1 picks the
  // one column that is copied, and G9, further down than the results, must not be cleared.
  const { editor, id, shown } = filled({ ...list, D1: 'Count', D2: '<10', G1: 'Count', G9: 'stays' });
  const filter = {
    list: parseRange('A1:B5'),
    criteria: { sheet: editor.sheet(id), range: parseRange('D1:D2') },
    unique: true,
  };
  const target = { sheet: editor.sheet(id), range: parseRange('G1') };
  editor.transact('Filter', () => finished(copyingMatches(editor, id, filter, target)));
  assert.deepEqual(shown('G1:G4'), ['Count', 5, 7, null]);
  assert.deepEqual(shown('G9'), ['stays']);
});

test('lists are sorted by an order of their own, by colors, and from left to right', () => {
  // Values named in the order come first, the others after them: Mon, Tue, then coop, co-op, x.
  // Comparing by character codes would put co-op before coop, since the hyphen has a lower code
  // than o.
  const { editor, id, shown } = filled({ A1: 'Tue', A2: 'x', A3: 'Mon', A4: 'co-op', A5: 'coop' });
  sortRows(editor, id, parseRange('A1:A5'), [{ line: 1, descending: false, list: ['Mon', 'Tue'] }]);
  assert.deepEqual(shown('A1:A5'), ['Mon', 'Tue', 'coop', 'co-op', 'x']);
  // A5 holds 'x' after the first sort. Sorting by its fill lifts it to the top, and the cells
  // without that fill keep their order, so Mon comes next.
  formatRange(editor, id, parseRange('A5'), { fill: '#FF0000' });
  const look = { kind: 'fill', color: '#FF0000' } as const;
  sortRows(editor, id, parseRange('A1:A5'), [{ line: 1, descending: false, look }]);
  assert.deepEqual(shown('A1:A2'), ['x', 'Mon']);
  // Muller and muller differ only in case, which doesn't count here, so they stay in the order of
  // entry. The umlaut does count and puts Müller behind both.
  const names = ['Müller', 'Muller', 'Müller', 'muller', 'Mull'];
  for (const [at, name] of names.entries()) setInput(editor, id, at + 1, 6, name);
  sortRows(editor, id, parseRange('F1:F5'), [{ line: 6, descending: false }]);
  assert.deepEqual(shown('F1:F5'), ['Mull', 'Muller', 'muller', 'Müller', 'Müller']);
  for (const [column, text] of ['3', '1', '2'].entries()) setInput(editor, id, 8, column + 1, text);
  // With `columns` set, `line` is a row number and the columns change places: 3, 1, 2 in row 8
  // become 3, 2, 1.
  sortRows(editor, id, parseRange('A8:C8'), [{ line: 8, descending: true }], { columns: true });
  assert.deepEqual(shown('A8:C8'), [3, 2, 1]);
});

test('whatever a step did around a sort, its formulas are right, and so are those that read them', () => {
  const { editor, id, shown } = filled({
    A1: '3',
    A2: '1',
    A3: '2',
    B1: '=A1*$D$1',
    B2: '=A2*$D$1',
    B3: '=A3*$D$1+A2',
    C1: '=B1',
    D1: '10',
  });
  // The new row moves the numbers to A2:A4 and the factor to D2, where 100 replaces 10. The sort
  // then gives 1, 2, 3, and relative references move with their rows: the formula with the sum
  // lands in B3 as A3*$D$2+A2. Once A2 is 7, B2 is 7*100 = 700 and B3 is 2*100+7 = 207. Results
  // kept from before the sort or before the last entry would show up as other numbers.
  editor.transact('Work', () => {
    runRecord(editor, { op: 'insert_lines', at: 'A1', axis: 'row' });
    setInput(editor, id, 2, 4, '100');
    sortRows(editor, id, parseRange('A2:B4'), [{ line: 1, descending: false }]);
    setInput(editor, id, 2, 1, '7');
  });
  assert.deepEqual(shown('A2:B4'), [7, 700, 2, 207, 3, 300]);
  assert.equal(shown('C2')[0], 700);
  // Four changes in one transaction need a single undo. B3 is 2*10+1 = 21 again, and C1 reads 30.
  editor.undo();
  assert.deepEqual(shown('A1:C3'), [3, 30, 30, 1, 10, null, 2, 21, null]);
});

test('the next sort begins with the levels of the last one', () => {
  const { editor, id } = filled({ A1: 'a', B1: '1', A2: 'b', B2: '2' });
  formatRange(editor, id, parseRange('A2'), { fill: '#FF0000' });
  // Column 1 occurs twice, first by fill and then by an order of its own, so levels can't be told
  // apart by their column alone.
  const levels: readonly SortLevel[] = [
    { line: 1, descending: false, look: { kind: 'fill', color: '#FF0000' } },
    { line: 2, descending: true },
    { line: 1, descending: false, list: ['b', 'a'] },
  ];
  const last = (range: string) => lastSort(editor.book, editor.sheet(id), parseRange(range));
  sortRows(editor, id, parseRange('A1:B2'), levels, { caseSensitive: true });
  // The range asked for may have more rows than the sorted one (A1:B3 after A1:B2), but not more
  // columns: for A1:C3 no former sort is found. `columns` comes back as false although it was
  // never passed.
  assert.deepEqual(last('A1:B3'), { levels, caseSensitive: true, columns: false });
  assert.equal(last('A1:C3'), undefined);
});

test('a list numbered by one formula isn’t torn apart by a sort', () => {
  // The formula in A1 fills A1:A3 as one array, so its rows can't be moved singly. The sort must
  // throw before it writes anything, which the unchanged values show.
  const { editor, id, shown } = filled({ A1: '=SEQUENCE(3)', B1: 'c', B2: 'a', B3: 'b' });
  const sort = () => sortRows(editor, id, parseRange('A1:B3'), [{ line: 2, descending: false }]);
  assert.throws(sort, /part of an array/);
  assert.deepEqual(shown('A1:B4'), [1, 'c', 2, 'a', 3, 'b', null, null]);
});

test('subtotals sum up each group, and go again with their outline', () => {
  const { editor, id, shown } = filled({
    A1: 'K',
    B1: 'V',
    A2: 'a',
    B2: '1',
    A3: 'a',
    B3: '2',
    A4: 'b',
    B4: '4',
    // All that came so far: no result of a group.
    C2: '=SUBTOTAL(9,B$2:B2)',
    C3: '=SUBTOTAL(9,B$2:B3)',
    C4: '=SUBTOTAL(9,B$2:B4)',
  });
  const options = { by: 1, kind: 'sum', columns: [2], replaces: true, breaksPages: true } as const;
  // Both rounds use the same sheet, so the second one works only if the first removal left nothing
  // behind. Two groups and the grand total add three rows, from A1:C4 to A1:C7. With totals below,
  // the groups give 1+2 = 3 and 4, and 7 comes last; with totals above, 7 is in row 2. Details
  // have outline level 2, group totals 1, the grand total 0.
  for (const below of [true, false]) {
    const add = () => finished(addingSubtotals(editor, id, parseRange('A1:C4'), { ...options, below }));
    const written = editor.transact('Subtotals', add);
    assert.equal(rangeText(written), 'A1:C7');
    assert.deepEqual(shown('B2:B7'), below ? [1, 2, 3, 4, 4, 7] : [7, 3, 1, 2, 4, 4]);
    const levels = [2, 3, 4, 5, 6, 7].map(row => editor.sheet(id).rowOutline.get(row) ?? 0);
    assert.deepEqual(levels, below ? [2, 2, 1, 2, 1, 0] : [0, 1, 2, 2, 1, 2]);
    // The running totals in column C are SUBTOTAL formulas as well, yet their rows are data.
    // Taking them for group results would delete rows 2 to 4.
    assert.equal(rangeText(removeSubtotals(editor, id, written)), 'A1:C4');
    assert.deepEqual([shown('B1:B5'), editor.sheet(id).rowOutline.size], [['V', 1, 2, 4, null], 0]);
  }
});

/** Sums of column B for each value of column A. */
const sumsOfB = {
  by: 1,
  kind: 'sum',
  columns: [2],
  replaces: true,
  breaksPages: false,
  below: true,
} as const;

test('subtotals are there for people whose formulas have other names and signs, too', () => {
  const { editor, id } = filled({ A1: 'K', B1: 'V', A2: 'a', B2: '1' });
  // This second editor works on the same book, but with German formulas. What is stored must still
  // be the English name with commas, or the formula would depend on who added it.
  const german = new WorkbookEditor(editor.book, { locale: 'de-DE', formulaLanguage: 'de' });
  german.transact('Subtotals', () => finished(addingSubtotals(german, id, parseRange('A1:B2'), sumsOfB)));
  assert.equal(german.sheet(id).cells.at(3, 2)?.formula, 'SUBTOTAL(9,B2:B2)');
});

test('a total right below the list stays right with subtotals, also with others and without any', () => {
  const { editor, id, shown } = filled({
    A1: 'K',
    B1: 'V',
    A2: 'a',
    B2: '1',
    A3: 'b',
    B3: '2',
    B4: '=SUM(B2:B3)',
  });
  // Looked up anew before each command, because the list grows and shrinks with its subtotals. The
  // total in the row below it must stay outside.
  const list = () => listAround(editor.sheet(id), { row: 2, column: 1 });
  for (const kind of ['sum', 'count', 'sum'] as const) {
    const add = () => finished(addingSubtotals(editor, id, list(), { ...sumsOfB, kind }));
    editor.transact('Subtotals', add);
    // Two groups and a grand total push the SUM from B4 to B7. It still gives 1+2 = 3, even while
    // the rows between hold counts.
    assert.deepEqual(shown('B7:B7'), [3], kind);
  }
  removeAllSubtotals(editor, id, list());
  assert.deepEqual(shown('B2:B4'), [1, 2, 3]);
});

test('totals that stand elsewhere leave new subtotals out', () => {
  const cells = { A1: 'K', B1: 'V', A2: 'a', B2: '1', A3: 'b', B3: '2', A4: 'b', B4: '3', A6: 'end' };
  // Expected are the results from before the subtotals. A plain SUM(B:B) would count the details,
  // the group results and the grand total, 6+6+6 = 18, and give 9 instead of 6/2 = 3. The other
  // cases reach the same cells through nested calls, absolute references, a defined name, a range
  // of one cell right above a new row, and a condition.
  const cases = [
    ['=SUM(B:B)/2', 3],
    ['=ROUND(AVERAGE(B2:B4),1)+MAX($B$2:$B$4)', 5],
    ['=COUNT(Values,B2)', 4],
    ['=SUM(B2:B2)', 1],
    ['=SUMIF(A2:A4,"b",B2:B4)', 5],
  ] as const;
  for (const [formula, expected] of cases) {
    const { editor, id, shown } = filled(cells);
    runRecord(editor, { op: 'define_name', name: 'Values', refersTo: '=One!$B$2:$B$4' });
    setInput(editor, id, 1, 5, formula);
    const list = listAround(editor.sheet(id), { row: 2, column: 1 });
    editor.transact('Subtotals', () => finished(addingSubtotals(editor, id, list, sumsOfB)));
    assert.deepEqual(shown('E1:E1'), [expected], formula);
  }
});

test('a person is told of subtotals in charts of the list alone', () => {
  const { editor } = filled({ A1: 'K', B1: 'V', A2: 'a', B2: '1', A3: 'b', B3: '2', D1: 'x', D2: '3' });
  runRecord(editor, { op: 'insert_chart', at: 'A1:B3', form: 'column' });
  const [sheet] = editor.book.sheets;
  // A range counts as charted when it reaches beyond the chart's cells (A1:B9) and when it is only
  // one of them (B3). D1:D2 is on the same sheet but feeds no chart.
  const seen = ['A1:B9', 'B3', 'D1:D2'].map(range => isCharted(editor.book, sheet, parseRange(range)));
  assert.deepEqual(seen, [true, true, false]);
});

test('new subtotals leave the formulas alone that go on from the result of all, also from that of a former table', () => {
  const list = { A1: 'K', B1: 'V', A2: 'a', B2: '1', A3: 'b', B3: '2' };
  const { editor, id, shown } = filled({ ...list, A4: 'Total', B4: '=SUBTOTAL(109,B2:B3)', D1: '=B4' });
  const add = (range: string) =>
    editor.transact('Subtotals', () => finished(addingSubtotals(editor, id, parseRange(range), sumsOfB)));
  // The former total in row 4 is replaced, not summed up as data. Rows 2 to 6 are now a, its
  // total, b, its total, and the grand total, which B6 holds and the discount reads.
  add('A1:B4');
  setInput(editor, id, 7, 1, 'Discount');
  setInput(editor, id, 7, 2, '=B6*10%');
  // The new row lands at the start of group b, above its 2, and pushes the grand total to row 7
  // and the discount to row 8.
  insertLines(editor, id, 'row', 4, 1);
  setInput(editor, id, 4, 1, 'b');
  setInput(editor, id, 4, 2, '7');
  // The range given includes the discount, but the result ends at row 7: a formula that goes on
  // from the grand total is no data. Group b is now 7+2 = 9, the grand total 1+9 = 10 and the
  // discount 10% of it, 1.
  assert.equal(rangeText(add('A1:B8')), 'A1:B7');
  assert.deepEqual(shown('B2:B8'), [1, 1, 7, 2, 9, 10, 1]);
  assert.deepEqual(shown('D1:D1'), [10]);
  const levels = [2, 3, 4, 5, 6, 7, 8].map(row => editor.sheet(id).rowOutline.get(row) ?? 0);
  assert.deepEqual(levels, [2, 1, 2, 2, 1, 0, 0]);
  removeAllSubtotals(editor, id, parseRange('A1:B8'));
  // The group totals are gone, but the 10 stays in B5, where the discount and D1 still read it.
  assert.deepEqual([shown('B2:B6'), shown('D1:D1')], [[1, 7, 2, 10, 1], [10]]);
  assert.equal(editor.sheet(id).rowOutline.size, 0);
});

test('subtotals within subtotals have a level each, whichever came first, and one grand total', () => {
  const cells = (rows: readonly string[]) =>
    rows.flatMap((row, at) => row.split(' ').map((text, column) => [`${'ABC'[column]}${at + 1}`, text]));
  // An entry is the outline level, then the value in column C, from row 2 on. Four details, three
  // inner totals, two outer ones and one grand total make ten rows, whichever column was grouped
  // first.
  const expected = {
    true: ['3 1', '3 2', '2 3', '3 4', '2 4', '1 7', '3 8', '2 8', '1 8', '0 15'],
    false: ['0 15', '1 7', '2 3', '3 1', '3 2', '2 4', '3 4', '1 8', '2 8', '3 8'],
  };
  for (const below of [true, false]) {
    for (const columns of [
      [1, 2],
      [2, 1],
    ]) {
      // Groups end with those around them, also where the next one has the same name.
      const last = columns[0] === 1 ? 'y q 8' : 'y r 8';
      const { editor, id, shown } = filled(
        Object.fromEntries(cells(['K L V', 'x p 1', 'x p 2', 'x q 4', last])),
      );
      let list = parseRange('A1:C5');
      for (const by of columns) {
        const options = {
          by,
          kind: 'sum',
          columns: [3],
          replaces: false,
          breaksPages: false,
          below,
        } as const;
        // The second pass needs the range that the first one returned, as the list has grown by
        // then. `replaces` is false, or the first totals would go again.
        list = editor.transact('Subtotals', () => finished(addingSubtotals(editor, id, list, options)));
      }
      const found = shown('C2:C11').map(
        (value, at) => `${editor.sheet(id).rowOutline.get(at + 2) ?? 0} ${value}`,
      );
      assert.deepEqual(found, expected[`${below}`], `${columns} ${below}`);
      // One call removes the totals of both passes, with the outline.
      assert.equal(rangeText(removeSubtotals(editor, id, list)), 'A1:C5');
      assert.deepEqual([shown('C1:C6'), editor.sheet(id).rowOutline.size], [['V', 1, 2, 4, 8, null], 0]);
    }
  }
});

test('links, checkboxes, styles and formats come back from the file', () => {
  const { editor, id, again } = filled({ A1: 'site', A2: '5', A3: '1.5' });
  const address = 'https://example.org/?a=1&b=2';
  insertHyperlink(editor, id, parseRange('A1'), { address, tip: 'there' });
  insertCheckboxes(editor, id, [parseRange('B1:B2')]);
  toggleCheckboxes(editor, id, [parseRange('B2')]);
  setInput(editor, id, 1, 3, '=B2');
  formatRange(editor, id, parseRange('C1'), { checkbox: true });
  // C1 is a checkbox that shows B2. The call returns true although the formula stays, so this
  // result doesn't mean that the value was changed.
  assert.equal(toggleCheckboxes(editor, id, [parseRange('C1')]), true);
  assert.equal(editor.sheet(id).cells.get('C1')?.formula, 'B2', 'a click leaves the formula');
  const bad = builtInStyles.find(({ name }) => name === 'Bad')!;
  formatRange(editor, id, parseRange('A2'), cellStylePatch(bad, editor.book.normalFont));
  formatRange(editor, id, parseRange('A3'), { numberFormat: '0.0"x"' });
  const saved = again();
  const { cells } = saved.sheet(id);
  assert.deepEqual(
    sheetLinks(saved.book, saved.sheet(id)).map(({ target, tip }) => [target, tip]),
    [[address, 'there']],
  );
  assert.deepEqual(
    ['B1', 'B2'].map(each => [cells.get(each)?.value, cells.get(each)?.style.checkbox]),
    [
      [false, true],
      [true, true],
    ],
  );
  // Hyperlink was never applied by name: inserting the link brought it along. Bad came with the
  // patch for A2.
  assert.deepEqual(
    namedStyles(saved.book).map(({ name }) => name),
    ['Normal', 'Hyperlink', 'Bad'],
  );
  assert.equal(cells.get('A2')?.style.font.color, '#9C0006');
  assert.deepEqual(customNumberFormats(saved.book), ['0.0"x"']);
  // '0.00' is a number format built into spreadsheets, not one of the workbook's own, so it can't
  // be deleted. Deleting the custom one sets its cell A3 back to General.
  assert.equal(deleteNumberFormat(saved, '0.00'), false);
  assert.equal(deleteNumberFormat(saved, '0.0"x"'), true);
  assert.equal(saved.sheet(id).cells.get('A3')?.style.numberFormat, 'General');
  // Removing a link takes its look away, too, here the underline.
  removeHyperlinks(saved, id, [parseRange('A1:C3')]);
  assert.deepEqual(sheetLinks(saved.book, saved.sheet(id)), []);
  assert.equal(saved.sheet(id).cells.get('A1')?.style.font.underline, undefined);
});

test('a deleted number format is gone from new cells, too, where all cells have it from the start', () => {
  // The only cell format in the file, the one at index 0, uses the custom number format. Cells
  // without a style of their own take that index, so cleaning up existing cells wouldn't be
  // enough: this sheet has none, and A1 is typed in only after the deletion.
  const styles = `<styleSheet ${sheetNamespaces}><numFmts count="1"><numFmt numFmtId="164" formatCode="0.0&quot;x&quot;"/></numFmts><cellXfs count="1"><xf numFmtId="164"/></cellXfs></styleSheet>`;
  const links = relationships({
    rId1: ['worksheet', 'worksheets/sheet1.xml'],
    rId2: ['styles', 'styles.xml'],
  });
  const parts = { 'xl/styles.xml': styles, 'xl/_rels/workbook.xml.rels': links };
  const editor = new WorkbookEditor(parseXlsx(sheetFile({ One: '<sheetData/>' }, parts)));
  const [{ id }] = editor.book.sheets;
  assert.equal(deleteNumberFormat(editor, '0.0"x"'), true);
  setInput(editor, id, 1, 1, '5');
  assert.equal(editor.sheet(id).cells.get('A1')?.style.numberFormat, 'General');
});

test('totals right below a list are no lines of it, wherever it is sorted, filtered or summed up', () => {
  const lines = { A1: 'field', B1: 't', A2: 'Hill', B2: '5', A3: 'Mill', B3: '7' };
  // A SUM over the column right below the list is left out, even if it starts at the heading, and
  // so are the lines that go on from it (tax, sum). B2+B3 is an ordinary row, and a SUM with data
  // below it stays within the list. A grand total by SUBTOTAL belongs to the list, so that new
  // subtotals can replace it.
  const cases = [
    [{ A4: 'all', B4: '=SUM(B2:B3)' }, 'A1:B3'],
    [{ A4: 'all', B4: '=SUM($B$1:$B$3)', A5: 'tax', B5: '=B4*0.2', A6: 'sum', B6: '=SUM(B4:B5)' }, 'A1:B3'],
    [{ A4: 'Oak', B4: '=B2+B3' }, 'A1:B4'],
    [{ A4: 'both', B4: '=SUM(B2:B3)', A5: 'Oak', B5: '9' }, 'A1:B5'],
    [{ A4: 'Grand Total', B4: '=SUBTOTAL(9,B2:B3)' }, 'A1:B4'],
  ] as const;
  for (const [below, expected] of cases) {
    const { editor, id } = filled({ ...lines, ...below });
    assert.equal(rangeText(listAround(editor.sheet(id), { row: 2, column: 2 })), expected);
  }
});

test('cut rows and cells change places with those between; formulas follow them', () => {
  // The cut goes in before the cell named second: row 2 before row 5 gives 1, 3, 4, 2, 5. A3
  // before A4 is where it already stands, so nothing changes.
  for (const [cut, place, column] of [
    ['A2:XFD2', 'C5', [1, 3, 4, 2, 5]],
    ['A4:XFD4', 'A2', [1, 4, 2, 3, 5]],
    ['A1:A2', 'A5', [3, 4, 1, 2, 5]],
    ['A4:A4', 'A1', [4, 1, 2, 3, 5]],
    ['A3:A3', 'A4', [1, 2, 3, 4, 5]],
  ] as const) {
    const numbers = Object.fromEntries([1, 2, 3, 4, 5].map(each => [`A${each}`, String(each)]));
    const { editor, id, shown } = filled({ ...numbers, C9: '=A2*10+A4', D9: '=SUM(A1:A4)' });
    const copied = copiedCells(editor.book, editor.sheet(id), [parseRange(cut)], true);
    const { top: row, left } = parseRange(place);
    const written = editor.transact('Insert', () =>
      finished(insertingCopied(editor, id, { row, column: left }, copied, 'down')),
    );
    assert.deepEqual(shown('A1:A5'), column, cut);
    // References follow the moved cells, so C9 is still 2*10+4 = 24, and the sum stays 1+2+3+4 =
    // 10.
    assert.deepEqual(shown('C9:D9'), [24, 10]);
    // The numbers equal their first rows, so the row digit in `cut` is also the first value that
    // must appear in the range written. Empty cells of a whole row are skipped.
    assert.equal(shown(rangeText(written)).find(Boolean), Number(cut[1]));
    editor.undo();
    assert.deepEqual(shown('A1:A5'), [1, 2, 3, 4, 5]);
  }
});

test('copied cells bring arrays and links along, also into another workbook', () => {
  const { editor, id, shown } = filled({ A1: '=SEQUENCE(3)', B1: 'x', C1: '=One!A1' });
  insertHyperlink(editor, id, parseRange('B1'), { location: 'One!A9' });
  const rule = { test: { kind: 'formula', formula: '=A1>1' }, format: { fill: '#FF0000' } } as const;
  addRule(editor, id, [parseRange('A1:A9')], rule);
  const copied = copiedCells(editor.book, editor.sheet(id), [parseRange('A1:C3')]);
  pasteCells(editor, id, parseRange('E1'), copied);
  assert.deepEqual(shown('E1:E3'), [1, 2, 3]);
  assert.equal(sheetLinks(editor.book, editor.sheet(id)).length, 2);
  const other = filled({});
  // Cloning stands for the way between two workbooks: what is carried must be plain data, without
  // functions or ties to the first book.
  const carried = structuredClone(carriedCells(copied));
  pasteCells(other.editor, other.id, parseRange('B2'), arrivedCells(other.editor.book, carried));
  assert.deepEqual(other.shown('B2:D4'), [1, 'x', 1, 2, null, null, 3, null, null]);
  const arrived = other.editor.sheet(other.id);
  // The formula named a sheet of the first workbook, so only its value 1 arrives, although the
  // other workbook has a sheet One as well.
  assert.equal(arrived.cells.get('D2')?.formula, undefined);
  // Of the rule on A1:A9 only the copied rows 1 to 3 come along. They land in B2:B4, and A1 in the
  // formula becomes B2.
  const [carriedRule] = listedRules(other.editor.book, arrived);
  assert.deepEqual([carriedRule.ranges, carriedRule.formulas], ['B2:B4', ['B2>1']]);
  assert.deepEqual(carriedRule.format?.fill, { kind: 'solid', color: '#FF0000' });
});
