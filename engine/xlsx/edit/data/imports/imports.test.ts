/*
 * Runs texts through import, refresh, undo and saving on workbooks built in memory, and compares
 * the cells that result. Most tests call `imported`, which types cells and connects a range in one
 * step, then change the sheet as a person would, refresh with a new text and read values back.
 * Expected results are mostly compact strings made from a few columns, so that one comparison
 * covers rows, notes and sums together. The last test needs no workbook and checks the guesses of
 * number signs and date order alone.
 */
import assert from 'node:assert/strict';
import { test } from 'node:test';
import { finished } from '#core/bytes/paced.ts';
import { relationships, sheetFile } from '#test-support/office-file.ts';
import { setInput } from '#xlsx/edit/cells/enter.ts';
import { sortRows } from '#xlsx/edit/data/sorting/sort-rows.ts';
import { deleteLines, insertLines } from '#xlsx/edit/lines/shift-lines.ts';
import { runRecord } from '#xlsx/edit/records/run-record.ts';
import { insertSheet } from '#xlsx/edit/sheets/sheet-commands.ts';
import { changeName, deleteName } from '#xlsx/edit/workbook/names.ts';
import { WorkbookEditor } from '#xlsx/edit/workbook-editor.ts';
import { parseRange, rangeText } from '#xlsx/model/address.ts';
import { parseXlsx } from '#xlsx/read/workbook.ts';
import { saveWorkbook } from '#xlsx/save/save-workbook.ts';
import { guessDates } from '#xlsx/text-files/date-columns.ts';
import { guessSeparators } from '#xlsx/text-files/number-signs.ts';
import { connectText } from './connect-text.ts';
import { importedTexts } from './imported-texts.ts';
import { refreshingTexts } from './refresh/refresh-texts.ts';
import type { TextSource } from './text-source.ts';

/**
 * The starting point for the other sources. It skips the second field and reads a decimal comma,
 * so tests with ordinary numbers spread it with empty formats and signs without separators.
 */
const comma: TextSource = {
  path: '/lists/prices & more.csv',
  codePage: 65_001,
  firstLine: 1,
  cuts: { kind: 'delimited', delimiters: ',', qualifier: '"', consecutive: false },
  formats: ['text', 'skip', 'DMY'],
  signs: { trailingMinus: true, separators: { decimal: ',', thousands: '.' } },
  asks: false,
};

const bytes = (text: string) => new TextEncoder().encode(text);

/**
 * The cells are typed before the range is connected, within the same step, because connectText has
 * to be called inside one. `sheetFor` may insert a sheet first; its id is kept instead of the
 * sheet itself, since edits replace what the editor shows.
 */
function imported(
  source: TextSource,
  range: string,
  cells: Readonly<Record<string, string>> = {},
  sheetFor = ({ book }: WorkbookEditor) => book.sheets[0],
) {
  const editor = new WorkbookEditor(parseXlsx(sheetFile({ 'My List': '<sheetData/>' })));
  const { id } = sheetFor(editor);
  editor.transact('Import', () => {
    for (const [address, text] of Object.entries(cells)) {
      // Typed like a person's input: '3' becomes a number and '=B2*2' a formula.
      const { top, left } = parseRange(address);
      setInput(editor, id, top, left, text);
    }
    connectText(editor, id, parseRange(range), source);
  });
  // Looks up the imports anew on each call, so it works after ranges have moved or an import has
  // ended; with none left it passes an empty list. Every import of the book gets the same bytes.
  // `finished` runs the steps to their end, so values can be read right after.
  const refresh = (text: string, path?: string) => {
    const files = importedTexts(editor.book).map(({ part }) => ({ part, bytes: bytes(text), path }));
    finished(editor.transactInSteps('Refresh', () => refreshingTexts(editor, files)));
  };
  // Takes addresses parted by blanks and gives null for a cell without a value. The sheet is
  // fetched on each call, so the values after an undo are current.
  const values = (addresses: string) =>
    addresses.split(' ').map(address => editor.sheet(id).cells.get(address)?.value ?? null);
  return { editor, id, refresh, values };
}

