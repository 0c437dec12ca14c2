import assert from 'node:assert/strict';
import { test } from 'node:test';
import { createCanvas } from '@napi-rs/canvas';
import { paintScene } from '#painting/painter/paint-scene.ts';
import type { PaintContext } from '#painting/text/context-font.ts';
import { shapePrimitives } from './shape-primitives.ts';

test('beveled shapes are lit from above, whichever way they are turned, and only where they slope', () => {
  for (const rotation of [0, 180]) {
    const bevel = { preset: 'coolSlant', widthPt: 12, heightPt: 6 };
    const primitives = shapePrimitives(
      {
        geometry: { kind: 'preset', preset: 'rect' },
        fill: { type: 'solid', color: '#808080' },
        effects: { bevel },
      },
      { x: 20, y: 20, width: 60, height: 60, rotation },
    );
    const context = createCanvas(100, 100).getContext('2d') as unknown as PaintContext;
    paintScene(context, { primitives }, 1);
    const lightAt = (x: number, y: number) => context.getImageData(x, y, 1, 1).data[0]!;
    const [middle, top, below, bottom] = [lightAt(50, 50), lightAt(50, 21), lightAt(50, 29), lightAt(50, 78)];
    assert(top > below && below > middle && bottom < middle, `${top} ${below} ${middle} ${bottom}`);
    assert(Math.abs(lightAt(21, 50) - middle) <= 2);
  }
});
