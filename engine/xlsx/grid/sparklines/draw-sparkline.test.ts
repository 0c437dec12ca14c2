/*
 * Draws a line of 300,000 rising points with only the highest and lowest set off, and checks the
 * fills that come out. It guards both the choice of points and the way the limits are found at
 * such a length.
 */
import assert from 'node:assert/strict';
import { test } from 'node:test';
import { drawSparkline } from './draw-sparkline.ts';
import { pointKinds, type SparklineGroup } from './sparkline-group.ts';

const group: SparklineGroup = {
  kind: 'line',
  weight: 1,
  colors: {
    ...{ series: 'blue', axis: 'black', markers: 'gray', negative: 'red', first: 'gray', last: 'gray' },
    ...{ high: 'green', low: 'orange' },
  },
  shown: {
    ...(Object.fromEntries(pointKinds.map(kind => [kind, false])) as SparklineGroup['shown']),
    ...{ high: true, low: true },
  },
  showsAxis: false,
  emptyCells: 'gap',
  showsHidden: false,
  rightToLeft: false,
  least: 'individual',
  most: 'individual',
  ownLeast: 0,
  ownMost: 0,
  dates: undefined,
  sparklines: [],
};

test('the highest and the lowest point are set off, also among those of a long column', () => {
  // Spreading this many values into a single `Math.min` or `Math.max` call can overflow the stack,
  // so the limits have to be found in a loop.
  const count = 300_000;
  const points = Array.from({ length: count }, (_, at) => ({ value: at, place: at / count }));
  const box = { x: 0, y: 0, width: 100, height: 20 };
  const drawn = drawSparkline(group, points, { least: 0, most: count - 1 }, box, 1);
  // The line itself has a stroke and no fill, so only the marks are left. They follow the order of
  // the points: the lowest stands at index 0, hence orange before green.
  assert.deepEqual(
    drawn.flatMap(each => ('fill' in each && each.fill ? [each.fill] : [])),
    ['orange', 'green'],
  );
});
