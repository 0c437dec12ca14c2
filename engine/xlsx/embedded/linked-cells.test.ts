/*
 * Builds small workbooks in memory and checks which cells a link into them yields, before and
 * after the sheet has changed. Some tests write the labels by hand; others take them from a first
 * call of linkedCells on the earlier workbook and hand them to a second call on the changed one.
 * Results are cut out of the returned HTML and compared as plain strings, with a mark of its own
 * for a doubtful find.
 */
import assert from 'node:assert/strict';
import { test } from 'node:test';
import type { RangeLabels } from '#core/linked-files/range-labels.ts';
import { sheetFile, sheetNamespaces } from '#test-support/office-file.ts';
import { linkedCells } from './linked-cells.ts';

test('a link names cells by their numbers, by a name or not at all', () => {
  // Column letters come from `AB`, so a row takes at most two values.
  const row = (number: number, ...values: number[]) =>
    `<row r="${number}">${values.map((value, at) => `<c r="${'AB'[at]}${number}"><v>${value}</v></c>`).join('')}</row>`;
  // Another program saved the last one without its result.
  const sheet = `<sheetData>${row(1, 1, 2)}${row(2, 3, 4).replace('<v>4</v>', '<f>B1*2</f>')}</sheetData>`;
  const names = '<definedName name="Sums">\'My Sheet\'!$B$1:$B$2</definedName>';
  const book = sheetFile(
    { 'My Sheet': sheet },
    {
      'xl/workbook.xml': `<workbook ${sheetNamespaces}><sheets><sheet name="My Sheet" sheetId="1" r:id="rId1"/></sheets><definedNames>${names}</definedNames></workbook>`,
    },
  );
  // Undefined when nothing is found. Empty cells would drop out, as the pattern wants at least one
  // character.
  const texts = (item?: string) =>
    linkedCells(book, item, 'en-US')
      ?.html.match(/(?<=>)[^<>]+(?=<\/td>)/g)
      ?.join();
  assert.equal(texts("'My Sheet'!R1C1:R2C1"), '1,3');
  // B2 has only the formula B1*2 in the file, so 4 appears only if the workbook is calculated
  // first: 2 * 2.
  assert.equal(texts('My Sheet!Z2S2'), '4');
  assert.equal(texts('Sums'), '2,4');
  assert.equal(texts(), '1,2,3,4');
  // No labels are passed, so a missing sheet isn't searched for under another name.
  assert.deepEqual([texts('Gone!R1C1'), texts('Gone')], [undefined, undefined]);
});

/** Words and numbers by rows, with `-` for an empty cell. */
function bookOf(rows: string): Uint8Array {
  const cells = rows.split('\n').map((row, at) => {
    // A lone dash becomes an empty string and is filtered out below, so no cell is written for it.
    // A minus sign would be lost the same way.
    const texts = row
      .split(' ')
      .map((text, column) => [`${'ABCDE'[column]}${at + 1}`, text.replace('-', '')]);
    const filled = texts.filter(([, text]) => text);
    return `<row r="${at + 1}">${filled.map(([r, text]) => `<c r="${r}" t="${Number(text) ? 'n' : 'str'}"><v>${text}</v></c>`).join('')}</row>`;
  });
  return sheetFile({ Cap: `<sheetData>${cells.join('')}</sheetData>` });
}

