/*
 * Builds a palette without accent6 and checks its shades, length and one label.
 */
import assert from 'node:assert/strict';
import { test } from 'node:test';
import { themePalette } from './theme-palette.ts';

test('white only gets darker, black only lighter, and a missing color leaves no gap', () => {
  // The value carries slot and percentage, so that shadesOf can read them back.
  const palette = themePalette((slot, lighter) =>
    slot === 'accent6' ? undefined : { value: `${slot} ${lighter}`, color: '' },
  );
  const shadesOf = (slot: string) =>
    palette.filter(({ value }) => value.startsWith(slot)).map(({ value }) => Number(value.split(' ')[1]));
  assert.deepEqual(shadesOf('lt1'), [0, -5, -15, -25, -35, -50]);
  assert.deepEqual(shadesOf('dk1'), [0, 50, 35, 25, 15, 5]);
  assert.deepEqual(shadesOf('accent1'), [0, 80, 60, 40, -25, -50]);
  assert.equal(palette.length, 9 * 6);
  // Nine colors are left in each row, so index 9 begins the second one.
  assert.equal(palette[9].label, 'Background 1, darker 5 %');
});
