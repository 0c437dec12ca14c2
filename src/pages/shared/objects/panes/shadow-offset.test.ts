/*
 * Checks both directions of the conversion, with angles in all quarters kept from 0 up to 360.
 */
import assert from 'node:assert/strict';
import { test } from 'node:test';
import { offsetOf, thrownTo } from './shadow-offset.ts';

test('a shadow goes on falling as far down when it is moved sideways', () => {
  const below = { distPt: 3, dirDeg: 90 };
  assert.deepEqual(offsetOf(below), { right: 0, down: 3 });
  // Right 4 and down 3 make a distance of 5.
  assert.deepEqual(thrownTo({ ...offsetOf(below), right: 4 }), { distPt: 5, dirDeg: 36.8699 });
  assert.deepEqual(thrownTo({ right: -1, down: 0 }), { distPt: 1, dirDeg: 180 });
  assert.deepEqual(thrownTo({ right: 0, down: -2 }), { distPt: 2, dirDeg: 270 });
});
