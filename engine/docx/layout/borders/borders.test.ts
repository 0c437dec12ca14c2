/*
 * Checks strokes, corners and conflicts of borders with small numbers that can be worked out by
 * hand. Stroke tests go from a border's style and width to its extent and lines, and the frame
 * test passes such lines on to be joined. The conflict test compares by identity, so the winner
 * must be the very border given.
 */
import assert from 'node:assert/strict';
import { test } from 'node:test';
import type { DrawnBorder, WordBorder } from '#docx/model/borders.ts';
import type { WordTable, WordTableCell } from '#docx/model/table.ts';
import { resolveSharedBorder, resolveSharedCellBorder, resolveTableCellBorder } from './border-conflicts.ts';
import { borderExtent, joinedCorners, tableBorderLines } from './border-strokes.ts';

const border = (style: string, width: number, color = '#000000'): DrawnBorder => ({ style, width, color });
const none: WordBorder = { kind: 'none' };

test('a border takes the room that its strokes and gaps have together', () => {
  // For thinThickSmallGap at 3, thin stroke 0.75, gap 0.75 and thick stroke 3 make 4.5.
  const cases: [WordBorder | undefined, number][] = [
    [border('single', 1), 1],
    [border('double', 0.5), 1.5],
    [border('triple', 1), 5],
    [border('thinThickSmallGap', 3), 4.5],
    [border('wave', 0.5), 2.8],
    [none, 0],
    [null, 0],
    [undefined, 0],
  ];
  for (const [given, extent] of cases) assert.equal(borderExtent(given), extent, JSON.stringify(given));
  // Extent 3 puts the start at -3; strokes at 0 and 2 have their middles at -2.5 and -0.5 from the
  // edge at 10.
  const inside = tableBorderLines(border('double', 1), { x1: 0, x2: 9, y1: 10, y2: 10 }, 'bottom');
  assert.deepEqual(
    inside.map(line => line.y1),
    [7.5, 9.5],
  );
});

test('a double frame is one rectangle within the other', () => {
  const side = (edge: 'top' | 'bottom' | 'left' | 'right', x1: number, y1: number, x2: number, y2: number) =>
    tableBorderLines(border('double', 1), { x1, y1, x2, y2 }, edge);
  const lines = joinedCorners({
    top: side('top', 0, 0, 20, 0),
    bottom: side('bottom', 0, 20, 20, 20),
    left: side('left', 0, 0, 0, 20),
    right: side('right', 20, 0, 20, 20),
  });
  // Puts the fixed coordinate first, so upright and level lines compare alike. Bottom and right
  // come outermost stroke first, hence 19.5 before 17.5.
  const ends = lines.map(({ x1, y1, x2, y2 }) => (y1 === y2 ? [y1, x1, x2] : [x1, y1, y2]));
  const rectangles = [
    [0.5, 0, 20],
    [2.5, 2, 18],
    [19.5, 0, 20],
    [17.5, 2, 18],
  ];
  assert.deepEqual(ends, [...rectangles, ...rectangles]);
});

test('where two cells meet, the heavier border shows; what a cell says itself comes before the table', () => {
  const [thin, thick] = [border('single', 0.5), border('single', 2)];
  assert.equal(resolveSharedBorder(thin, thick), thick);
  const [white, black] = [border('single', 1, '#ffffff'), border('single', 1)];
  // Width and style tie, so brightness decides: 1020 for white against 0 for black.
  assert.equal(resolveSharedBorder(white, black), black);
  assert.equal(resolveSharedBorder(null, thin), thin);
  const cell = (borders: WordTableCell['borders']) => ({ borders }) as WordTableCell;
  const table = { borders: { insideH: thick, top: thin } } as unknown as WordTable;
  // A border of kind none defers to the table, while null is an answer of its own and stays.
  assert.equal(resolveTableCellBorder(table, cell({ top: none }), 'top', true), thin);
  assert.equal(resolveTableCellBorder(table, cell({ top: null }), 'top', true), null);
  assert.equal(resolveSharedCellBorder(table, cell({}), cell({}), 'horizontal'), thick);
  // The cell's thin rule wins although the table's inner one is heavier, since the table is asked
  // only when neither cell has a say.
  assert.equal(resolveSharedCellBorder(table, cell({ bottom: thin }), cell({}), 'horizontal'), thin);
  assert.equal(resolveSharedCellBorder(table, cell({}), cell({ top: null }), 'horizontal'), null);
});