// The two sources differ in each field: delimited or fixed cuts, code page, first line, formats,
// signs and whether to ask. The strict comparison also wants separators that were not given to be
// absent after reading, not filled in.
test('a saved workbook knows where its text came from, and how it is cut', () => {
  const fixed: TextSource = {
    ...comma,
    path: 'C:\\lists\\wide.prn',
    codePage: 1252,
    firstLine: 3,
    cuts: { kind: 'fixed', breaks: [8, 20] },
    formats: ['general', 'skip', 'general'],
    signs: { trailingMinus: true },
    asks: true,
  };
  for (const source of [comma, fixed]) {
    const { editor } = imported(source, 'B2:C4');
    const again = parseXlsx(saveWorkbook(editor.book, editor.saved));
    const [found] = importedTexts(again);
    assert.deepEqual(found.source, source);
    assert.equal(rangeText(found.range), 'B2:C4');
  }
});

// One field with a leading zero decides for its whole column: 2067 was typed as a number and comes
// back as the text '2067', so that both codes are of one kind. The sums beside it remain numbers,
// 0.5 among them.
test('codes that begin with zeros keep them when a refresh brings the first such one', () => {
  const plain: TextSource = { ...comma, formats: [], signs: { trailingMinus: true } };
  const { refresh, values } = imported(plain, 'A1:B3', { A1: 'code', B1: 'sum', A2: '2067', B2: '3' });
  refresh('code,sum\n2067,3\n01067,0.5');
  assert.deepEqual(values('A2 B2 A3 B3'), ['2067', 3, '01067', 0.5]);
});

// Five lines replace three, so what stood below moves down by two: A5 to A7, and the sum from B6
// to B8, now 5 + 6 + 7 = 18 over the longer range. D3 stays, since an empty column parts it from
// the list. The second text has two lines and three fields, which brings 'below' back up to A4 and
// widens the range to A1:C2. One undo takes back that whole refresh and leaves the first one in
// place.
test('a refresh brings new lines without writing over what stands below, and formulas follow', () => {
  const plain: TextSource = { ...comma, formats: [], signs: { trailingMinus: true } };
  const cells = { A1: 'item', B1: 'sum', A2: 'tea', B2: '3', A3: 'jam', B3: '4', A5: 'below', D3: 'beside' };
  const { editor, refresh, values } = imported(plain, 'A1:B3', { ...cells, B6: '=SUM(B1:B3)' });
  refresh('item,sum\ntea,5\nrye,6\nsalt\njam,7\n', '/new/prices.csv');
  assert.deepEqual(values('B2 A4 B4 A5 B5 A7 B8 D3'), [5, 'salt', null, 'jam', 7, 'below', 18, 'beside']);
  assert.equal(importedTexts(editor.book)[0].source.path, '/new/prices.csv');
  refresh('item,sum,left\ntea,1,2\n');
  assert.deepEqual(values('B2 C2 A3 A4 B5 D3'), [1, 2, null, 'below', 1, 'beside']);
  assert.equal(rangeText(importedTexts(editor.book)[0].range), 'A1:C2');
  editor.undo();
  assert.deepEqual(values('A5 B5 A7 B8'), ['jam', 7, 'below', 18]);
  assert.equal(editor.undoLabel, 'Refresh');
});

// The range B1:E2 has four columns for five fields, as the fourth field is skipped. Deleting
// column C takes `code` away, and the column inserted at D parts `day` from `sum`. The next text
// also brings a field `new`, which goes behind the others into F, while D3 of the new line stays
// empty.
test('a refresh leaves deleted columns away, and those between the imported ones alone', () => {
  const plain: TextSource = { ...comma, formats: ['general', 'general', 'DMY', 'skip', 'general'] };
  const { editor, id, refresh, values } = imported(plain, 'B1:E2');
  refresh('item,code,day,x,sum\ntea,7,01.02.2026,x,5');
  deleteLines(editor, id, 'column', [{ from: 3, to: 3 }]);
  insertLines(editor, id, 'column', 4, 1);
  setInput(editor, id, 2, 4, 'mine');
  assert.deepEqual(values('B2 C2 D2 E2'), ['tea', 46_054, 'mine', 5]);
  refresh('item,code,day,x,sum,new\ntea,8,02.02.2026,x,6,n\nrye,9,03.02.2026,x,7,m');
  const expected = ['tea', 46_055, 'mine', 6, 'n', 'rye', 46_056, null, 7, 'm'];
  assert.deepEqual(values('B2 C2 D2 E2 F2 B3 C3 D3 E3 F3'), expected);
  // Skipped fields don't count: item is 0, code 1, day 2, sum 3 and new 4. The missing 1 is the
  // deleted column and the undefined one is the person's own, and both have to survive saving.
  const again = importedTexts(parseXlsx(saveWorkbook(editor.book, editor.saved)))[0];
  assert.deepEqual(again.columns, { fields: [0, 2, undefined, 3, 4], known: 5 });
});

