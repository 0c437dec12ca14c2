/*
 * Checks how mask rows become runs and rectangles, and which size and scale a device tile gets.
 * Plain objects take the place of paths and canvases: one counts painted cells, the others draw
 * nothing. So geometry is tested here, but no colors.
 */
import assert from 'node:assert/strict';
import { test } from 'node:test';
import { deviceMaskTile, maskRuns, paintMaskRuns, patternFillTile } from './pattern-tiles.ts';

test('set cells that meet across the tile’s edge are one run', () => {
  // Counting begins at the first unset cell, so in the first row the run from 6 goes on to 10:
  // cells 6, 7, 0 and 1.
  const cases: [string, ReturnType<typeof maskRuns>][] = [
    ['11000011', { phase: 2, runs: [[6, 10]] }],
    ['11111111', { phase: 0, runs: [[0, 8]] }],
    ['00000000', { phase: 0, runs: [] }],
    [
      '01100100',
      {
        phase: 0,
        runs: [
          [1, 3],
          [5, 6],
        ],
      },
    ],
  ];
  for (const [row, runs] of cases) assert.deepEqual(maskRuns(row), runs, row);
});

test('cells are painted exactly once, also left of the origin', () => {
  const rows = ['11000011', '01100100', '11111111', '00000000'];
  const painted = new Map<string, number>();
  paintMaskRuns(
    {
      rect(x, y, width, height) {
        assert.equal(height, 1);
        for (let at = x; at < x + width; at++)
          painted.set(`${at},${y}`, (painted.get(`${at},${y}`) ?? 0) + 1);
      },
    },
    rows,
    -11,
    -3,
    13,
    6,
  );
  for (let y = -3; y < 6; y++) {
    for (let x = -11; x < 13; x++) {
      // Adding 4 and 16, whole multiples of the tile's sides, keeps the indexes from being
      // negative: y -3 reads row 1, x -11 column 5.
      const expected = rows[(y + 4) % 4]![(x + 16) % 8] === '1' ? 1 : undefined;
      assert.equal(painted.get(`${x},${y}`), expected, `${x},${y}`);
    }
  }
});

test('every preset of the standard has a tile, and unknown percentages have none', () => {
  assert.deepEqual(patternFillTile('ltUpDiag'), { kind: 'hatch', size: 6, direction: 'up', width: 1 });
  assert.equal(patternFillTile('ltUpDiag', { rasterDiagonals: true })?.kind, 'mask');
  assert.deepEqual(patternFillTile(), patternFillTile('pct5'));
  assert.equal(patternFillTile('pct15'), undefined);
});

test('a tile for the screen is made of whole pixels and says how it is scaled back', () => {
  // With 8 rows, cells of 0.3 need 2.4 pixels, rounded up to 3; 2.4 / 3 gives the scale 0.8.
  const sizes: [cellPx: number, size: number, scale: number][] = [
    [1.5, 12, 1],
    [0.3, 3, 0.8],
  ];
  const context = { canvas: {}, save() {}, restore() {}, scale() {}, beginPath() {}, rect() {}, fill() {} };
  const createCanvas = (width: number, height: number) => ({
    width,
    height,
    // Drawing may do nothing, since widths alone steer the halving: 64, 32, 16, 8, 4, then 3.
    getContext: () => ({ ...context, fillRect() {}, drawImage() {} }),
  });
  for (const [cellPx, size, scale] of sizes) {
    const colors = { foreground: '#000000', background: '#ffffff' };
    const tile = deviceMaskTile(patternRows(), colors, createCanvas, cellPx);
    assert.equal(tile.canvas.width, size);
    assert.ok(Math.abs(tile.scale - scale) < 1e-9);
  }
});

function patternRows(): readonly string[] {
  const tile = patternFillTile('cross');
  assert.equal(tile?.kind, 'mask');
  return tile.kind === 'mask' ? tile.rows : [];
}
