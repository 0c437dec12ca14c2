import assert from 'node:assert/strict';
import { test } from 'node:test';
import { nearestValue, readValue } from './form.ts';

test('a dialog refuses an amount beyond its bounds, a pane takes the nearest one', () => {
  const field = { id: 'turn', label: 'Rotation', kind: 'number', value: 0, least: -360, most: 360 } as const;
  for (const [text, refused, taken] of [
    ['90', 90, 90],
    ['1e9', undefined, 360],
    ['-361', undefined, -360],
    ['wide', undefined, undefined],
    ['', undefined, undefined],
  ] as const)
    assert.deepEqual([readValue(field, text), nearestValue(field, text)], [refused, taken], text);
});
