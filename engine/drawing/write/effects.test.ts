/*
 * Checks the effect and fill writers by serializing what they produce and matching the text
 * against the expected markup. The shadow test parses a small shape, changes it in place twice and
 * reads it after each change, so its steps build on each other.
 */
import assert from 'node:assert/strict';
import { test } from 'node:test';
import { first } from '#core/lossless/find.ts';
import { serialize } from '#core/lossless/node.ts';
import { parseLossless } from '#core/lossless/parse.ts';
import { type EffectsChange, writeEffects } from './effects.ts';
import { fillElement } from './fill.ts';

test('an inner shadow that is thrown another way keeps the color that the file gave it', () => {
  const color = (alpha: number) =>
    `<a:schemeClr val="accent1"><a:lumMod val="75000"/><a:alpha val="${alpha}"/></a:schemeClr>`;
  const properties = first(
    parseLossless(
      `<p:spPr><a:effectLst><a:innerShdw dist="12700">${color(90_000)}</a:innerShdw></a:effectLst></p:spPr>`,
    ),
  )!;
  const thrown = { blurPt: 2, distPt: 3, dirDeg: 45 };
  const change = (more: object) =>
    writeEffects(properties, { innerShadow: { ...thrown, ...more } } as unknown as EffectsChange);
  // The direction has to change, 45 × 60,000 = 2,700,000, while the color from the file stays
  // whole, its alpha included.
  change({});
  assert.match(serialize(properties), new RegExp(`dir="2700000">${color(90_000)}</a:innerShdw>`));
  // An opacity alone swaps the old alpha for 40,000 behind the kept lumMod.
  change({ opacity: 0.4 });
  assert.match(serialize(properties), new RegExp(`${color(40_000)}</a:innerShdw>`));
});

test('a gradient of one color has the two stops that files need', () => {
  const gradient = fillElement({ type: 'gradient', gradientStops: [{ position: 0.3, color: '#ff0000' }] });
  assert.match(serialize(gradient), /(<a:gs pos="(0|100000)"><a:srgbClr val="FF0000"\/><\/a:gs>){2}/);
});
