/*
 * Writes each shade of the theme palette as workbooks and as documents do, and expects
 * `objectColor` to turn both into the values that `objectPalette` offers, in the same order.
 */
import assert from 'node:assert/strict';
import { test } from 'node:test';
import { readThemeScheme } from '#drawing/theme/theme-scheme.ts';
import { themePalette, themeSlots } from '#pages/shared/pickers/theme-palette.ts';
import { objectColor, objectPalette } from './theme-colors.ts';

test('a shade chosen above cells or text is the same shade of the theme in a chart', () => {
  const expected = objectPalette(readThemeScheme(undefined).colors).map(({ value }) => value);
  const stored = (value: (slot: (typeof themeSlots)[number], lighter: number) => string) =>
    themePalette((slot, lighter) => ({ value: value(slot, lighter), color: '' })).map(each =>
      objectColor(each.value),
    );
  // The share that is kept, as hex: 40 gives 153, so `99`, and -25 gives 191, so `BF`. Zero stays
  // 0 and is left out below.
  const part = (lighter: number) =>
    lighter &&
    Math.round(255 * (1 - Math.abs(lighter) / 100))
      .toString(16)
      .toUpperCase();
  assert.deepEqual(
    stored((slot, lighter) => `theme:${themeSlots.indexOf(slot)}:${lighter / 100}`),
    expected,
  );
  assert.deepEqual(
    stored((slot, lighter) => `${slot}:${lighter < 0 ? '-' : ''}${part(lighter) || ''}:2E74B5`),
    expected,
  );
  assert.deepEqual([objectColor('auto'), objectColor('#ff0000')], [null, '#ff0000']);
});
