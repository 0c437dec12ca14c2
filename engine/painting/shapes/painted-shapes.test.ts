/*
 * Builds primitives for shapes and pictures, paints them on a real canvas and compares the colors
 * of chosen pixels. What is checked is therefore the joint outcome of the builders and the
 * painter, not the form of the primitives between them. Each test picks its frame and its places
 * together, so moving a frame means working out the places anew. Plain drawn canvases stand for
 * pictures and reach the painter through a map keyed by the same text that the primitives carry.
 */
import assert from 'node:assert/strict';
import { test } from 'node:test';
import { createCanvas } from '@napi-rs/canvas';
import { evenShadow } from '#drawing/effects/even-shadow.ts';
import type { Picture, SceneImages } from '#painting/painter/image-sources.ts';
import { paintScene } from '#painting/painter/paint-scene.ts';
import type { PaintContext } from '#painting/text/context-font.ts';
import type { Primitive } from '#types/scene.ts';
import { picturePrimitives } from './picture-primitives.ts';
import { shapePrimitives } from './shape-primitives.ts';

/** Red, green and blue at each place of a page of 100 by 100, on white. */
function painted(primitives: readonly Primitive[], images?: SceneImages, scale = 1) {
  // Scale enlarges the canvas but not the coordinates: callers ask for places on the page of 100
  // by 100, and the lookup multiplies them. Alpha is cut off, since the white ground makes every
  // pixel opaque.
  const context = createCanvas(100 * scale, 100 * scale).getContext('2d') as unknown as PaintContext;
  context.fillStyle = '#ffffff';
  context.fillRect(0, 0, 100 * scale, 100 * scale);
  paintScene(context, { primitives }, scale, images);
  return (x: number, y: number) => [
    ...context.getImageData(Math.floor(x * scale), Math.floor(y * scale), 1, 1).data.slice(0, 3),
  ];
}

const white = [255, 255, 255];
/**
 * White fails by its green of 255 and black by its red of 0, while half-opaque red on white, about
 * (255, 128, 128), passes.
 */
const isReddish = ([red, green]: readonly number[]) => red! > 200 && green! < 230;

/**
 * Fills its square only up to the circle, so the corners stay see-through. Tests use it to tell
 * the picture's pixels from its box.
 */
function disc(color: string, size = 64): Picture {
  const canvas = createCanvas(size, size);
  const context = canvas.getContext('2d');
  context.fillStyle = color;
  context.beginPath();
  context.arc(size / 2, size / 2, size / 2, 0, 2 * Math.PI);
  context.fill();
  return canvas as unknown as Picture;
}

/**
 * Opaque up to its corners, unlike the disc.
 */
function sheet(color: string): Picture {
  const canvas = createCanvas(8, 8);
  const context = canvas.getContext('2d');
  context.fillStyle = color;
  context.fillRect(0, 0, 8, 8);
  return canvas as unknown as Picture;
}

test('a gradient that doesn’t turn with its shape begins where the page has its corner', () => {
  const frame = { x: 10, y: 30, width: 80, height: 40, rotation: 90 };
  for (const gradientPath of ['rect', 'circle'] as const)
    for (const gradientRotateWithShape of [true, false]) {
      // The rectangle to fill shrinks to the top left corner, so black starts there and white lies
      // away from it.
      const fill = {
        type: 'gradient',
        gradientPath,
        gradientFillToRect: { left: 0, top: 0, right: 1, bottom: 1 },
        gradientStops: [
          { position: 0, color: '#000000' },
          { position: 1, color: '#ffffff' },
        ],
        gradientRotateWithShape,
      } as const;
      const at = painted(shapePrimitives({ fill }, frame));
      // Turned by 90 degrees, the shape reaches from 30 to 70 across and from 10 to 90 down.
      const [left, right] = [at(32, 12)[0]!, at(67, 12)[0]!];
      // Turned clockwise by 90 degrees, the shape's own top left corner comes to the page's top
      // right. The right place is then the darker one, whereas a gradient that stays with the page
      // is darker on the left.
      assert.equal(left < right, !gradientRotateWithShape, `${gradientPath} ${gradientRotateWithShape}`);
    }
});

