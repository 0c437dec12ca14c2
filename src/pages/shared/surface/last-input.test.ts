/*
 * Tries `isDoubleClick` on second presses that differ from the first in time or place.
 */
import assert from 'node:assert/strict';
import { test } from 'node:test';
import { isDoubleClick } from './last-input.ts';

test('two presses are a double click when they come soon behind each other, at one place', () => {
  const first = { timeStamp: 1000, clientX: 300, clientY: 200 };
  // Unless overridden, the second press comes 200 ms later, within the 450 allowed; 2 pixels aside
  // still passes, 40 pixels or 900 ms fail.
  const cases = [
    [{}, true],
    [{ clientX: 302 }, true],
    [{ clientX: 340 }, false],
    [{ timeStamp: 1900 }, false],
  ] as const;
  for (const [other, expected] of cases)
    assert.equal(
      isDoubleClick(first, { ...first, timeStamp: 1200, ...other }),
      expected,
      JSON.stringify(other),
    );
  assert.equal(isDoubleClick(undefined, first), false);
});