test('linked cells are found again by what stands at their corners', () => {
  const shown = (rows: string, item: string, [first, last, end]: readonly [string, string, string]) => {
    // Without a heading or `unnamed` among the labels, a list can't come out in doubt here; a
    // single cell can.
    const labels: RangeLabels = { first, last, end };
    const book = bookOf(rows);
    const found = linkedCells(book, item, 'en-US', labels);
    // What names the cells from now on leads to the same ones.
    assert.equal(found?.html, linkedCells(book, found?.item, 'en-US')?.html);
    // Empty cells stay in as empty strings, so two spaces in an expected text stand for a cell
    // without content, as in `All  1`.
    const texts = found?.html.match(/(?<=<td[^>]*>)[^<>]*(?=<\/td>)/g)?.join(' ');
    return found?.isDoubtful ? `${texts}, in doubt` : texts;
  };
  // The link was made for R1C1:R3C2. With two rows before, it becomes R3C1:R5C2; with the two new
  // columns, R1C2:R3C4. Where the total has another word, two of three corners still hold, so the
  // lower list that has all three labels is passed over. The sorted list keeps three rows although
  // `All` is now in the second, because a filled row follows it.
  const cases = [
    ['as it was', 'Who Sum\nAnn 1\nAll 1', 'Who Sum Ann 1 All 1'],
    ['a row between', 'Who Sum\nAnn 1\nBen 2\nAll 3', 'Who Sum Ann 1 Ben 2 All 3'],
    ['rows before', 'Plan\n-\nWho Sum\nAnn 1\nAll 1', 'Who Sum Ann 1 All 1'],
    [
      'a column before and one between',
      'No Who Age Sum\n1 Ann 50 1\n- All - 1',
      'Who Age Sum Ann 50 1 All  1',
    ],
    ['another word for the total', 'Who Sum\nAnn 1\nSum 1\n-\nWho Sum\nAll 7', 'Who Sum Ann 1 Sum 1'],
    ['a row less, and notes below', 'Who Sum\nAll 1\n-\nNote 7', 'Who Sum All 1'],
    ['sorted', 'Who Sum\nAll 1\nAnn 1', 'Who Sum All 1 Ann 1'],
  ] as const;
  for (const [what, rows, expected] of cases)
    assert.equal(shown(rows, 'Cap!R1C1:R3C2', ['Who', 'All', 'Sum']), expected, what);
  const named = 'Who Of Sum\nAnn X 1\nBen X 2\n- All 3';
  assert.equal(
    shown(named, 'Cap!R1C1:R3C3', ['Who', 'All', 'Sum']),
    'Who Of Sum Ann X 1 Ben X 2  All 3',
    'a total whose name stands further right',
  );
  // An empty first label fits any empty cell, so `Sum` at the right corner has to confirm the
  // place. R1C1:R3C2 becomes R3C2:R6C3: two rows down, one column right and a row longer.
  const corner = 'Plan\n-\n- - Sum\n- Ann 1\n- Ben 2\n- All 3';
  assert.equal(
    shown(corner, 'Cap!R1C1:R3C2', ['', 'All', 'Sum']),
    ' Sum Ann 1 Ben 2 All 3',
    'an empty corner, with rows and a column before it and a row between',
  );
  const words = ['All', 'Sum'] as const;
  // Both words beside the cell are in one label, and the year is what stands above it. If only the
  // unit differs, the cell is still found, but in doubt.
  const unit = ['Sales | EUR', '2029'] as const;
  const single = [
    ['as it was', words, 'Who Sum\nAnn 1\nAll 9', '9'],
    ['rows before', words, 'Plan\n-\nWho Sum\nAnn 1\nBen 2\nAll 7', '7'],
    ['a column before', words, 'Who Age Sum\nAnn 50 1\nAll 51 8', '8'],
    ['a column of words before', words, 'Who Of Sum\nAnn Rom 1\nAll EU 8', '8'],
    ['another word beside it', words, 'Who Sum\nAnn 1\nTotal 6', '6, in doubt'],
    ['a row before and another word above it', words, 'Who Total\nAnn 1\nBen 2\nAll 3', '3, in doubt'],
    ['a year before', unit, 'Year Unit 2028 2029\nCosts EUR 1 2\nSales EUR 3 4', '4'],
    ['another unit', unit, 'Year Unit 2028 2029\nCosts EUR 1 2\nSales USD 3 4', '4, in doubt'],
  ] as const;
  for (const [what, [last, end], rows, expected] of single)
    assert.equal(shown(rows, 'Cap!R3C2:R3C2', ['', last, end]), expected, `a single cell, ${what}`);
});

test('a single linked cell is told from all others by what stands around it, or is in doubt', () => {
  const years = 'Year Sum\n2025 11\n2026 12\n2027 13';
  // `Other` stands in both groups, so only `Out` further up tells 14 from 12.
  const groups = 'In Rent 11\n- Other 12\nOut Rent 13\n- Other 14';
  const months = 'Who Jan Feb Mar\nAnn 11 12 13';
  const names = 'Ann Jan 11\nAnn Feb 12';
  // Two lists side by side. In the changed sheet `Tea` is a row lower, but the cell belongs to
  // `Men`, so 21 is expected and not 22.
  const lists = 'Who Age - In Sum\nTea 5 - Men 11\nRye 6 - All 12';
  // A year stands over the first of its two columns, so 14 is `Real` of 2026. With 2025 alone
  // left, 12 has the same words next to it but another year.
  const spanned = '- 2025 - 2026 -\nWho Plan Real Plan Real\nAnn 11 12 13 14';
  for (const [what, before, cell, after, expected] of [
    ['years before it', years, 'R3C2', 'Plan\nYear Sum\n2024 10\n2025 11\n2026 12', '12'],
    ['its year gone', years, 'R3C2', 'Year Sum\n2025 11\n2027 13', 'in doubt'],
    ['nothing beside it', 'Men Tea\n11 12', 'R2C2', 'Day -\n-\nMen Tea\n11 12', '12'],
    ['an error in its place', months, 'R2C3', months.replace('12', '#N/A'), '#N/A'],
    ['its place empty', months, 'R2C3', months.replace('12', '-'), 'in doubt'],
    ['its column gone', months, 'R2C3', 'Who Jan Mar\nAnn 11 13', 'in doubt'],
    ['a group before its own', groups, 'R4C3', `New Rent 1\n- Other 2\n${groups}`, '14'],
    ['its group gone', groups, 'R4C3', 'In Rent 11\n- Other 12', 'in doubt'],
    ['its row gone', names, 'R2C3', 'Ann Jan 11', 'in doubt'],
    ['its head above two gone', spanned, 'R3C5', '- 2025 -\nWho Plan Real\nAnn 11 12', 'in doubt'],
    ['two without a head', 'Men 11\nTea 12', 'R2C2', 'Men 21 11\nTea 22 12', 'in doubt'],
    [
      'a row into the list beside its own',
      lists,
      'R2C5',
      'Who Age - In Sum\nOat 4 - Men 21\nTea 5 - All 22',
      '21',
    ],
    ['the second of two alike', 'Tea 11\nTea 12', 'R2C2', 'Men 5\nTea 11\nTea 12', '12'],
  ] as const) {
    const item = `Cap!${cell}`;
    // Labels are gathered from the earlier sheet by the code under test, so these cases cover both
    // taking and finding them.
    const known = linkedCells(bookOf(before), item, 'en-US')?.labels;
    const found = linkedCells(bookOf(after), item, 'en-US', known);
    const text = /(?<=>)[^<>]+(?=<\/td>)/.exec(found?.html ?? '')?.[0];
    // A doubtful find is compared by its mark alone, which leaves open which cell came back.
    assert.equal(found?.isDoubtful ? 'in doubt' : text, expected, what);
  }
});

