import assert from 'node:assert/strict';
import { test } from 'node:test';
import { type Exclusion, exclusionOf, freeIntervals, nextBottom, tableTopBelowFloats } from './exclusions.ts';

const column = { start: 0, end: 500 };
const object = {
  x: 0,
  y: 0,
  width: 100,
  height: 100,
  horizontalFrom: 'column',
  verticalFrom: 'paragraph',
  relativeHeight: 0,
};

/**
 * The object's top is at 0 and, unless told otherwise, it spans 200 to 300. A case must set
 * `wrap`, as there is no exclusion without it.
 */
const free = (exclusion: Partial<Parameters<typeof exclusionOf>[0]>, top: number, x = 200) =>
  freeIntervals([exclusionOf({ ...object, ...exclusion }, x, 0)!], column, top, top + 10).map(
    ({ start, end }) => [start, end],
  );

test('lines stand beside an object where there is room, on the sides that it leaves them', () => {
  const wrapDistance = { left: 10, right: 10, top: 0, bottom: 5 };
  // At 106 the line is past the box, which ends at 100 + 5. With `largest` both sides have 200,
  // and a tie goes to the left. At x 50 the left gap of 50 is below the least room of 72 and is
  // dropped. The triangle is widest at the line's lower edge, 50, where it spans 225 to 275.
  const cases: [Parameters<typeof free>, number[][]][] = [
    [
      [{ wrap: 'square', wrapDistance }, 50],
      [
        [0, 190],
        [310, 500],
      ],
    ],
    [[{ wrap: 'square', wrapDistance }, 106], [[0, 500]]],
    [[{ wrap: 'square', wrapText: 'left' }, 50], [[0, 200]]],
    [[{ wrap: 'square', wrapText: 'largest' }, 50], [[0, 200]]],
    [[{ wrap: 'square' }, 50, 50], [[150, 500]]],
    [[{ wrap: 'topAndBottom' }, 50], []],
    [
      [
        {
          wrap: 'tight',
          wrapPolygon: [
            [0.5, 0],
            [1, 1],
            [0, 1],
          ],
        },
        40,
      ],
      [
        [0, 225],
        [275, 500],
      ],
    ],
  ];
  for (const [asked, intervals] of cases) assert.deepEqual(free(...asked), intervals, JSON.stringify(asked));
  assert.equal(exclusionOf({ ...object, wrap: 'none' }, 0, 0), undefined);
});

test('lines keep clear of a turned shape where it stands then', () => {
  const turned = { wrap: 'square', width: 200, height: 40, rotation: 90 } as const;
  const wholeFrame = [
    [0, 0],
    [0, 1],
    [1, 1],
    [1, 0],
  ] as const;
  // Around the same center: 40 across, from 80 above the frame's top to 120 below it.
  const beside = [
    [0, 180],
    [220, 500],
  ];
  // The first and last of these lines miss the unturned frame, which spans only 0 to 40.
  for (const top of [-70, 0, 105]) {
    assert.deepEqual(free(turned, top, 100), beside, `${top}`);
    const outlined = free({ ...turned, wrap: 'tight', wrapPolygon: wholeFrame }, top, 100);
    // The outline is turned by sine and cosine, which leaves tiny remainders; the box merely swaps
    // its sides and compares exactly.
    assert.deepEqual(
      outlined.map(interval => interval.map(Math.round)),
      beside,
      `${top}`,
    );
  }
  assert.deepEqual(free(turned, 125, 100), [[0, 500]]);
  assert.deepEqual(free({ ...turned, rotation: 180 }, 0, 100), [
    [0, 100],
    [300, 500],
  ]);
});

test('lines and tables go on below what leaves them no room', () => {
  const box = (y: number, height: number): Exclusion => ({
    x: 0,
    y,
    width: 500,
    height,
    isFullWidth: true,
    of: {},
  });
  // The nearest end wins, although the second box still covers 30 to 70.
  assert.equal(nextBottom([box(0, 30), box(20, 50)], column, 10, 25), 30);
  // Below the first box the table would span 30 to 70 and meet the second, so another pass takes
  // it to 80. In the next case it fits exactly between 30 and 60, since touching edges don't
  // overlap.
  assert.equal(tableTopBelowFloats(10, 40, 0, 500, [box(0, 30), box(60, 20)]), 80);
  assert.equal(tableTopBelowFloats(30, 30, 0, 500, [box(0, 30), box(60, 20)]), 30);
});
