/*
 * Opens a fresh session on a small block of numbers for each selection, runs the automatic sum and
 * compares the cells around the block with the sums expected there.
 */
import assert from 'node:assert/strict';
import { test } from 'node:test';
import { selectedRange } from '#pages/sheet/selection/selection.ts';
import { sheetFile } from '#test-support/office-file.ts';
import { openSession } from '#test-support/sheet-session.ts';
import { parseRange, type Range } from '#xlsx/model/address.ts';
import { autoSum } from './auto-sum.ts';

/**
 * The values start in column B; the letters reach for three of them.
 */
const row = (at: number, ...values: readonly number[]) =>
  `<row r="${at}">${values.map((value, i) => `<c r="${'BCD'[i]}${at}"><v>${value}</v></c>`).join('')}</row>`;
const file = sheetFile({ One: `<sheetData>${row(2, 1, 2, 3)}${row(3, 10, 20, 30)}</sheetData>` });

test('sums go where the selection leaves room for them', () => {
  // Empty cells in the selection take the sums. A full block gets them below, a single full row to
  // its right. E4 adds up both ways: 6 + 60 = 66.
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
    for (const address of ['B4', 'C4', 'D4', 'E2', 'E3', 'E4']) {
      const value = session.sheet.cells.get(address)?.value ?? null;
      // Empty cells are left out, so a sum in a watched cell where none belongs fails the
      // comparison too.
      if (value !== null) found[address] = value;
    }
    assert.deepEqual(found, sums, selected);
  }
});