// The same kinds of insertion on a sheet made in the editor instead of read from a file. After
// them `sum` stands in C and jam in row 4, so the refresh has to pass over column B and row 3.
test('columns and lines that are put into a text stay on a new sheet, too', () => {
  const plain: TextSource = { ...comma, formats: [], signs: { trailingMinus: true } };
  const cells = { A1: 'item', B1: 'sum', A2: 'tea', B2: '3', A3: 'jam', B3: '4' };
  const { editor, id, refresh, values } = imported(plain, 'A1:B3', cells, editor => insertSheet(editor));
  insertLines(editor, id, 'column', 2, 1);
  insertLines(editor, id, 'row', 3, 1);
  setInput(editor, id, 2, 2, 'green');
  setInput(editor, id, 3, 1, 'my own');
  refresh('item,sum\ntea,5\njam,6');
  assert.deepEqual(values('A2 B2 C2 A3 A4 C4'), ['tea', 'green', 5, 'my own', 'jam', 6]);
});

// C holds a formula over `sum`, and the total stands directly below the list. A new field goes
// behind the known ones and pushes `year` on, wherever the text has it; swapped fields stay in
// their old columns. When `who` is gone, `sum` moves to the front and the formulas follow it. When
// neither header is known, the columns are taken by their position.
test('columns are known by their headers when a text has others between them, and so are the sums', () => {
  const plain: TextSource = { ...comma, formats: [], signs: { trailingMinus: true } };
  const cells = { A1: 'who', B1: 'sum', A2: 'Ida', B2: '1', A3: 'Max', B3: '2', C1: 'year', A4: 'all' };
  const formulas = { C2: '=B2*12', C3: '=B3*12', B4: '=SUM(B2:B3)' };
  const cases = [
    [
      'who,town,sum\nIda,Ulm,1\nMax,Rom,3\nEva,Bern,5',
      'who sum town year|Ida 1 Ulm 12|Max 3 Rom 36|Eva 5 Bern 60|all 9',
    ],
    ['who,town,sum\nIda,Ulm,4', 'who sum town year|Ida 4 Ulm 48|all 4'],
    ['sum,who\n3,Ida\n4,Max', 'who sum year|Ida 3 36|Max 4 48|all 7'],
    ['sum,day\n3,Mo\n4,Tu', 'sum day year|3 Mo 36|4 Tu 48|all 7'],
    ['name,total\nIda,3\nMax,4', 'name total year|Ida 3 36|Max 4 48|all 7'],
  ] as const;
  for (const [text, expected] of cases) {
    const { editor, id, refresh } = imported(plain, 'A1:B3', { ...cells, ...formulas });
    // The second round reads the same text against what the first one stored, so it must change
    // nothing.
    for (const _ of ['once', 'and again']) {
      refresh(text);
      const rows = [1, 2, 3, 4, 5].map(row =>
        [1, 2, 3, 4]
          .map(column => editor.sheet(id).cells.valueAt(row, column) ?? '')
          .join(' ')
          .trim(),
      );
      // Runs of blanks shrink to one and empty rows at the end go, so this compares the order of
      // the values and not which cells between them are empty.
      assert.equal(
        rows
          .map(row => row.replace(/ +/g, ' '))
          .join('|')
          .replace(/\|+$/, ''),
        expected,
      );
    }
  }
});

