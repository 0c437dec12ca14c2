/*
 * Checks that `colorName` finds the nearest name for colors that mostly aren't in its list
 * themselves, and answers nothing for `auto`.
 */
import assert from 'node:assert/strict';
import { test } from 'node:test';
import { colorName } from './color-name.ts';

test('colors are called as people would call them', () => {
  for (const [color, name] of [
    ['#4472C4', 'Blue'],
    ['#DAE3F3', 'Light Blue'],
    ['#1F3864', 'Dark Blue'],
    ['#ED7D31', 'Orange'],
    ['#A5A5A5', 'Gray'],
    ['#FFC000', 'Yellow'],
    ['#70AD47', 'Green'],
    ['#E7E6E6', 'Light Gray'],
    ['auto', undefined],
  ] as const)
    assert.equal(colorName(color), name, color);
});
