import assert from 'node:assert/strict';
import { test } from 'node:test';
import { changedSize } from './changed-size.ts';

test('photos that change in turns come back to their first size', () => {
  const place = { host: {}, id: 'photo' };
  const [wide, high] = [
    { width: 1600, height: 1200 },
    { width: 1200, height: 1600 },
  ];
  const first = { width: 480, height: 360 };
  const second = changedSize(place, first, high);
  assert.deepEqual(second, { width: 270, height: 360 });
  const third = changedSize(place, second, wide);
  assert.deepEqual(third, first);
  // Whoever pulled it smaller means that.
  assert.deepEqual(changedSize(place, { width: 120, height: 90 }, high), { width: 67.5, height: 90 });
  const half = { left: 0.5, top: 0, right: 0, bottom: 0 };
  assert.deepEqual(changedSize({ host: {}, id: '' }, first, wide, half), { width: 240, height: 360 });
});
