/*
 * Checks the geometry and the look of slide tables on small tables built by hand. The grid tests
 * pass a callback that returns fixed heights in place of real text measuring, and the cells that
 * come back go on to `cellBox` or `OpaqueCells`. Style parts and borders are tested directly,
 * without a grid. A cell's text often serves only as a mark by which a callback knows it.
 */
import assert from 'node:assert/strict';
import { test } from 'node:test';
import type { SlideTable, SlideTableCell, TableStyle } from '#pptx/deck-model/table.ts';
import { resolveTableCellStyle } from './cell-style.ts';
import { OpaqueCells } from './closed-gaps.ts';
import { TableBorders } from './table-borders.ts';
import { cellBox, tableGrid } from './table-grid.ts';

/**
 * `more` replaces whole properties, so a test that passes `borderNone` must state all four sides.
 */
const cell = (more: Partial<SlideTableCell> = {}): SlideTableCell => ({
  text: '',
  paragraphs: [],
  isMerged: false,
  colspan: 1,
  rowspan: 1,
  borderNone: { left: false, right: false, top: false, bottom: false },
  ...more,
});

const table = (rows: readonly (readonly SlideTableCell[])[], more: Partial<SlideTable> = {}): SlideTable => ({
  columnWidths: [75, 75],
  rowData: rows.map(cells => ({ height: 30, cells })),
  firstRow: false,
  lastRow: false,
  firstCol: false,
  lastCol: false,
  bandRow: false,
  bandCol: false,
  rtl: false,
  ...more,
});

test('rows grow for their text, and the last of several for a cell that spans them', () => {
  // Merged cells stay in their rows as placeholders, because a cell's column is its index in the
  // row.
  const merged = cell({ isMerged: true });
  const tall = cell({ text: 'tall', rowspan: 2 });
  const wide = cell({ text: 'wide', colspan: 2 });
  const own = table([
    [tall, cell()],
    [merged, cell()],
    [wide, merged],
  ]);
  const grid = tableGrid(own, 150, ({ cell: { text } }) =>
    text === 'tall' ? 100 : text === 'wide' ? 50 : 0,
  );
  // Cells with fewer rows go first: "wide" needs 50 and lifts the last row from 30 to 50. "tall"
  // then finds 30 + 30 = 60 of its 100, and the missing 40 go to its second row, which becomes 70.
  assert.deepEqual(grid.rows, [0, 30, 100, 150]);
  assert.deepEqual(
    grid.cells
      .map(each => cellBox(grid, each, false))
      .map(({ x, y, width, height }) => [x, y, width, height]),
    [
      [0, 0, 75, 100],
      [75, 0, 75, 30],
      [75, 30, 75, 70],
      [0, 100, 150, 50],
    ],
  );
  assert.equal(
    cellBox(grid, grid.cells[1]!, true).x,
    0,
    'the second column is the left one from right to left',
  );
  // With no stored width above zero, the frame's 150 is split evenly over two columns.
  const unmeasured = tableGrid({ ...own, columnWidths: [0, 0] }, 150, () => 0);
  assert.deepEqual(unmeasured.columns, [0, 75, 150]);
});

test('an opaque cell reaches below the neighbors that are painted over it, and nowhere else', () => {
  const merged = cell({ isMerged: true });
  const own = table([
    [cell(), cell({ rowspan: 2 })],
    [cell(), merged],
    [cell({ text: 'clear' }), cell()],
  ]);
  const { cells } = tableGrid(own, 150, () => 0);
  const opaque = new OpaqueCells(cells, each => each.cell.text !== 'clear');
  // One box serves for every cell, so differences in the result come from `place` alone.
  const box = { x: 10, y: 10, width: 10, height: 10 };
  const grown = (rtl: boolean) =>
    cells.map(({ place }) => {
      const { x, width, height } = opaque.closed(box, place, rtl);
      return [x, width, height];
    });
  // The first cell grows by 1 both ways, as its right and lower neighbors are opaque and painted
  // later. The second grows only down. The third does not grow: its right neighbor is painted
  // earlier, and the one below is clear.
  assert.deepEqual(grown(false), [
    [10, 11, 11],
    [10, 10, 11],
    [10, 10, 10],
    [10, 10, 10],
    [10, 10, 10],
  ]);
  // From right to left the next column lies on the left, so x moves from 10 to 9 while the right
  // edge stays at 20.
  assert.deepEqual(grown(true)[0], [9, 11, 11]);
});

/**
 * The colors are mere labels that show which part won.
 */
const fill = (color: string) => ({ type: 'solid', color }) as const;
const style: TableStyle = {
  id: '',
  name: '',
  parts: {
    wholeTbl: { fill: fill('whole'), borders: { left: { color: 'outer' }, insideV: { color: 'inner' } } },
    band1H: { fill: fill('band1') },
    band2H: { fill: fill('band2') },
    firstCol: { fill: fill('column'), text: { bold: true } },
    firstRow: { fill: fill('head') },
  },
};

test('a cell takes the look of the narrowest part that reaches it', () => {
  const flags = { ...table([]), tableStyle: style, firstRow: true, firstCol: true, bandRow: true };
  const at = (row: number, column: number) =>
    resolveTableCellStyle(flags, { row, column, rowspan: 1, colspan: 1, rowCount: 4, columnCount: 3 });
  // The first row beats the first column in the corner they share. Bands start after the first
  // row: row 1 is `band1H`, row 2 `band2H`, row 3 `band1H` again.
  assert.deepEqual(
    [at(0, 0), at(0, 1), at(1, 0), at(1, 1), at(2, 1), at(3, 1)].map(look => look.fill?.color),
    ['head', 'head', 'column', 'band1', 'band2', 'band1'],
  );
  assert.equal(at(1, 0).text.bold, true);
  // Column 0 lies on the table's edge and takes `left`; column 1 takes `insideV` for the same
  // side.
  assert.deepEqual([at(1, 0).sides.left?.line.color, at(1, 1).sides.left?.line.color], ['outer', 'inner']);
});

test('two cells draw the line between them once, and an explicit line wins', () => {
  const borders = new TableBorders([0, 50, 100], [0, 20, 40]);
  const looks = {
    text: {},
    sides: { left: { line: { color: '#111111' }, rank: 0 }, right: { line: { color: '#111111' }, rank: 0 } },
  };
  const plain = { color: '#ff0000', widthPt: 3 };
  borders.add(cell({ borderRight: plain }), looks, { x: 0, y: 0, width: 50, height: 20 });
  borders.add(cell(), looks, { x: 50, y: 0, width: 50, height: 20 });
  // This cell refuses all its lines, so the style's left and right add nothing below y 20.
  borders.add(cell({ borderNone: { left: true, right: true, top: true, bottom: true } }), looks, {
    x: 0,
    y: 20,
    width: 50,
    height: 20,
  });
  const lines = borders
    .primitives({})
    .map(({ stroke, strokeWidth, commands }) => [stroke, strokeWidth, commands.map(([, x, y]) => [x, y])]);
  // The style's lines at x 0 and 100 share one path, at 0.75 where no width is stated. At x 50 the
  // explicit red line stays, though the second cell's style adds its own there afterwards.
  assert.deepEqual(lines, [
    [
      '#111111',
      0.75,
      [
        [0, 0],
        [0, 20],
        [100, 0],
        [100, 20],
      ],
    ],
    [
      '#ff0000',
      3,
      [
        [50, 0],
        [50, 20],
      ],
    ],
  ]);
});
