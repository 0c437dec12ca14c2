/*
 * Checks how typed text becomes the value of a number field. `readValue` and `nearestValue` get
 * plain field objects, so no form is drawn. The cases cover bounds, units and the decimal sign,
 * which is state shared by the module.
 */
import assert from 'node:assert/strict';
import { test } from 'node:test';
import { decimalSign } from '#pages/shared/settings/lengths.ts';
import { nearestValue, readValue } from './form.ts';

// Only amounts are moved to a bound; `wide` and an empty text give nothing either way.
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

test('an amount may be typed with its unit, and points in another one', () => {
  // 2.54 cm is one inch, so 72 points.
  const field = { id: 'a', label: 'Before', kind: 'number', value: 0, unit: 'pt', most: 1584 } as const;
  const share = { ...field, unit: '%' } as const;
  for (const [asked, text, value] of [
    [field, '6 pt', 6],
    [field, '1,5pt', 1.5],
    [field, '2.54 cm', 72],
    [field, '6 apples', undefined],
    [share, '50 %', 50],
    [share, '50 pt', undefined],
  ] as const)
    assert.equal(readValue(asked, text), value, text);
});

test('numbers are read with the thousands and decimals of the region', () => {
  // `most` is needed, as the default of 1000 would refuse 1200.
  const field = { id: 'a', label: 'To value', kind: 'number', value: 0, most: 1e300 } as const;
  for (const [sign, text, value] of [
    ['.', '1,200', 1200],
    ['.', '1,234,567.5', 1_234_567.5],
    ['.', '1,5', 1.5],
    ['.', '0.125', 0.125],
    ['.', '5%', 0.05],
    [',', '1.200', 1200],
    [',', '1.234,5', 1234.5],
    [',', '1,200', 1.2],
    [',', '1,2,3', undefined],
  ] as const) {
    // The same text changes with the sign: `1,200` is 1200 with a point and 1.2 with a comma.
    decimalSign.set(sign);
    assert.equal(readValue(field, text), value, text);
  }
  // Put back for whatever reads numbers afterwards.
  decimalSign.set('.');
});