// D is calculated from the lines although C is empty, so it is filled for new lines and its sum
// moves: 10 + 2 + 12 + 4 = 28 in D6. F holds plain texts apart from the list, so F4 keeps its row.
// With two lines left the sum returns to D4, 4 + 10 = 14.
test('what is calculated from each line goes with it, also behind an empty column', () => {
  const plain: TextSource = { ...comma, formats: [], signs: { trailingMinus: true } };
  const cells = { A1: 'who', B1: 'sum', A2: 'Ida', B2: '1', A3: 'Max', B3: '2' };
  const afar = { D1: 'twice', D2: '=B2*2', D3: '=B3*2', D4: '=SUM(D2:D3)', F2: 'apart', F4: 'below' };
  const { refresh, values } = imported(plain, 'A1:B3', { ...cells, ...afar });
  refresh('who,sum\nEva,5\nIda,1\nUli,6\nMax,2');
  assert.deepEqual(values('D2 D3 D4 D5 D6 F2 F4'), [10, 2, 12, 4, 28, 'apart', 'below']);
  refresh('who,sum\nMax,2\nEva,5');
  assert.deepEqual(values('D2 D3 D4 D5 F4'), [4, 10, 14, null, 'below']);
});

// A note holds its line in its row. Ida, Max and Ben keep rows 2 to 4 in whatever order they come,
// and Eva goes below. A line that is gone leaves its note beside an empty row, as in '/fee'. With
// other sums a line is still known by its name, and May between Ida and Ben counts as Max changed.
// A formula holds nothing: C2 calculates whichever line comes first, 9 * 2 = 18 for Eva.
test('what is written beside the lines of a refreshed text stays with them, in whatever order they come', () => {
  const plain: TextSource = { ...comma, formats: [], signs: { trailingMinus: true } };
  const cells = { A1: 'who', B1: 'sum', A2: 'Ida', B2: '5', A3: 'Max', B3: '7', A4: 'Ben', B4: '5' };
  const notes = { C1: 'for', C2: 'fee', C3: 'fair', C4: 'trip' };
  const cases = [
    ['newest first', notes, 'who,sum\nEva,9\nBen,5\nMax,7\nIda,5', 'who Ida/fee Max/fair Ben/trip Eva/'],
    ['a line is gone', notes, 'who,sum\nMax,7\nBen,5', 'who /fee Max/fair Ben/trip'],
    ['gone, and a new one', notes, 'who,sum\nMax,7\nBen,5\nEva,1', 'who /fee Max/fair Ben/trip Eva/'],
    ['other numbers', notes, 'who,sum\nIda,6\nEva,6\nMax,8\nBen,6', 'who Ida/fee Max/fair Ben/trip Eva/'],
    ['another name', notes, 'who,sum\nIda,5\nMay,8\nBen,5', 'who Ida/fee May/fair Ben/trip'],
    ['all others', notes, 'who,sum\nEva,1\nKai,2', 'who Eva/fee Kai/fair /trip'],
    [
      'one note',
      { C1: 'for', C3: 'fair' },
      'who,sum\nEva,9\nBen,5\nMax,7\nIda,5',
      'who Eva/ Max/fair Ben/ Ida/',
    ],
    ['a formula', { C2: '=B2*2' }, 'who,sum\nEva,9\nIda,5', 'who Eva/18 Ida/'],
    [
      'a formula for all',
      { C2: '=B2*2', C3: '=B3*2', C4: '=B4*2' },
      'who,sum\nEva,9\nIda,5\nMax,7\nBen,5',
      'who Eva/18 Ida/10 Max/14 Ben/10',
    ],
  ] as const;
  for (const [name, beside, text, expected] of cases) {
    const { editor, id, refresh } = imported(plain, 'A1:B4', { ...cells, ...beside });
    refresh(text);
    const seen: string[] = [];
    for (let row = 2; row <= 6; row++) {
      const at = (column: number) => editor.sheet(id).cells.valueAt(row, column) ?? '';
      // Rows with a name or a note are kept, so a note whose line is gone still shows.
      if (at(1) !== '' || at(3) !== '') seen.push(`${at(1)}/${at(3)}`);
    }
    assert.equal(['who', ...seen].join(' '), expected, name);
  }
});

