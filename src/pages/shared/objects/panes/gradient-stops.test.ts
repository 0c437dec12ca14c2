/*
 * Adds a stop to an unsorted gradient, then moves stops of the result, checking order, position
 * and the blended color.
 */
import assert from 'node:assert/strict';
import { test } from 'node:test';
import { withAnotherStop, withStopAt } from './gradient-stops.ts';

const accent = { position: 0, color: 'theme:accent1' };
const clear = { position: 1, color: 'rgba(255,0,0,0)' };

test('another color of a gradient comes into its widest gap as what shows there, and one that is moved past others changes its rank', () => {
  const colors = { accent1: '#0000ff' };
  const three = withAnotherStop([clear, accent], colors);
  assert.deepEqual(three, [accent, { position: 0.5, color: '#800080|alpha=50000' }, clear]);
  const moved = withStopAt(three, 0, 0.8);
  assert.deepEqual(
    moved.map(({ position }) => position),
    [0.5, 0.8, 1],
  );
  // Stops at 0, 0.2 and 1 leave their widest gap after the second, so the new one lands at 0.6
  // with index 2.
  assert.equal(withAnotherStop(withStopAt(three, 1, 0.2), colors)[2]!.position, 0.6);
});