test('tiles that don’t turn with their shape stand upright, and no ground shows between them', () => {
  // A black tile whose upper quarter is red, so its stripes show which way it stands.
  const pixels = createCanvas(8, 8);
  const context = pixels.getContext('2d');
  context.fillStyle = '#000000';
  context.fillRect(0, 0, 8, 8);
  context.fillStyle = '#ff0000';
  context.fillRect(0, 0, 8, 2);
  const imageTile = { tx: 0, ty: 0, sx: 1.3, sy: 1.3, flip: 'none', algn: 'ctr' } as const;
  const fill = {
    type: 'picture',
    imageTileMode: 'tile',
    imageTile,
    imageSize: { width: 8, height: 8 },
    imageRotateWithShape: false,
  } as const;
  const images = new Map([['a', pixels as unknown as Picture]]);
  const primitives = (rotation: number) =>
    shapePrimitives({ fill }, { x: 20, y: 20, width: 60, height: 60, rotation }, { pictureOf: () => 'a' });
  const at = painted(primitives(90), images, 2);
  const rows = (x: number) => Array.from({ length: 40 }, (_, step) => at(x, 30 + step)[0]! > 128);
  // Level stripes look the same further right.
  assert.deepEqual(rows(35), rows(62));
  // Stripes turned with the shape would run downwards and give one value for the whole column,
  // which the comparison above might let through.
  assert.ok(rows(35).includes(true) && rows(35).includes(false));
  // An odd angle and scale make tile edges fall between pixels, where seams would show. Red and
  // black both have no green, so green can only come from the white ground.
  const turned = painted(primitives(30), images, 1.37);
  for (let x = 40; x < 60; x += 0.5)
    for (let y = 40; y < 60; y += 0.5) assert.ok(turned(x, y)[1]! < 40, `the ground shows at ${x}, ${y}`);
});

test('a sharp shadow is as dark at its edge as within', () => {
  const shadow = {
    ...evenShadow,
    color: '#000000',
    opacity: 0.5,
    blurPt: 0,
    distPt: 40,
    dirDeg: 0,
    alignment: 'tl',
  } as const;
  // The line reaches 4 points to both sides of the outline, so the painted shape spans 6 to 54 and
  // its shadow, moved by 40, spans 46 to 94.
  const line = { color: '#000000', widthPt: 8 };
  const fill = { type: 'solid', color: '#ff0000' } as const;
  const frame = { x: 10, y: 10, width: 40, height: 40 };
  const at = painted(shapePrimitives({ fill, line, effects: { shadow } }, frame));
  // At 70 only the fill casts the shadow, at 88 fill and line overlap, and at 92 there is only the
  // line. Shadows cast separately by fill and line would add up at 88 and be darker there.
  assert.deepEqual(at(88, 30), at(70, 30));
  assert.deepEqual(at(92, 30), at(70, 30));
});

test('glow and inner shadow follow what is painted, not its box', () => {
  const glow = { color: '#ff0000', opacity: 0.5, radiusPt: 12 };
  const frame = { x: 25, y: 25, width: 50, height: 50 };
  const outlined = painted(
    shapePrimitives({ line: { color: '#000000', widthPt: 2 }, effects: { glow } }, frame),
  );
  // The middle is 25 points from the line, beyond the glow's radius of 12. The two places below
  // lie 4 points outside and 4 points inside the outline at 25, as a line without a fill glows
  // both ways.
  assert.deepEqual(outlined(50, 50), white);
  assert.ok(isReddish(outlined(21, 50)) && isReddish(outlined(29, 50)));

  // With a fill but no line, the place at 28 is 3 points within the edge, where a glow reaching
  // inwards would differ from the middle.
  const half = painted(
    shapePrimitives({ fill: { type: 'solid', color: 'rgba(0,0,0,0)' }, effects: { glow } }, frame),
  );
  assert.deepEqual(half(50, 50), half(28, 50), 'no darker band within the edge');

  const images = new Map([['a', disc('#0000ff')]]);
  const innerShadow = {
    kind: 'innerShadow',
    color: '#000000',
    opacity: 1,
    blurPt: 4,
    distPt: 0,
    dirDeg: 0,
  } as const;
  const logo = painted(picturePrimitives({ dataUri: 'a', effects: { glow, innerShadow } }, frame), images);
  // The disc has its middle at (50, 50) and a radius of 25. This place is about 42 from the
  // middle, so 17 from the disc and out of the glow's reach, yet only 7 from the corner of the
  // box.
  assert.deepEqual(logo(20, 20), white, 'nothing glows at the corner of the picture’s box');
  assert.ok(isReddish(logo(22, 50)), 'the disc glows');
  // The first place is 1.5 points within the disc, where the shadow takes away some of its blue;
  // the middle keeps the full 255.
  assert.ok(logo(26.5, 50)[2]! < 200 && logo(50, 50)[2] === 255, 'the shadow falls from the disc’s edge');
});