// The note belongs to number 12. It follows that line when its state and place change, but goes
// neither to 14 of the same customer nor to 14 in the same place; its row is then left without a
// line. When all but the number agree, 21 counts as the corrected 12.
test('what is written beside a numbered line stays with its number, whatever else changes', () => {
  const plain: TextSource = { ...comma, formats: [], signs: { trailingMinus: true } };
  const cells = { A1: 'state', B1: 'no', C1: 'who', D1: 'sum', E1: 'note', E2: 'called' };
  const lines = ['open,12,Max,7', 'open,11,Ida,5', 'open,13,Ben,5'];
  const cases = [
    ['settled, newest first', ['open,13,Ben,5', 'open,11,Ida,5', 'done,12,Max,7'], '12/called'],
    ['another one of the same customer', [lines[1], lines[2], 'open,14,Max,9'], '/called'],
    ['another one in its place', ['open,14,Eva,9', lines[1], lines[2]], '/called'],
    ['a number that was corrected', ['open,21,Max,7', lines[1], lines[2]], '21/called'],
  ] as const;
  for (const [name, text, expected] of cases) {
    const { editor, id, refresh } = imported(plain, 'A1:D4', cells);
    for (const [at, fields] of lines.entries())
      for (const [column, field] of fields.split(',').entries())
        setInput(editor, id, at + 2, column + 1, field);
    refresh(['state,no,who,sum', ...text].join('\n'));
    const { cells: now } = editor.sheet(id);
    // Collects each row that has a note, so a doubled note fails as surely as one beside the wrong
    // number.
    const seen = [2, 3, 4, 5, 6].flatMap(row =>
      now.valueAt(row, 5) ? [`${now.valueAt(row, 2) ?? ''}/${now.valueAt(row, 5)}`] : [],
    );
    assert.deepEqual(seen, [expected], name);
    // A new field at the front of every line must not push the known columns aside: `state` keeps
    // A.
    refresh(['town,state,no,who,sum', ...text.map(line => `Ulm,${line}`)].join('\n'));
    assert.equal(editor.sheet(id).cells.get('A1')?.value, 'state', name);
  }
});

// Max moves from row 3 to row 2, so hidden rows that merely kept their numbers would show Uli
// instead. The second case filters by a calculated column, whose values have to be up to date
// before rows are hidden. SUBTOTAL with 9 leaves out filtered rows, so the sum, one row lower in
// B7, is 2.
test('a filter goes on showing the lines that it asks for when others stand in their rows', () => {
  const plain: TextSource = { ...comma, formats: [], signs: { trailingMinus: true } };
  const cells = { A1: 'who', B1: 'sum', A2: 'Ida', B2: '1', A3: 'Max', B3: '2', A4: 'Eva', B4: '3' };
  const twice = { C1: 'twice', C2: '=B2*2', C3: '=B3*2', C4: '=B4*2', B6: '=SUBTOTAL(9,B2:B4)' };
  for (const [column, text] of [
    ['A', 'Max'],
    ['C', '4'],
  ] as const) {
    const { editor, id, refresh, values } = imported(plain, 'A1:B4', { ...cells, ...twice });
    runRecord(editor, { op: 'filter_rows', at: 'A1:C4', column, texts: [text] });
    refresh('who,sum\nMax,2\nUli,5\nIda,1\nEva,3');
    const { hiddenRows } = editor.sheet(id);
    assert.deepEqual(
      [values('A2 A3 C2 B7'), [2, 3, 4, 5].map(row => hiddenRows.has(row) ?? false)],
      [
        ['Max', 'Uli', 4, 2],
        [false, true, true, true],
      ],
    );
  }
});

