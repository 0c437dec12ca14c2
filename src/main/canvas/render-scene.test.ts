import assert from 'node:assert/strict';
import { test } from 'node:test';
import sharp from 'sharp';
import { loadImage } from 'skia-canvas';
import type { ImagePrimitive, Scene } from '#types/scene.ts';
import { renderScene } from './render-scene.ts';
import { readySkia } from './skia.ts';
import { canvasSvgSource } from './svg-source.ts';

/**
 * The type can be chosen because canvasSvgSource takes up nothing but base64 URIs of
 * image/svg+xml.
 */
const uriOf = (svg: string, type = 'image/svg+xml') =>
  `data:${type};base64,${Buffer.from(svg).toString('base64')}`;
const textOf = (uri: string) => Buffer.from(uri.split(',')[1]!, 'base64').toString();

test('pictures of a drawing are prepared for this canvas, and others stay the same text', () => {
  // The root declares no xlink prefix, so the repair has to add the declaration as well as rename
  // the attribute.
  const embedded = '<svg xmlns="a"><image href="data:,"/><text font-family="Nope, sans">a</text></svg>';
  const repaired = textOf(canvasSvgSource(uriOf(embedded)));
  assert.match(
    repaired,
    /^<svg xmlns:xlink="http:\/\/www\.w3\.org\/1999\/xlink" xmlns="a"><image xlink:href=/,
  );
  assert.match(repaired, /font-family="Kestro /);
  // An address already written as xlink:href has no blank right before href and isn't matched, and
  // the PNG lacks the SVG prefix. Both come back as they were given.
  for (const uri of [
    uriOf('<svg xmlns:xlink="x"><image xlink:href="data:,"/></svg>'),
    'data:image/png;base64,AA',
  ]) {
    assert.equal(canvasSvgSource(uri), uri);
  }
});

test('texts of a drawing keep the look of the first family that is there or has a stand-in', () => {
  readySkia();
  const cases = [
    ['Times New Roman, Arial, sans-serif', /^(Times New Roman|Kestro Tinos)$/],
    ['Garamond No 9, Arial, sans-serif', /^Kestro Tinos$/],
    ['Nobody’s, Courier New, serif', /^(Courier New|Kestro Cousine)$/],
    ['Nobody’s, serif', /^Kestro Tinos$/],
    ['sans-serif', /^Kestro Arimo$/],
  ] as const;
  for (const [families, shown] of cases) {
    const svg = textOf(canvasSvgSource(uriOf(`<svg><text font-family="${families}">a</text></svg>`)));
    assert.match(/font-family="([^"]*)"/.exec(svg)![1]!, shown, families);
  }
});

test('letters of all writing systems keep their family and their places', () => {
  readySkia();
  // Five places for five letters, as the entity counts as one. The blank stays in the run before
  // it, so 'к ' takes places 3 and 4, and қ begins a run of its own because another file has it.
  const svg = '<svg><text x="1 2 3 4 5" font-family="Tinos">a&amp;к қ</text></svg>';
  const texts = textOf(canvasSvgSource(uriOf(svg))).matchAll(/x="([^"]*)" font-family="([^"]*)">([^<]*)/g);
  assert.deepEqual(
    Array.from(texts, ([, ...run]) => run),
    [
      ['1 2', 'Kestro Tinos', 'a&amp;'],
      ['3 4', 'Kestro Tinos cyrillic', 'к '],
      ['5', 'Kestro Tinos cyrillic-ext', 'қ'],
    ],
  );
});

test('a metafile whose font nobody has is painted, and the process lives on', async () => {
  const svg =
    '<svg xmlns="http://www.w3.org/2000/svg" width="20" height="20"><rect width="20" height="20" fill="#ff0000"/><text x="1" y="9" font-family="Nobody’s">a</text></svg>';
  // This type isn't the one canvasSvgSource repairs, so the picture has to pass through the
  // conversion in skia.ts before its font name can be replaced.
  const image: ImagePrimitive = {
    kind: 'image',
    x: 0,
    y: 0,
    width: 20,
    height: 20,
    dataUri: uriOf(svg, 'application/x-kestro-emf+svg'),
  };
  const scene: Scene = { width: 20, height: 30, diagnostics: [], primitives: [image] };
  const png = await loadImage(Buffer.from(await renderScene(scene, 2)));
  // 20 by 30 units at scale 2.
  assert.deepEqual([png.width, png.height], [40, 60]);
  // At the default scale this asks for 50 million pixels. renderScene is async, so an error thrown
  // inside it arrives as a rejection.
  await assert.rejects(renderScene({ ...scene, width: 10_000, height: 5_000 }), /outside render budget/);
});

test('a scan is painted, and a damaged one leaves the page as it is', async () => {
  const background = { r: 0, g: 0, b: 255 };
  const scan = await sharp({ create: { width: 4, height: 4, channels: 3, background } })
    .tiff({ compression: 'lzw' })
    .toBuffer();
  const pixelOf = async (bytes: Buffer) => {
    const dataUri = `data:image/tiff;base64,${bytes.toString('base64')}`;
    const image: ImagePrimitive = { kind: 'image', x: 0, y: 0, width: 20, height: 20, dataUri };
    const png = await renderScene(
      { width: 30, height: 20, diagnostics: [], primitives: [image] },
      1,
      '#ffffff',
    );
    // Without alpha a pixel takes three bytes, on which the offsets below rely.
    const { data } = await sharp(png).removeAlpha().raw().toBuffer({ resolveWithObject: true });
    // Both lie in the top row: byte 30 begins pixel 10, inside the picture's 20 units, and byte 75
    // begins pixel 25, to the right of it.
    return [[...data.subarray(30, 33)], [...data.subarray(75, 78)]];
  };
  const white = [255, 255, 255];
  assert.deepEqual(await pixelOf(scan), [[0, 0, 255], white]);
  // Twenty bytes are too few for the scan. That renderScene still resolves is part of what is
  // checked.
  assert.notDeepEqual((await pixelOf(scan.subarray(0, 20)))[0], [0, 0, 255]);
});
