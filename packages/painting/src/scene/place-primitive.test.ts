/*
 * Checks two rewrites of scene primitives: moving and scaling them, and turning screen lines into
 * printed ones. The first test places one path twice and compares object identity, since equal
 * copies would not prove that a group stays one group. The second runs pairs of a screen line and
 * its printed form.
 */
import assert from 'node:assert/strict';
import { test } from 'node:test';
import type { LinePrimitive, PathPrimitive, Primitive } from '#types/scene.ts';
import { mapPoint } from './affine.ts';
import { translateScaled } from './place-primitive.ts';
import { printedLine } from './printed-line.ts';

test('what was one stays one when it is placed, and mirrors mirror about the same line', () => {
  const group = { x: 0, y: 0, width: 10, height: 10 };
  const reflection = {
    matrix: [1, 0, 0, -1, 0, 40],
    startOpacity: 1,
    startPosition: 0,
    endOpacity: 0,
    endPosition: 1,
  } as const;
  const path: PathPrimitive = {
    kind: 'path',
    x: 5,
    y: 10,
    width: 10,
    height: 10,
    commands: [
      ['M', 0, 0],
      ['L', 10, 10],
    ],
    strokeWidth: 2,
    rasterGroup: group,
    reflection,
  };
  // Both results come from the same input and placement, so their group and reflection must be one
  // object. Position is 100 + 5 * 2 = 110 and 30 + 10 * 2 = 50, while path commands are only
  // scaled.
  const [one, other] = [path, path].map(each => translateScaled(each, 2, 100, 30) as PathPrimitive);
  assert.partialDeepStrictEqual(one, {
    x: 110,
    y: 50,
    width: 20,
    strokeWidth: 4,
    commands: [
      ['M', 0, 0],
      ['L', 20, 20],
    ],
  });
  assert.equal(one!.rasterGroup, other!.rasterGroup);
  assert.equal(one!.reflection, other!.reflection);
  // The mirror lay at y 20, which is 70 now.
  assert.deepEqual(mapPoint(one!.reflection!.matrix, 0, 70), [0, 70]);
  // Another placement must not reuse the object made for the first one.
  assert.notEqual((translateScaled(path, 3, 0, 0) as Primitive).rasterGroup, one!.rasterGroup);
});

test('printed lines lose what belongs to the screen, and dotted chart rules become squares', () => {
  const line = (more: Partial<LinePrimitive>): LinePrimitive => ({
    kind: 'line',
    x1: 0,
    y1: 0,
    x2: 9,
    y2: 0,
    color: '#000000',
    width: 2,
    ...more,
  });
  // The path has to match the chart pattern in `printedLine`, and a dash becomes squares only when
  // both its lengths equal the width of 2.
  const chart = { source: { part: 'xl/charts/chart1.xml' } };
  const cases: [Partial<LinePrimitive>, Partial<LinePrimitive>][] = [
    [{ deviceHairline: true, snapToPixels: true }, { snapToPixels: true }],
    [{ snapToPixels: true, screenSnapOnly: true }, {}],
    [
      { ...chart, dash: [2, 2], screenSnapOnly: true },
      { ...chart, dash: [2, 2], fillDashes: true },
    ],
    [
      { ...chart, dash: [1, 1], screenSnapOnly: true },
      { ...chart, dash: [1, 1] },
    ],
    [
      { ...chart, dash: [2, 2] },
      { ...chart, dash: [2, 2] },
    ],
  ];
  for (const [screen, printed] of cases) assert.deepEqual(printedLine(line(screen)), line(printed));
});