// The row for cash is inserted into the range and has no formula in C. It counts in B but not in
// C: 5 + 9 + 7 + 5 = 26, and 10 + 14 + 10 = 34. When the text itself brings cash,9, the two become
// one line, which then gets the formula, 18. With cash,2 they are different lines and both stay.
test('lines that people write between those of a text stay, and count in its sums', () => {
  const plain: TextSource = { ...comma, formats: [], signs: { trailingMinus: true } };
  const lines = { A1: 'who', B1: 'sum', A2: 'Ida', B2: '5', A3: 'Max', B3: '7', A4: 'Ben', B4: '5' };
  const sums = { C2: '=B2*2', C3: '=B3*2', C4: '=B4*2', A6: 'total', B6: '=SUM(B2:B4)', C6: '=SUM(C2:C4)' };
  // A2:C5 are the four lines after cash has been inserted, so `change` has to run after that.
  const sortBy = (line: number, descending: boolean) => (editor: WorkbookEditor, id: number) =>
    sortRows(editor, id, parseRange('A2:C5'), [{ line, descending }]);
  // Ascending by the sum puts cash with 9 last, so new lines have to go in before it, and it stays
  // when the text has no lines at all.
  const makeLast = sortBy(2, false);
  const cases = [
    ['the same', undefined, 'Ida,5\nMax,7\nBen,5', 'Ida/5/10 cash/9/ Max/7/14 Ben/5/10 total/26/34'],
    [
      'more',
      undefined,
      'Ida,5\nMax,7\nBen,5\nEva,1',
      'Ida/5/10 cash/9/ Max/7/14 Ben/5/10 Eva/1/2 total/27/36',
    ],
    ['fewer', undefined, 'Ida,5\nMax,7', 'Ida/5/10 cash/9/ Max/7/14 total/21/24'],
    ['now in the text', undefined, 'Ida,5\nMax,7\ncash,9', 'Ida/5/10 cash/9/18 Max/7/14 total/21/42'],
    ['another of that name', undefined, 'Ida,5\ncash,2', 'Ida/5/10 cash/9/ cash/2/4 total/16/14'],
    ['sorted', sortBy(1, true), 'Ida,5\nMax,7\nBen,5', 'Ida/5/10 Max/7/14 cash/9/ Ben/5/10 total/26/34'],
    [
      'at the end',
      makeLast,
      'Ida,5\nMax,7\nBen,5\nEva,1',
      'Ida/5/10 Max/7/14 Ben/5/10 Eva/1/2 cash/9/ total/27/36',
    ],
    ['none left before it', makeLast, '', 'cash/9/ total/9/0'],
  ] as const;
  for (const [name, change, text, expected] of cases) {
    const { editor, id, refresh } = imported(plain, 'A1:B4', { ...lines, ...sums });
    insertLines(editor, id, 'row', 3, 1);
    setInput(editor, id, 3, 1, 'cash');
    setInput(editor, id, 3, 2, '9');
    change?.(editor, id);
    refresh(`who,sum\n${text}`);
    const seen: string[] = [];
    for (let row = 2; row <= 9; row++) {
      const line = [1, 2, 3].map(column => editor.sheet(id).cells.valueAt(row, column) ?? '').join('/');
      // Rows empty in all three columns are dropped, so the gap above the total doesn't show.
      if (line !== '//') seen.push(line);
    }
    assert.equal(seen.join(' '), expected, name);
  }
});

// C lies outside the imported range, yet the criteria have to grow with the sums, as SUMIFS needs
// ranges of equal size. After `food` is typed beside rye in row 4, 5 + 2 gives 7. When jam goes,
// rye moves up to row 3 together with its note, and the sum still is 7.
test('sums by what somebody wrote beside the lines take in new ones', () => {
  const plain: TextSource = { ...comma, formats: [], signs: { trailingMinus: true } };
  const cells = {
    A1: 'tea',
    B1: '5',
    C1: 'food',
    A2: 'bus',
    B2: '7',
    C2: 'way',
    B4: '=SUMIFS(B1:B2,C1:C2,"food")',
  };
  const { editor, id, refresh, values } = imported(plain, 'A1:B2', cells);
  refresh('tea,5\nbus,7\njam,1\nrye,2');
  setInput(editor, id, 4, 3, 'food');
  assert.deepEqual(values('B6 C2'), [7, 'way']);
  refresh('tea,5\nbus,7\nrye,2');
  assert.deepEqual(values('A3 C3 B5'), ['rye', 'food', 7]);
});

