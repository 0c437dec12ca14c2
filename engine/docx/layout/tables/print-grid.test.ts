/*
 * Checks the rounding to printed dots at two levels: first the helpers alone, with numbers worked
 * out by hand, then a small document taken through parsing, layout and both of its scenes. The
 * last test needs layOut to run before a scene is asked for, and compares the printed scene with
 * the screen scene of the same pages.
 */
import assert from 'node:assert/strict';
import { test } from 'node:test';
import { WordPages } from '#docx/layout/word-pages.ts';
import { parseDocx } from '#docx/read/open-document.ts';
import { wordFile } from '#test-support/office-file.ts';
import { simpleMeasurer } from '#test-support/simple-measurer.ts';
import type { LinePrimitive, Scene } from '#types/scene.ts';
import { spacedCellBox } from './paint-spaced-row.ts';
import { PRINT_GRID, rulesOnPrintGrid } from './print-grid.ts';

/**
 * Multiples of 0.24 aren't exact in floating point, hence the tolerance; a differing count fails
 * too.
 */
const near = (found: readonly number[], wanted: readonly number[], what: string) =>
  assert.ok(
    found.length === wanted.length && found.every((value, at) => Math.abs(value - wanted[at]!) < 1e-9),
    `${what}: ${found} instead of ${wanted}`,
  );

// For the upright rule, 0.5 rounds to two dots, 0.48. Its left side, 78.25, goes to 78.24, and
// half the new width puts the middle at 78.48.
test('straight rules become bands of whole dots', () => {
  // x1, y1, x2, y2, width
  const cases: [string, number[], number[]][] = [
    ['upright', [78.5, 10, 78.5, 20], [78.48, 10.08, 78.48, 19.92, 0.48]],
    ['level', [10, 78.5, 20, 78.5], [10.08, 78.48, 19.92, 78.48, 0.48]],
    ['thinner than a dot', [78.5, 10, 78.5, 20, 0.1], [78.6, 10.08, 78.6, 19.92, 0.24]],
    ['slanted', [78.5, 10, 79, 20], [78.5, 10, 79, 20, 0.5]],
  ];
  // Cases that give four numbers have a width of 0.5.
  for (const [what, [x1, y1, x2, y2, width = 0.5], wanted] of cases) {
    const line = { kind: 'line', x1, y1, x2, y2, width, color: '#000000' } as LinePrimitive;
    const [rule] = rulesOnPrintGrid([line], PRINT_GRID);
    near([rule!.x1, rule!.y1, rule!.x2, rule!.y2, rule!.width], wanted, what);
    assert.deepEqual(rulesOnPrintGrid([line], undefined), [line]);
  }
});

// The right side would be 10 - 9 = 1, left of the left side at 9, so it is held at 9; the bottom
// likewise.
test('a cell without room for its gaps has a box without a size', () => {
  const insets = { top: 9, right: 9, bottom: 9, left: 9 };
  assert.deepEqual(spacedCellBox({ x: 0, y: 0, width: 10, height: 10 }, insets), {
    top: 9,
    right: 9,
    bottom: 9,
    left: 9,
  });
});

test('spaced tables stand on the dots of printed pages, and as laid out on the screen', () => {
  const border = (edge: string) => `<w:${edge} w:val="single" w:sz="4" w:color="000000"/>`;
  const borders = ['top', 'left', 'bottom', 'right', 'insideH', 'insideV'].map(border).join('');
  const cell = '<w:tc><w:tcPr><w:shd w:val="clear" w:fill="FFFF00"/></w:tcPr><w:p/></w:tc>';
  // A column of 2011 twentieths of a point is 100.55 points, about 418.96 dots, so its edges miss
  // the raster unless rounded.
  const body = `<w:tbl><w:tblPr><w:tblCellSpacing w:w="30" w:type="dxa"/><w:tblBorders>${borders}</w:tblBorders></w:tblPr><w:tblGrid><w:gridCol w:w="2011"/><w:gridCol w:w="2011"/></w:tblGrid><w:tr>${cell}${cell}</w:tr></w:tbl><w:p/>`;
  const pages = new WordPages(parseDocx(wordFile(body)), simpleMeasurer);
  pages.layOut();
  const sides = ({ primitives }: Scene) =>
    primitives.flatMap(each => {
      if (each.kind === 'rect') return [each.x, each.y, each.x + each.width, each.y + each.height];
      if (each.kind !== 'line') return [];
      const { x1, y1, x2, y2, width } = each;
      // A rule counts as the band it covers: half its width to either side, then its two ends.
      return x1 === x2 ? [x1 - width / 2, x1 + width / 2, y1, y2] : [y1 - width / 2, y1 + width / 2, x1, x2];
    });
  const isOnDots = (value: number) => Math.abs(value / PRINT_GRID - Math.round(value / PRINT_GRID)) < 1e-6;
  const printed = sides(pages.printedScene(0));
  // Four numbers each for two cell fills and for twelve rules: four around each cell and four
  // around the table.
  assert.equal(printed.length, 4 * (2 + 3 * 4));
  assert.ok(printed.every(isOnDots), String(printed));
  assert.ok(!sides(pages.scene(0)).every(isOnDots));
});
