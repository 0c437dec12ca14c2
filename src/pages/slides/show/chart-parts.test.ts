/*
 * Checks how far the clip of each category's piece reaches along one line of a chart whose first
 * category has no value.
 */
import assert from 'node:assert/strict';
import { test } from 'node:test';
import type { AnimationEffect } from '#pptx/deck-model/animations.ts';
import type { SlideShape } from '#pptx/deck-model/shape.ts';
import type { Primitive } from '#types/scene.ts';
import { piecesOfChart } from './chart-parts.ts';

test('each category brings its part of a line, also where the series begins later', () => {
  // The first point drawn thus belongs to category 1.
  const series = { position: 0, values: [undefined, 1, 2, 3] };
  const shape = { chartData: { chart: { groups: [{ kind: 'line', series: [series] }] } } };
  // The commands count from `x`, so the points are at 100, 200 and 300.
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
  // The last piece reaches beyond the last point.
  assert.ok(ends[3]![1]! > 300);
});
