/*
 * Checks that settings are read field by field: a bad value falls back alone, and unknown keys are
 * dropped.
 */
import assert from 'node:assert/strict';
import { test } from 'node:test';
import { readChange, readSettings } from './settings.ts';

test('a wrong value in the file counts as the usual one, and spares the others', () => {
  const read = readSettings({
    appearance: 'pink',
    autoSave: 'yes',
    region: 'de-de',
    lengthUnit: 'mile',
    foo: 1,
  });
  const { appearance, autoSave, region, lengthUnit } = read;
  assert.deepEqual([appearance, autoSave, region, lengthUnit], ['system', false, 'de-DE', undefined]);
  assert.ok(!('foo' in read));
});

test('a change names only what it changes, and an empty text gives back the system’s value', () => {
  // Strict `deepEqual` tells an undefined `region` from an absent one, so the key itself must
  // survive.
  assert.deepEqual(readChange({ region: '', odd: 3 }), { region: undefined });
});
