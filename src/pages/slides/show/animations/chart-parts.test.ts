/*
 * Checks how `piecesOfChart` shares out a series drawn as one path among effects that name only a
 * category. Both tests build just enough of a chart and a path tagged `series:0`, then ask the
 * returned function for its pieces. A line comes back as clipped copies, so the right edges of the
 * clips are compared; a radar outline comes back with new commands, so those are.
 */
import assert from 'node:assert/strict';
import { test } from 'node:test';
import type { AnimationEffect } from '#pptx/deck-model/animations.ts';
import type { SlideShape } from '#pptx/deck-model/shape.ts';
import type { Primitive } from '#types/scene.ts';
import { piecesOfChart } from './chart-parts.ts';

test('each category brings its part of a line, also where the series begins later', () => {
  // The path runs from 100 to 300 for categories 1 to 3, 100 apart, which puts the empty category
  // 0 at 0.
  const series = { position: 0, values: [undefined, 1, 2, 3] };
  const shape = { chartData: { chart: { groups: [{ kind: 'line', series: [series] }] } } };
  const line = {
    kind: 'path',
    ...{ x: 100, y: 0, width: 200, height: 1 },
    commands: [
      ['M', 0, 0],
      ['L', 100, 1],
      ['L', 200, 0],
    ],
    source: { part: '', element: 'series:0' },
  } as const satisfies Primitive;
  const effects = [0, 1, 2, 3].map(category => ({ chartPart: { category } }) as AnimationEffect);
  const pieces = piecesOfChart(effects, shape as unknown as SlideShape, [line])(line);
  const ends = pieces.map(({ piece, effect }) => [
    effect.chartPart?.category,
    Math.round(piece.clip!.x + piece.clip!.width),
  ]);
  assert.deepEqual(ends.slice(0, 3), [
    [0, 0],
    [1, 100],
    [2, 200],
  ]);
  // The last clip reaches far beyond the path's end at 300, so that round line ends aren't cut.
  assert.ok(ends[3]![1]! > 300);
});

test('each category brings its side of a web, and the last one closes it', () => {
  const series = { position: 0, values: [1, 2, 3] };
  const shape = { chartData: { chart: { groups: [{ kind: 'radar', series: [series] }] } } };
  const web = {
    kind: 'path',
    ...{ x: 0, y: 0, width: 9, height: 9, stroke: '#000000' },
    commands: [['M', 5, 0], ['L', 9, 9], ['L', 0, 9], ['Z']],
    source: { part: '', element: 'series:0' },
  } as const satisfies Primitive;
  const effects = [0, 1, 2].map(category => ({ chartPart: { category } }) as AnimationEffect);
  const pieces = piecesOfChart(effects, shape as unknown as SlideShape, [web])(web);
  const drawn = pieces.map(({ piece, effect }) => [
    effect.chartPart?.category,
    piece.kind === 'path' && piece.commands.flat().join(' '),
  ]);
  // Category 0 has no corner before it and gets no piece; the last one adds the way back to 5 0 in
  // place of `Z`.
  assert.deepEqual(drawn, [
    [1, 'M 5 0 L 9 9'],
    [2, 'M 9 9 L 0 9 L 5 0'],
  ]);
});
