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
  assert.deepEqual(
    { ...read },
    {
      appearance: 'system',
      userName: undefined,
      uiLocale: undefined,
      marksMistakes: true,
      autoSave: false,
      fetchFonts: true,
      offersAgent: true,
      region: 'de-DE',
      lengthUnit: undefined,
      formulaLanguage: undefined,
    },
  );
});

test('a change names only what it changes, and an empty text gives back the system’s value', () => {
  assert.deepEqual(readChange({ region: '', odd: 3 }), { region: undefined });
});
