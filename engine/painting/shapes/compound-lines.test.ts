/*
 * Checks the geometry of compound lines by numbers, without painting: how the bands share a line's
 * width, where a path lies once it is moved aside, and where a dashed ring begins. Page
 * coordinates grow downwards, so the right of a path that runs to the right is below it.
 */
import assert from 'node:assert/strict';
import { test } from 'node:test';
import { commandBounds } from '#painting/painter/paths.ts';
import type { PathCommand } from '#types/scene.ts';
import { besidePath, compoundBands } from './compound-lines.ts';
import { closingSideFirst } from './stroked-paths.ts';

test('the bands of a compound line are together as wide as the single one', () => {
  for (const compound of ['dbl', 'thickThin', 'thinThick', 'tri', 'sng', undefined] as const) {
    const bands = compoundBands(compound, 6);
    // A band reaches half its width to either side of its offset. For thickThin at 6 that gives -3
    // to 0.6 and 1.8 to 3, so the outermost edges are at -3 and 3 as for a single line.
    const edges = bands.flatMap(({ offset, width }) => [offset - width / 2, offset + width / 2]);
    assert.ok(Math.abs(Math.min(...edges) + 3) < 1e-9 && Math.abs(Math.max(...edges) - 3) < 1e-9, compound);
  }
});

test('a closed path shrinks towards its inside whichever way it runs, an open one moves to its right', () => {
  const clockwise: PathCommand[] = [['M', 0, 0], ['L', 10, 0], ['L', 10, 10], ['L', 0, 10], ['Z']];
  const other: PathCommand[] = [['M', 0, 0], ['L', 0, 10], ['L', 10, 10], ['L', 10, 0], ['Z']];
  const circle: PathCommand[] = [
    ['M', 0, 5],
    ['C', 0, 2.24, 2.24, 0, 5, 0],
    ['C', 7.76, 0, 10, 2.24, 10, 5],
    ['C', 10, 7.76, 7.76, 10, 5, 10],
    ['C', 2.24, 10, 0, 7.76, 0, 5],
    ['Z'],
  ];
  for (const path of [clockwise, other, circle]) {
    const { x, y, width, height } = commandBounds(besidePath(path, 1))!;
    // Moved inwards by 1 on each side, a box of 10 starts at 1 and is 8 wide. The tolerance is for
    // the circle, whose curves become 24 straight pieces each.
    for (const [value, wanted] of [
      [x, 1],
      [y, 1],
      [width, 8],
      [height, 8],
    ] as const) {
      assert.ok(Math.abs(value - wanted) < 0.05, `${value}`);
    }
  }
  assert.deepEqual(
    besidePath(
      [
        ['M', 0, 0],
        ['L', 10, 0],
      ],
      2,
    ),
    [
      ['M', 0, 2],
      ['L', 10, 2],
    ],
  );
  // Inside a sharp tip, the line stays between its sides.
  const tip = besidePath([['M', 0, 0], ['L', 40, 3], ['L', 0, 6], ['Z']], 1);
  // The sides meet far behind the tip: their normals lean by 3 / 40.11 = 0.0748, and 1 / 0.0748 is
  // 13.37, so the inner corner lies at 40 - 13.37 = 26.63.
  const [, , furthest] = [...tip].map(([, x]) => Number(x)).toSorted((one, other) => one - other);
  assert.ok(Math.abs(furthest! - 26.6) < 0.2, JSON.stringify(tip));
  // A path that turns straight back has opposite normals, so the bend is 0 and their meeting point
  // is 0 / 0. Both sides must be moved on their own there, or NaN would get into the path.
  const folded = besidePath(
    [
      ['M', 0, 0],
      ['L', 10, 0],
      ['L', 0, 0],
    ],
    2,
  );
  assert.ok(folded.flat().every(value => typeof value === 'string' || Number.isFinite(value)));
});

test('dashes with caps begin on the side that closes a ring; all else keeps its beginning', () => {
  const ring: PathCommand[] = [['M', 0, 0], ['L', 10, 0], ['L', 10, 10], ['Z']];
  const turned: PathCommand[] = [['M', 10, 10], ['L', 0, 0], ['L', 10, 0], ['L', 10, 10], ['Z']];
  assert.deepEqual(closingSideFirst(ring), turned);
  // A ring that already draws its last side back to the start must not get a side without length.
  assert.deepEqual(closingSideFirst([...ring.slice(0, 3), ['L', 0, 0], ['Z']]), turned, 'drawn back home');
  for (const other of [ring.slice(0, 3), [...ring, ...ring], [['M', 0, 0], ['Z']] satisfies PathCommand[]]) {
    // Strict equality compares identity: an open path, two rings and a ring without sides come
    // back as the very same array.
    assert.equal(closingSideFirst(other), other);
  }
});
