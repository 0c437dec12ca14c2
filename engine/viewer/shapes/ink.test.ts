/*
 * Paints two see-through yellow strokes, one after the other, over a canvas three pixels wide and
 * reads its bytes back. Each stroke goes through inkStroke first, which makes it opaque and
 * multiplying, and then through paintPlainPath onto the same canvas.
 */
import assert from 'node:assert/strict';
import { test } from 'node:test';
import { createCanvas } from '@napi-rs/canvas';
import { paintPlainPath } from '#painting/painter/paint-path.ts';
import type { PaintContext } from '#painting/text/context-font.ts';
import type { PathPrimitive } from '#types/scene.ts';
import { inkStroke } from './ink.ts';

test('a highlighter leaves dark what it passes, and is as light where it passes twice', () => {
  const context = createCanvas(3, 1).getContext('2d');
  context.fillStyle = '#ffffff';
  context.fillRect(0, 0, 3, 1);
  context.fillStyle = '#000000';
  context.fillRect(0, 0, 1, 1);
  const stroke = (to: number): PathPrimitive => ({
    kind: 'path',
    x: 0,
    y: 0,
    width: to,
    height: 1,
    commands: [
      ['M', 0, 0.5],
      ['L', to, 0.5],
    ],
    stroke: 'rgba(255, 255, 0, 0.33)',
    strokeWidth: 1,
  });
  for (const to of [2, 3]) {
    paintPlainPath(context as unknown as PaintContext, inkStroke(stroke(to)) as PathPrimitive);
  }
  const { data } = context.getImageData(0, 0, 3, 1);
  // Pixel 0 is black and multiplying keeps it at 0. Pixel 1 lies under both strokes and pixel 2
  // under the longer one alone, yet both read 255, 255, 0.
  assert.deepEqual([...data], [0, 0, 0, 255, 255, 255, 0, 255, 255, 255, 0, 255]);
});
