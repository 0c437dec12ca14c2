/*
 * Sums are worked out on small sheets written as XML, with numbers from column B on. A single
 * selected cell makes autoSum return the formula as text, so those tests compare text. With
 * several cells selected it writes the sums itself and returns nothing, so those tests read the
 * cells afterwards.
 */
import assert from 'node:assert/strict';
import { test } from 'node:test';
import { selectedRange } from '#pages/sheet/selection/selection.ts';
import { sheetFile } from '#test-support/office-file.ts';
import { openSession } from '#test-support/sheet-session.ts';
import { parseRange, type Range } from '#xlsx/model/address.ts';
import { autoSum } from './auto-sum.ts';

/**
 * The first value goes to column B, the next to C and D; there is no letter for a fourth. Fewer
 * values leave the cells to the right out: row(6, 5, 6) writes B6 and C6.
 */
const row = (at: number, ...values: readonly number[]) =>
  `<row r="${at}">${values.map((value, i) => `<c r="${'BCD'[i]}${at}"><v>${value}</v></c>`).join('')}</row>`;
const file = sheetFile({ One: `<sheetData>${row(2, 1, 2, 3)}${row(3, 10, 20, 30)}</sheetData>` });

test('sums go where the selection leaves room for them', () => {
  // In B2:E4 the last row and column are blank and take the sums: 11, 22 and 33 below, 6 and 60
  // beside, and E4 adds up row 4 to 66.
  const cases: readonly (readonly [selected: string, sums: Readonly<Record<string, number>>])[] = [
    ['B4:D4', { B4: 11, C4: 22, D4: 33 }],
    ['E2:E3', { E2: 6, E3: 60 }],
    ['B2:D3', { B4: 11, C4: 22, D4: 33 }],
    ['B2:E4', { B4: 11, C4: 22, D4: 33, E2: 6, E3: 60, E4: 66 }],
    ['B2:D2', { E2: 6 }],
  ];
  for (const [selected, sums] of cases) {
    const session = openSession(file);
    session.select(selectedRange(parseRange(selected) as Range));
    autoSum(session);
    const found: Record<string, unknown> = {};
    // Looks at all six places, so that a sum written where none belongs fails as well.
    for (const address of ['B4', 'C4', 'D4', 'E2', 'E3', 'E4']) {
      const value = session.sheet.cells.get(address)?.value ?? null;
      if (value !== null) found[address] = value;
    }
    assert.deepEqual(found, sums, selected);
  }
});

test('sums that are made together reach over gaps in some of the columns or rows', () => {
  // Without C3, C5 alone would stop at C4 with 200, and E3 at D3 with 30. Their neighbours reach
  // further, which gives 2 + 200 and 10 + 30.
  const gap = row(3, 10, 20, 30).replace(/<c r="C3">.*?<\/c>/, '');
  const rows = `${row(2, 1, 2, 3)}${gap}${row(4, 100, 200, 300)}`;
  for (const [selected, cell, sum] of [
    ['B5:D5', 'C5', 202],
    ['E2:E4', 'E3', 40],
  ] as const) {
    const session = openSession(sheetFile({ One: `<sheetData>${rows}</sheetData>` }));
    session.select(selectedRange(parseRange(selected) as Range));
    autoSum(session);
    assert.equal(session.sheet.cells.get(cell)?.value, sum, selected);
  }
});

test('sums that are made together leave out another list above', () => {
  // Row 4 parts two lists. D8 alone would skip the blanks up to D2:D3, but takes row 6 from its
  // neighbours, whose years in row 5 are left out as names.
  const lists = `${row(2, 1, 2, 3)}${row(3, 10, 20, 30)}${row(5, 2024, 2025)}${row(6, 5, 6)}${row(7, 7, 8)}`;
  const session = openSession(sheetFile({ One: `<sheetData>${lists}</sheetData>` }));
  session.select(selectedRange(parseRange('B8:D8') as Range));
  autoSum(session);
  const sums = ['B8', 'C8', 'D8'].map(at => session.sheet.cells.get(at)?.formula);
  assert.deepEqual(sums, ['SUM(B6:B7)', 'SUM(C6:C7)', 'SUM(D6:D7)']);
});

test('years that name columns or rows are not summed', () => {
  const years = sheetFile({
    One: `<sheetData>${row(1, 2024, 2025, 2026)}${row(2, 1, 2, 3)}${row(3, 10, 20, 30)}${row(6, 2024, 5, 6)}${row(7, 2025, 7, 8)}</sheetData>`,
  });
  // A year at the start is dropped where it names the line, as B1 for B4 and B6 for E6. In E1 the
  // years are the numbers themselves, so B1 stays.
  for (const [at, sum] of [
    ['B4', '=SUM(B2:B3)'],
    ['D4', '=SUM(D2:D3)'],
    ['E6', '=SUM(C6:D6)'],
    ['E7', '=SUM(C7:D7)'],
    ['E1', '=SUM(B1:D1)'],
  ]) {
    const session = openSession(years);
    session.select(selectedRange(parseRange(at) as Range));
    assert.equal(autoSum(session), sum, at);
  }
});

test('numbers that count the columns above calculated ones are not summed', () => {
  const counts = row(2, 9, 8, 7).replaceAll('<v>', '<f>1+1</f><v>');
  const sumIn = (rows: string, at: string) => {
    const session = openSession(sheetFile({ One: `<sheetData>${rows}</sheetData>` }));
    session.select(selectedRange(parseRange(at) as Range));
    return autoSum(session);
  };
  // 1, 2, 3 is left out above formulas. It is summed above plain numbers, and so is 1, 2, 4, which
  // doesn't count the columns.
  for (const [rows, at, sum] of [
    [`${row(1, 1, 2, 3)}${counts}${row(3, 5, 5, 5)}`, 'B4', '=SUM(B2:B3)'],
    [`${row(1, 1, 2, 3)}${counts}${row(3, 5, 5, 5)}`, 'D4', '=SUM(D2:D3)'],
    [`${row(1, 1, 2, 3)}${row(2, 9, 8, 7)}`, 'B3', '=SUM(B1:B2)'],
    [`${row(1, 1, 2, 4)}${counts}`, 'B3', '=SUM(B1:B2)'],
  ] as const)
    assert.equal(sumIn(rows, at), sum, `${at} ${sum}`);
});

test('a sum over filtered rows is written in the person’s language and punctuation', () => {
  const hidden = row(3, 10).replace('r="3"', 'r="3" hidden="1"');
  const filter =
    '<autoFilter ref="B1:B4"><filterColumn colId="0"><filters><filter val="1"/><filter val="5"/></filters></filterColumn></autoFilter>';
  const filtered = sheetFile({
    One: `<sheetData>${row(1, 1)}${row(2, 1)}${hidden}${row(4, 5)}</sheetData>${filter}`,
  });
  const session = openSession(filtered, { locale: 'de-DE', formulaLanguage: 'de' });
  session.select(selectedRange(parseRange('B5') as Range));
  // Hidden row 3 splits B1:B4, so SUBTOTAL with code 9 stands in for SUM.
  assert.equal(autoSum(session), '=TEILERGEBNIS(9;B1:B4)');
  session.select(selectedRange(parseRange('B5:C5') as Range));
  autoSum(session);
  // 1 + 1 + 5, without the hidden 10; the German formula was also understood when it was entered.
  assert.equal(session.sheet.cells.get('B5')?.value, 7);
});
