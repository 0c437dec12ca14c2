import assert from 'node:assert/strict';
import { test } from 'node:test';
import { createCanvas } from '@napi-rs/canvas';
import { paintScene } from '#painting/painter/paint-scene.ts';
import type { PaintContext } from '#painting/text/context-font.ts';
import { shapePrimitives } from './shape-primitives.ts';

/** Tells how light a gray square with raised edges is, from 20 to 80 across and down. */
function paintedSquare(frame: { readonly rotation: number; readonly flipH?: boolean }, lightDeg?: number) {
  const bevel = {
    preset: 'coolSlant',
    widthPt: 12,
    heightPt: 6,
    ...(lightDeg !== undefined && { lightDeg }),
  };
  const primitives = shapePrimitives(
    {
      geometry: { kind: 'preset', preset: 'rect' },
      fill: { type: 'solid', color: '#808080' },
      effects: { bevel },
    },
    { x: 20, y: 20, width: 60, height: 60, ...frame },
  );
  const context = createCanvas(100, 100).getContext('2d') as unknown as PaintContext;
  paintScene(context, { primitives }, 1);
  return (x: number, y: number) => context.getImageData(x, y, 1, 1).data[0]!;
}

test('beveled shapes are lit from above, whichever way they are turned, and only where they slope', () => {
  for (const rotation of [0, 180]) {
    const lightAt = paintedSquare({ rotation });
    const [middle, top, below, bottom] = [lightAt(50, 50), lightAt(50, 21), lightAt(50, 29), lightAt(50, 78)];
    assert(top > below && below > middle && bottom < middle, `${top} ${below} ${middle} ${bottom}`);
    assert(Math.abs(lightAt(21, 50) - middle) <= 2);
  }
});

test('a bevel is light where its lights come from, in mirrored shapes too', () => {
  for (const frame of [{ rotation: 0 }, { rotation: 90 }, { rotation: 0, flipH: true }]) {
    const lightAt = paintedSquare(frame, 90);
    const [left, middle, right, top] = [lightAt(21, 50), lightAt(50, 50), lightAt(78, 50), lightAt(50, 21)];
    assert(left < middle && middle < right, `${left} ${middle} ${right}`);
    assert(Math.abs(top - middle) <= 2);
  }
});