test('a linked list stays whole and itself, whatever comes into it or stands beside it', () => {
  // Two rows are named `Ben`, so the last one needs its second word too. Once a row is inserted,
  // row 4 holds `Ben X`, and stopping at the name would lose the 3.
  const list = 'Who Of Sum\nAnn X 1\nBen X 2\nBen Y 3';
  // Both lists have the same corners, and only `Plan` and `Real` above tell them apart. In the
  // changed sheet the first list goes from rows 3 to 5 down to rows 9 to 11.
  const years = 'Plan\n-\nWho Sum\nAnn 1\nAll 2\n-\nReal\n-\nWho Sum\nAnn 3\nAll 4';
  const under = 'Who Of Sum\nAnn X 8\nBen Y 9';
  // Numbers alone are followed while their rows keep their order. A swap puts them in doubt, even
  // if the first and last rows stay in place.
  for (const [what, before, cells, after, expected] of [
    [
      'a row between those of one name',
      list,
      'R1C1:R4C3',
      list.replace('Ben X', 'Cid X 5\nBen X'),
      '1 5 2 3',
    ],
    ['a gap before its last row', list, 'R1C1:R4C3', list.replace('Ben Y', '-\nBen Y'), '1 2 3'],
    [
      'another word for its head',
      `${list}\n-\n${under}`,
      'R1C1:R4C3',
      `${list.replace('Who', 'Name')}\n-\n${under}`,
      '1 2 3',
    ],
    ['one like it on top', years, 'R3C1:R5C2', `New\n-\nWho Sum\nAnn 5\nAll 6\n-\n${years}`, '1 2'],
    ['sorted', 'Ann 1\nBen 2\nCid 3', 'R1C1:R3C2', 'Ben 2\nAnn 1\nCid 3', '2 1 3'],
    ['numbers alone, rows before', 'Ann 1\nBen 2', 'R1C2:R2C2', 'Plan\n-\nAnn 1\nBen 2', '1 2'],
    ['numbers alone, a column before', 'Ann 1\nBen 2', 'R1C2:R2C2', 'Ann X 1\nBen Y 2', '1 2'],
    ['numbers alone, sorted', 'A 1\nB 2\nC 3', 'R1C2:R3C2', 'B 2\nA 1\nC 3', 'in doubt'],
    ['numbers alone, sorted within', 'A 1\nB 2\nC 3\nD 4', 'R1C2:R4C2', 'A 1\nC 3\nB 2\nD 4', 'in doubt'],
  ] as const) {
    const known = linkedCells(bookOf(before), `Cap!${cells}`, 'en-US')?.labels;
    const found = linkedCells(bookOf(after), `Cap!${cells}`, 'en-US', known);
    const numbers = found?.html.match(/(?<=<td[^>]*>)\d+(?=<\/td>)/g)?.join(' ');
    assert.equal(found?.isDoubtful ? 'in doubt' : numbers, expected, what);
  }
});

test('linked cells are found on a sheet that was given another name, unless two look like it', () => {
  const rows = (...names: string[]) =>
    `<sheetData>${names.map((name, at) => `<row r="${at + 1}"><c r="A${at + 1}" t="str"><v>${name}</v></c><c r="B${at + 1}"><v>${at}</v></c></row>`).join('')}</sheetData>`;
  const sheets = { Prices: rows('Tea', 'Rye'), 'My Sums': rows('Who', 'Ann', 'All') };
  // Neither workbook has a `Sheet2`, so the sheet has to be found by the labels.
  const item = (file: Uint8Array, numbers: string, labels: RangeLabels) =>
    linkedCells(file, `Sheet2!${numbers}`, 'en-US', labels)?.item;
  const once = sheetFile(sheets);
  const twice = sheetFile({ ...sheets, Copy: sheets['My Sums'] });
  // In the range, `0` is the text of its upper right corner, as column B counts rows from 0.
  for (const [numbers, first, end] of [
    ['R3C2', '', ''],
    ['R1C1:R3C2', 'Who', '0'],
  ] as const) {
    const labels = { first, last: 'All', end };
    assert.equal(item(once, numbers, labels), `'My Sums'!${numbers}`);
    assert.equal(item(twice, numbers, labels), undefined);
  }
});
