/*
 * Paints gray shapes with beveled edges on a real canvas and reads single pixels back, since the
 * bevels are judged by how light they look and not by the primitives behind them. A scale of 1
 * makes the coordinates of the shapes those of the pixels. On the squares from 20 to 80, a bevel
 * 12 wide covers 20 to 32 and 68 to 80, so the pixel at 50, 50 shows the plain fill that the
 * others are compared with.
 */
import assert from 'node:assert/strict';
import { test } from 'node:test';
import { createCanvas } from '@napi-rs/canvas';
import type { ThreeD } from '#drawing/model/effects.ts';
import { solidEffects } from '#drawing/theme/format-scheme.ts';
import { paintScene } from '#painting/painter/paint-scene.ts';
import type { PaintContext } from '#painting/text/context-font.ts';
import { shapePrimitives } from './shape-primitives.ts';

/** Tells how light a gray square with raised edges is, from 20 to 80 across and down. */
function paintedSquare(frame: { readonly rotation: number; readonly flipH?: boolean }, lightDeg?: number) {
  // Without an angle the key is left out, and the bevel takes 0 degrees, which is light from
  // above.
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
  // Red alone tells the lightness, as gray under white or black keeps its channels equal.
  return (x: number, y: number) => context.getImageData(x, y, 1, 1).data[0]!;
}

test('beveled shapes are lit from above, whichever way they are turned, and only where they slope', () => {
  for (const rotation of [0, 180]) {
    const lightAt = paintedSquare({ rotation });
    // The slope flattens inwards: this preset climbs two thirds of its height in the first
    // quarter, a steepness of 2.67, and only 0.29 in the last. So the row at 21 is lighter than
    // the one at 29.
    const [middle, top, below, bottom] = [lightAt(50, 50), lightAt(50, 21), lightAt(50, 29), lightAt(50, 78)];
    assert(top > below && below > middle && bottom < middle, `${top} ${below} ${middle} ${bottom}`);
    // The left edge runs along the light, so its strength is 0 and no facet is painted there.
    assert(Math.abs(lightAt(21, 50) - middle) <= 2);
  }
});

test('a bevel is light where its lights come from, in mirrored shapes too', () => {
  for (const frame of [{ rotation: 0 }, { rotation: 90 }, { rotation: 0, flipH: true }]) {
    // At 90 degrees the light comes from the right of the page: the sine gives 1 across and the
    // cosine 0 down. Turning or mirroring the square must not change that, as the normals go
    // through the shape's transform before they are compared with the light.
    const lightAt = paintedSquare(frame, 90);
    const [left, middle, right, top] = [lightAt(21, 50), lightAt(50, 50), lightAt(78, 50), lightAt(50, 21)];
    assert(left < middle && middle < right, `${left} ${middle} ${right}`);
    assert(Math.abs(top - middle) <= 2);
  }
});

test('edges of round shapes differ by their kind, material and light, and flat ones show none', () => {
  const frame = { x: 20, y: 20, width: 60, height: 60 };
  const painted = (preset: string, threeD: ThreeD) => {
    const geometry = { kind: 'preset', preset } as const;
    // The spread comes last, so a bevel given by the case replaces these defaults, and a case
    // without one keeps them.
    const bevelTop = { preset: 'circle', widthPt: 12, heightPt: 6, ...threeD.bevelTop };
    const effects = solidEffects({}, { ...threeD, bevelTop });
    const context = createCanvas(100, 100).getContext('2d') as unknown as PaintContext;
    const primitives = shapePrimitives(
      { geometry, fill: { type: 'solid', color: '#808080' }, effects },
      frame,
    );
    paintScene(context, { primitives }, 1);
    return (x: number, y: number) => context.getImageData(x, y, 1, 1).data[0]!;
  };
  const looks = (preset: string, all: readonly ThreeD[]) =>
    all.map(threeD => {
      const at = painted(preset, threeD);
      // Four samples go down through the upper edge, one is the middle and one lies in the lower
      // edge. Joined to a string, they can be told apart by a Set.
      return [21, 23, 26, 29, 50, 77].map(y => at(50, y)).join();
    });
  const kinds = ['circle', 'angle', 'artDeco'].map(preset => ({
    bevelTop: { preset, widthPt: 12, heightPt: 6 },
  }));
  const materials = ['plastic', 'metal', 'flat'].map(presetMaterial => ({ presetMaterial }));
  const lights = ['threePt', 'harsh', 'soft'].map(lightRig => ({ lightRig }));
  for (const all of [kinds, materials, lights]) {
    // Three different strings mean that no two cases look alike. The ellipse has more than twelve
    // edges and is painted as one raster group, the rectangle has four that are painted apart, so
    // both ways are covered.
    assert.equal(new Set(looks('ellipse', all)).size, 3);
    assert.equal(new Set(looks('rect', all)).size, 3);
  }
  const flat = painted('rect', { presetMaterial: 'flat' });
  // 128 is the 80 of the fill's hex color, so neither the upper nor the lower edge was painted
  // over.
  assert.deepEqual([flat(50, 22), flat(50, 77)], [128, 128]);
  // Two edges meet halfway at their corner.
  const at = painted('rect', {
    lightRig: 'balanced',
    bevelTop: { preset: 'angle', widthPt: 12, heightPt: 6 },
  });
  // The facets part along the diagonal from the corner at 20, 20. The point 30, 24 is nearer to
  // the top and belongs to its lit facet; 24, 30 is nearer to the left side, which stays almost at
  // the fill's 128.
  assert.ok(at(30, 24) > 140 && Math.abs(at(24, 30) - 128) < 3, `${at(30, 24)} ${at(24, 30)}`);
});

test('what lies behind shows through clear materials', () => {
  const opacity = (presetMaterial: string) => {
    const effects = solidEffects(
      {},
      { presetMaterial, bevelTop: { preset: 'circle', widthPt: 6, heightPt: 6 } },
    );
    const fill = { type: 'solid', color: '#808080' } as const;
    const frame = { x: 0, y: 0, width: 60, height: 60 };
    const context = createCanvas(60, 60).getContext('2d') as unknown as PaintContext;
    paintScene(context, { primitives: shapePrimitives({ fill, effects }, frame) }, 1);
    // Alpha is read in the middle, well inside the bevel of 6, so it tells the opacity of the fill
    // alone. A quarter of 255 is 63.75, read as 64.
    return context.getImageData(30, 30, 1, 1).data[3]!;
  };
  assert.deepEqual(['plastic', 'clear'].map(opacity), [255, 64]);
});
