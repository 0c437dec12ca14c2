/*
 * Checks the places from `sortedPlaces` against those from the built-in sort by subtraction, which
 * is stable, so ties must come out in their first order too. The seed makes each run draw the same
 * numbers.
 */
import assert from 'node:assert/strict';
import { test } from 'node:test';
import { finished } from '#core/bytes/paced.ts';
import { seededRandom } from '#test-support/documents/large-files.ts';
import { sortedPlaces } from './sort-numbers.ts';

test('numbers of all sizes and signs are sorted, and equal ones stay in their order', () => {
  const random = seededRandom(7);
  const drawn = Array.from(
    { length: 5000 },
    () => Math.round((random() - 0.5) * 400) * 10 ** (random() * 40 - 20),
  );
  const cases = [
    drawn,
    drawn.map(Math.trunc),
    [0, -0, 1, -0, 0, -1, 5e-324, -5e-324, Number.MAX_VALUE, -Number.MAX_VALUE],
    [3, 3, 3],
    [],
  ];
  for (const numbers of cases) {
    const expected = numbers.map((_, at) => at).sort((one, other) => numbers[one]! - numbers[other]!);
    assert.deepEqual([...finished(sortedPlaces(Float64Array.from(numbers)))], expected);
  }
});