// The range ends above rye, but C belongs to the same list, so its formula moves down with that
// line: C5 reads B5 and gives 18. C1 and C2 calculate differently, so the new rows 3 and 4 get no
// formula. The shorter text brings everything back, with C3 reading its own row again.
test('lines that come into a list move all of those below, and formulas beside them read their own row', () => {
  const plain: TextSource = { ...comma, formats: [], signs: { trailingMinus: true } };
  const cells = {
    A1: 'tea',
    B1: '5',
    C1: '=B1*2',
    A2: 'jam',
    B2: '7',
    C2: '=C1+B2',
    A3: 'rye',
    B3: '9',
    C3: '=B3*2',
  };
  const formulas = (editor: WorkbookEditor, id: number) =>
    ['C1', 'C2', 'C3', 'C4', 'C5'].map(at => editor.sheet(id).cells.get(at)?.formula ?? '');
  const { editor, id, refresh, values } = imported(plain, 'A1:B2', cells);
  refresh('tea,5\njam,7\nsalt,1\nrice,2');
  assert.deepEqual(values('A2 A3 A4 A5 C5'), ['jam', 'salt', 'rice', 'rye', 18]);
  assert.deepEqual(formulas(editor, id), ['B1*2', 'C1+B2', '', '', 'B5*2']);
  refresh('tea,5\njam,7');
  assert.deepEqual(formulas(editor, id), ['B1*2', 'C1+B2', 'B3*2', '', '']);
});

test('a list with subtotals between its lines stays as it is', () => {
  const cells = {
    A1: 'who',
    B1: 'sum',
    A2: 'Ida',
    B2: '5',
    A3: 'Ida Total',
    C3: '=SUBTOTAL(9,C2:C2)',
    A4: 'Max',
  };
  const { refresh, values } = imported(comma, 'A1:B4', {
    ...cells,
    C1: 'net',
    C2: '=B2',
    B4: '7',
    C4: '=B4',
  });
  // The message is matched, so another error would not pass. The values after it show that the
  // refused refresh has written nothing.
  assert.throws(() => refresh('who,sum\nEva,9\nIda,5\nMax,7'), /Subtotals stand between/);
  assert.deepEqual(values('A2 A3 A4'), ['Ida', 'Ida Total', 'Max']);
});

// Sorting just the imported rows leaves the range as it is. When the typed line is sorted among
// them, the range grows to B2:C4 and 'mine' keeps its place between jam and tea.
test('lines that are sorted among those of a text stay when it is read again', () => {
  const plain: TextSource = { ...comma, formats: [], signs: { trailingMinus: true } };
  const cells = { B2: 'tea', C2: '5', B3: 'jam', C3: '7', B4: 'mine', C4: '6' };
  const cases = [
    ['B2:C3', 'B2:C3', ['jam', 'tea', 'mine']],
    ['B2:C4', 'B2:C4', ['jam', 'mine', 'tea']],
    // Only some of the columns: what was typed would be written over.
    ['C2:C4', undefined, ['tea', 'jam', 'mine']],
  ] as const;
  for (const [range, place, expected] of cases) {
    const { editor, id, refresh, values } = imported(plain, 'B2:C3', cells);
    sortRows(editor, id, parseRange(range), [{ line: 3, descending: true }]);
    const [found] = importedTexts(editor.book);
    // In the last case no import is left, so `found` is undefined, and the refresh after it
    // changes nothing.
    assert.equal(found && rangeText(found.range), place);
    refresh('jam,8\ntea,5');
    assert.deepEqual(values('B2 B3 B4'), expected, range);
  }
});

// The import is found through its name, so renaming keeps it. It ends when the name is deleted,
// when its rows are, or when a table covers as little as one of its cells, here C4.
test('an imported text goes by what becomes of its range and of the name for it', () => {
  const { editor, id } = imported(comma, 'B2:C4');
  const places = () =>
    importedTexts(editor.book).map(({ name, range }) => `${name.name} ${rangeText(range)}`);
  const [{ part, name }] = importedTexts(editor.book);
  changeName(editor, name, { name: 'Prices', refersTo: name.formula });
  assert.deepEqual(places(), ['Prices B2:C4']);
  // Read again here, because `name` from above still has the name before the change.
  const ends = [
    () => deleteName(editor, importedTexts(editor.book)[0].name),
    () => deleteLines(editor, id, 'row', [{ from: 1, to: 5 }]),
    () => runRecord(editor, { op: 'create_table', at: 'C4:D9' }),
  ];
  // Each end also has to take away the name, the query table's part and the connections part,
  // which no other import needs. The undo brings the import back, so each way starts from the same
  // state.
  for (const end of ends) {
    end();
    assert.deepEqual([places(), editor.book.names, editor.book.package.has(part)], [[], [], false]);
    assert.ok(!editor.book.package.has('xl/connections.xml'));
    editor.undo();
    assert.deepEqual(places(), ['Prices B2:C4']);
  }
});

