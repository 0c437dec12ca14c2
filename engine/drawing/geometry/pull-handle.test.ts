/*
 * Pulls preset handles to a point, then builds the shape again from the returned adjust values and
 * compares where the handle lands.
 */
import assert from 'node:assert/strict';
import { test } from 'node:test';
import { SizedShape } from './outline-paths.ts';
import { presetShape } from './preset-shapes.ts';
import { pullHandle } from './pull-handle.ts';

test('a handle goes where it is pulled, as far as the shape lets it', () => {
  // Pulling roundRect to 190 stops at 50, the handle's upper limit. The rightArrow handle follows
  // x alone, so its y stays 0. The pie's handle has no single axis and is found by least distance.
  const cases: readonly (readonly [
    preset: string,
    handle: number,
    to: readonly [number, number],
    reached: readonly [number, number],
  ])[] = [
    ['roundRect', 0, [30, 0], [30, 0]],
    ['roundRect', 0, [190, 0], [50, 0]],
    ['wedgeRectCallout', 0, [-40, 160], [-40, 160]],
    ['rightArrow', 1, [120, 10], [120, 0]],
    // Around the middle of the shape.
    ['pie', 0, [100, 100], [100, 100]],
  ];
  for (const [preset, handle, [x, y], reached] of cases) {
    const definition = presetShape(preset)!;
    const adjustments = pullHandle({ definition, width: 200, height: 100 }, handle, { x, y });
    const at = new SizedShape(definition, 200, 100, adjustments).handles()[handle]!;
    assert.deepEqual([Math.round(at.x), Math.round(at.y)], reached, `${preset} ${x},${y}`);
  }
});
