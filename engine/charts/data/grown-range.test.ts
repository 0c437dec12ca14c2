/*
 * Checks how far down the end of a one-column range moves when a sheet's texts before and after an
 * edit are compared.
 */
import assert from 'node:assert/strict';
import { test } from 'node:test';
import type { SourceCell } from '#charts/read/source-cells.ts';
import { areasOf } from './area.ts';
import { grownRange } from './grown-range.ts';

/** One column of texts, from the first row on. */
const column = (texts: readonly string[]) => (reference: string) => {
  const [area] = areasOf(reference)!;
  return Array.from({ length: area!.bottom - area!.top + 1 }, (_, at) => {
    // Columns other than the first read as empty, so the range can't widen and rows alone decide.
    const isFirst = area!.left === 1;
    return { text: (isFirst && texts[area!.top - 1 + at]) || '' } as SourceCell;
  });
};

test('a chart takes the lines that were filled, and stops at those that stood there before', () => {
  const range = { sheet: 'One', top: 1, left: 1, right: 1, by: 'columns', names: 1, categories: 0 } as const;
  // Texts before, texts now, expected last row. The range ends at row 3; in the third case row 4
  // is new, but row 5 was there before.
  const cases: [string[], string[], number][] = [
    [['', '5', '6'], ['', '5', '6', '7', '8'], 5],
    [['', '5', '6'], ['', '5'], 2],
    [['', '5', '6', '', 'To resize, drag'], ['', '5', '6', '7', 'To resize, drag'], 4],
  ];
  for (const [before, now, bottom] of cases)
    assert.equal(grownRange({ ...range, bottom: 3 }, column(now), column(before)).bottom, bottom);
});