test('the edges of a beveled picture are lit only where it has pixels', () => {
  const bevel = { preset: 'angle', widthPt: 16, heightPt: 16, lightDeg: 0 };
  const frame = { x: 10, y: 10, width: 80, height: 80 };
  const shown = (dataUri: string) =>
    painted(picturePrimitives({ dataUri, effects: { bevel } }, frame), new Map([[dataUri, disc('#808080')]]));
  const logo = shown('data:image/png;a');
  // The first place lies in the bevel's band along the frame but about 52 from the middle of a
  // disc with a radius of 40, so nothing may be painted there. The second is on the disc within
  // the lower band, and darker than its gray of 128.
  assert.deepEqual([logo(14, 88), logo(50, 86)[0]! < 120], [white, true]);
});

test('a picture in a can or a cube has its light and dark sides', () => {
  const images = new Map([['a', sheet('#808080')]]);
  const frame = { x: 10, y: 10, width: 80, height: 80 };
  const inForm = (preset: string) =>
    painted(picturePrimitives({ dataUri: 'a', geometry: { kind: 'preset', preset } }, frame), images);
  const [can, cube] = [inForm('can'), inForm('cube')];
  const gray = (at: readonly number[]) => at[0];
  // Gray 128 under white at 0.4 gives 128 + 0.4 × 127, about 179, on the can's lid; its front
  // keeps 128.
  assert.deepEqual([gray(can(50, 18)), gray(can(50, 70))], [179, 128]);
  // The cube's top has white at 0.2, which gives 153, and its right side black at 0.2, which gives
  // 102.
  assert.deepEqual([gray(cube(50, 15)), gray(cube(30, 60)), gray(cube(85, 50))], [153, 128, 102]);
});

test('a picture in perspective fills exactly what a shape there would', () => {
  const space = { cameraPreset: 'perspectiveContrastingRightFacing' };
  const frame = { x: 15, y: 15, width: 70, height: 70 };
  const images = new Map([['a', sheet('#000000')]]);
  // A sheet of one color looks the same however it is cropped, so a difference can only come from
  // where the picture lands.
  const crop = { left: 0.25, top: 0.1, right: 0.25, bottom: 0 };
  for (const preset of ['rect', 'ellipse'] as const)
    for (const cropped of [false, true]) {
      const geometry = { kind: 'preset', preset } as const;
      const form = painted(
        shapePrimitives({ geometry, fill: { type: 'solid', color: '#000000' }, effects: { space } }, frame),
      );
      const picture = painted(
        picturePrimitives({ dataUri: 'a', geometry, effects: { space }, ...(cropped && { crop }) }, frame),
        images,
      );
      // Slight differences in smoothed edge pixels stay below 100 and aren't counted; fewer than 5
      // larger ones among the 10,000 are let pass.
      let wrong = 0;
      for (let x = 0; x < 100; x++)
        for (let y = 0; y < 100; y++) if (Math.abs(form(x, y)[0]! - picture(x, y)[0]!) > 100) wrong++;
      assert.ok(wrong < 5, `${wrong} pixels differ for ${preset}${cropped ? ', cropped' : ''}`);
    }
});
