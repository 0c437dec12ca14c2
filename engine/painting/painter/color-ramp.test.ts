/*
 * Checks the stops that `colorRamp` gives a canvas: a lone change of color gets curved in-between
 * stops, while several changes or a mere fade keep the stops they had, and very long lists are
 * thinned.
 */
import assert from 'node:assert/strict';
import { test } from 'node:test';
import type { GradientPaint } from '#types/scene.ts';
import { colorRamp } from './color-ramp.ts';

/**
 * Needs at least two colors: one alone would divide 0 by 0.
 */
const evenly = (...colors: string[]) =>
  colors.map((color, at) => ({ position: at / (colors.length - 1), color }));

/** Red at a place, between the two stops around it. */
function redAt(gradient: GradientPaint, place: number): number {
  const stops = colorRamp(gradient);
  // The ramp cuts the span into sixteenths, so 0.25, 0.5 and 0.75 are stops 4, 8 and 12 exactly.
  const next = stops.findIndex(stop => stop.position >= place);
  assert.equal(stops[next]!.position, place);
  return Number(/\d+/.exec(stops[next]!.color)![0]);
}

test('one change of color begins and ends gently, as light', () => {
  for (const kind of ['linear', 'path'] as const) {
    const gradient = { kind, path: 'circle', stops: evenly('#6c6c6c', '#000000') } as const;
    // As other programs paint it.
    const seen = [0.25, 0.5, 0.75].map(place => redAt(gradient, place));
    // Halfway, 108 × 0.5^(1/2.2) is about 79; an even mix of the numbers would give 54.
    for (const [at, light] of [101, 79, 45].entries())
      assert(Math.abs(seen[at]! - light) <= 2, `${kind}: ${seen}`);
  }
});

test('where many colors follow each other, or one fades, a canvas mixes them right by itself', () => {
  const many = evenly('#000000', '#ff0000', '#ffffff');
  const fading = evenly('rgba(1, 2, 3, 0)', 'rgba(1, 2, 3, 1)');
  for (const stops of [many, fading]) assert.deepEqual(colorRamp({ kind: 'linear', stops }), stops);
});

test('of more colors than anybody sees, some are left out, but not the last', () => {
  // Counting from 65,536, hexadecimal 10000, keeps five digits, six with the added zero.
  const stops = evenly(...Array.from({ length: 50_000 }, (_, at) => `#${(at + 65_536).toString(16)}0`));
  const ramp = colorRamp({ kind: 'linear', stops });
  // Every 196th of 50,000 stops makes 256, and the last one, at 49,999, comes on top.
  assert.ok(ramp.length <= 257, `${ramp.length}`);
  assert.deepEqual([ramp[0], ramp.at(-1)], [stops[0], stops.at(-1)]);
});
