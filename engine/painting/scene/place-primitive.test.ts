/*
 * Checks that placing and moving a path keep shared records shared and mirrors in line with it.
 * One path goes through `translateScaled` twice, so any difference between the copies' groups or
 * reflections shows that identity was lost.
 */
import assert from 'node:assert/strict';
import { test } from 'node:test';
import type { PathPrimitive, Primitive } from '#types/scene.ts';
import { mapPoint } from './affine.ts';
import { translatePrimitive } from './move-primitive.ts';
import { translateScaled } from './place-primitive.ts';

test('what was one stays one when it is placed, and mirrors mirror about the same line', () => {
  const group = { x: 0, y: 0, width: 10, height: 10 };
  // Sends y to 40 - y, so the line that stays put is y 20, the path's bottom edge.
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
  const [one, other] = [path, path].map(each => translateScaled(each, 2, 100, 30) as PathPrimitive);
  // 5 · 2 + 100 is 110 and 10 · 2 + 30 is 50; the commands only double, since they count from x
  // and y.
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
  const moved = translatePrimitive(path, 100, 30) as PathPrimitive;
  assert.deepEqual(mapPoint(moved.reflection!.matrix, 0, 50), [0, 50]);
  // A turned one counts from its own origin, which moves along.
  const turned = { ...path, transform: { x: 0, y: 0, rotation: 30 } };
  assert.equal((translatePrimitive(turned, 100, 30) as PathPrimitive).reflection, reflection);
  // Another scale is another place, so it needs a group of its own.
  assert.notEqual((translateScaled(path, 3, 0, 0) as Primitive).rasterGroup, one!.rasterGroup);
});