// The ids deliberately run across the numbers of the sheet files. The new link takes rId2, styles
// and the following sheet move up by one, and rIdx, which has no number, stays.
test('connections stand before styles and texts, and every link of the workbook leads where it did', () => {
  const links = relationships({
    rId1: ['worksheet', 'worksheets/sheet2.xml'],
    rId2: ['styles', 'styles.xml'],
    rId3: ['worksheet', 'worksheets/sheet1.xml'],
    rIdx: ['theme', 'theme/theme1.xml'],
  });
  const sheet = (value: number) => `<sheetData><row r="1"><c r="A1"><v>${value}</v></c></row></sheetData>`;
  const names = { One: sheet(1), Two: sheet(2), Three: sheet(3) };
  const file = sheetFile(names, { 'xl/_rels/workbook.xml.rels': links, 'xl/theme/theme1.xml': '<theme/>' });
  const editor = new WorkbookEditor(parseXlsx(file));
  editor.transact('Import', () => connectText(editor, editor.book.sheets[0], parseRange('A1'), comma));
  const after = parseXlsx(saveWorkbook(editor.book, editor.saved));
  const ids = after.package
    .relationships(after.part)
    .map(({ id, target }) => `${id} ${target.split('/').at(-1)}`);
  assert.deepEqual(ids, [
    'rId1 sheet2.xml',
    'rId3 styles.xml',
    'rId4 sheet1.xml',
    'rIdx theme1.xml',
    'rId2 connections.xml',
  ]);
  // The numbers in A1 differ, so a sheet whose id now led to another file would show a wrong
  // value.
  assert.deepEqual(
    after.sheets.map(({ name, cells }) => [name, cells.get('A1')?.value]),
    editor.book.sheets.map(({ name, cells }) => [name, cells.get('A1')?.value]),
  );
});

// A single group of three, as in 1,290, may be either kind, and 2,5 beside 2.5 contradicts itself.
// 07.0180 must not count as a decimal point, so 2,5 alone decides there.
test('signs and dates are guessed where a file leaves no doubt', () => {
  const separators = [
    [['Amount', '2635,49', '1.290,31 EUR'], ',.'],
    [['1,290.31', '7'], '.,'],
    [['1,290', '1.290'], undefined],
    [['2,5', '2.5'], undefined],
    [['07.0180;2,5', '06.0030;1'], ',.'],
  ] as const;
  for (const [fields, signs] of separators) {
    const found = guessSeparators(fields.map(field => field.split(';')));
    assert.equal(found && found.decimal + found.thousands, signs, fields.join(' '));
  }
  // A part above 12 settles the order, as 14 does in 3/14/2025; with slashes nothing else does,
  // while points mean the day comes first. 01.15.12 goes against that and gives nothing. Lines
  // above the dates are passed over, and a time may follow a date, but other text below them
  // leaves the column in doubt. Endings like 003 or 0068 are codes, not years.
  const dates = [
    [['Date', '28.01.2025', '02.03.2025'], 'DMY'],
    [['1.2.2025', '3.4.2025'], 'DMY'],
    [['Account 12', '1.1.2025 - 31.12.2025', 'Date', '28.01.2025'], 'DMY'],
    [['1/2/2025', '3/14/2025'], 'MDY'],
    [['1/2/2025', '3/4/2025'], undefined],
    [['2025-01-31'], 'YMD'],
    [['Sent', '02/10/2026 07:44', '21/11/2026 11:05 pm'], 'DMY'],
    [['2026-10-18T06:50:00Z'], 'YMD'],
    [['1.2.2025', 'soon', 'later'], undefined],
    [['24.12.25', '2.1.26'], 'DMY'],
    [['Account', '01.04.003', '12.10.001'], undefined],
    [['Account', '01.04.0068', '12.10.0109'], undefined],
    [['1.2.2025', '31.12.9999'], 'DMY'],
    [['1.2.3', '1.2.4'], undefined],
    [['01.04.12', '01.15.12'], undefined],
  ] as const;
  // Each field becomes a record of its own, so the whole list is column 0.
  for (const [fields, order] of dates)
    assert.equal(guessDates(fields.map(field => [field])).get(0), order, fields.join(' '));
});
