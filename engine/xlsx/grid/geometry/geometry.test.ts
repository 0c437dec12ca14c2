/*
 * Checks the arithmetic that turns stored sizes into pixels and pixels into lines, with fixed
 * numbers and a stubbed measurer, so no real font is needed.
 */
import assert from 'node:assert/strict';
import { test } from 'node:test';
import type { TextMeasurer } from '#types/text-measurer.ts';
import type { CellFont } from '#xlsx/model/style.ts';
import { LineOffsets } from './line-offsets.ts';
import {
  columnCharacters,
  columnPixels,
  defaultColumnWidthForBase,
  digitWidth,
  rowPixels,
} from './sheet-geometry.ts';

test('edges, sizes and lines at a position agree', () => {
  const lines = new LineOffsets(1000, 20, [
    { from: 3, to: 4, value: 0 },
    { from: 10, to: 12, value: 50 },
  ]);
  // Summed up line by line, independently of the stretches that LineOffsets searches.
  let edge = 0;
  for (let line = 1; line <= 1000; line++) {
    const size = line === 3 || line === 4 ? 0 : line >= 10 && line <= 12 ? 50 : 20;
    assert.equal(lines.size(line), size);
    assert.equal(lines.start(line), edge);
    // Hidden lines cover no position, so none can lead back to them.
    if (size > 0) {
      assert.equal(lines.at(edge), line);
      assert.equal(lines.at(edge + size - 1), line);
    }
    edge += size;
  }
  // One past the last line is the sheet's end: 995 * 20 + 3 * 50 = 20050. Positions outside are
  // clamped.
  assert.equal(lines.start(1001), edge);
  assert.equal(lines.at(edge + 99), 1000);
  assert.equal(lines.at(-5), 1);
});

test('stored widths and heights are the pixels that people know', () => {
  assert.equal(columnPixels(defaultColumnWidthForBase(8, 7), 7), 64);
  assert.equal(columnPixels(10.7109375, 7), 75);
  assert.equal(columnPixels(columnCharacters(75, 7), 7), 75);
  assert.equal(rowPixels(15), 20);
});

test('columns of Chinese and Japanese workbooks are as wide without their fonts', () => {
  const measurer = { measure: () => 9.4 } as unknown as TextMeasurer;
  // The measurer says 9.4 for any font. Arial follows it and gives 9; the other three give 8
  // regardless.
  const digits = ['宋体', 'ＭＳ Ｐゴシック', 'PMingLiU', 'Arial'].map(family =>
    digitWidth({ normalFont: { family, size: 12 } as CellFont }, measurer),
  );
  assert.deepEqual(digits, [8, 8, 8, 9]);
});
