/*
 * Checks the painter by its results: small scenes are painted on a real canvas through
 * `paintScene`, and single pixels are read back and compared. Pictures come from a canvas of two
 * pixels, handed over directly or through `loadSceneImages` with a decoder made for the test, so
 * no real image data is decoded. Other tests call the helpers around painting without a canvas:
 * the check of picture sources, the choice of visible primitives, the bounds of outlines and the
 * joining of alphas. Places are given in scene units, and most are chosen close to an edge where a
 * wrong result would show another color.
 */
import assert from 'node:assert/strict';
import { test } from 'node:test';
import { createCanvas } from '@napi-rs/canvas';
import { translatePrimitive } from '#painting/scene/move-primitive.ts';
import type { PaintContext } from '#painting/text/context-font.ts';
import type { ImagePrimitive, PathCommand, PathPrimitive, Primitive, TextPrimitive } from '#types/scene.ts';
import { cssWithAlpha } from './colors.ts';
import { checkedImageSource, loadSceneImages, type Picture, type SceneImages } from './image-sources.ts';
import { paintScene } from './paint-scene.ts';
import { commandBounds } from './paths.ts';
import { sceneCandidates } from './visible.ts';

/** Paints on white and answers the color at each asked place. */
function painted(primitives: readonly Primitive[], images?: SceneImages, scale = 1) {
  // The canvas covers 100 by 100 scene units at any scale; a larger scale only gives more pixels
  // to each unit.
  const context = createCanvas(100 * scale, 100 * scale).getContext('2d') as unknown as PaintContext;
  context.fillStyle = '#ffffff';
  context.fillRect(0, 0, 100 * scale, 100 * scale);
  paintScene(context, { primitives }, scale, images);
  // Takes scene units and reads one device pixel. Alpha can be dropped because the white ground is
  // opaque.
  return (x: number, y: number) => {
    const [red, green, blue] = context.getImageData(x * scale, y * scale, 1, 1).data;
    return `#${[red, green, blue].map(value => value!.toString(16).padStart(2, '0')).join('')}`;
  };
}

/**
 * Relative to the item's own position, as path commands are.
 */
const square = (size: number): PathCommand[] => [
  ['M', 0, 0],
  ['L', size, 0],
  ['L', size, size],
  ['L', 0, size],
  ['Z'],
];

test('a clip stays on the page while its primitive turns', () => {
  const at = painted([
    {
      kind: 'rect',
      x: -20,
      y: -20,
      width: 40,
      height: 40,
      fill: '#ff0000',
      transform: { x: 50, y: 50, rotation: 45 },
      clip: { x: 0, y: 0, width: 100, height: 50 },
    },
    { kind: 'rect', x: 90, y: 90, width: 5, height: 5, fill: '#0000ff' },
  ]);
  // Turned by 45 degrees, the square reaches about 28 units from its center at 50, 50. Both of the
  // first places lie within it, but the second is below the clip's edge at 50. The blue one shows
  // that the clip doesn't hold for the next primitive.
  assert.equal(at(50, 30), '#ff0000');
  assert.equal(at(50, 60), '#ffffff');
  assert.equal(at(92, 92), '#0000ff');
});

test('paths that share an inner shadow are one silhouette, equal but separate ones are two', () => {
  const shadow = { color: '#000000', blur: 0, dx: 6, dy: 0, padding: 10 };
  const half = (x: number, innerShadow: PathPrimitive['innerShadow']): PathPrimitive => ({
    kind: 'path',
    x,
    y: 20,
    width: 30,
    height: 30,
    commands: square(30),
    innerShadow,
  });
  // Both halves carry the same object. The shadow falls 6 units inwards from a left edge, and at
  // 52 there is none, since the halves meet at 50 within one silhouette.
  const shared = painted([half(20, shadow), half(50, shadow)]);
  assert.deepEqual([shared(22, 35), shared(52, 35)], ['#000000', '#ffffff']);
  // The copy has equal values but is another object, so the second half gets a shadow at its own
  // left edge.
  const apart = painted([half(20, shadow), half(50, { ...shadow })]);
  assert.deepEqual([apart(22, 35), apart(52, 35)], ['#000000', '#000000']);
});

test('a soft edge fades from the outline inwards and leaves the middle alone', () => {
  const at = painted([
    {
      kind: 'path',
      x: 10,
      y: 10,
      width: 80,
      height: 80,
      commands: square(80),
      fill: '#000000',
      softEdge: 20,
    },
  ]);
  // Darkness at 1, 10, 20 and 40 units from the left edge at 10: almost nothing, about half,
  // nearly full and full. The bounds are loose because the exact course of the fade doesn't
  // matter.
  const dark = [11, 20, 30, 50].map(x => 255 - Number.parseInt(at(x, 50).slice(1, 3), 16));
  assert.ok(dark[0]! < 20 && dark[1]! > 80 && dark[1]! < 180 && dark[2]! > 230, dark.join());
  assert.equal(dark[3], 255);
});

/**
 * One red pixel on the left and a blue one on the right, so that mirroring shows.
 */
const picture = () => {
  const canvas = createCanvas(2, 1);
  const context = canvas.getContext('2d');
  context.fillStyle = '#ff0000';
  context.fillRect(0, 0, 1, 1);
  context.fillStyle = '#0000ff';
  context.fillRect(1, 0, 1, 1);
  return canvas as unknown as Picture;
};

test('odd columns of tiles are mirrored, and very many are filled in at once', () => {
  const image = (width: number): ImagePrimitive => ({
    kind: 'image',
    x: 0,
    y: 0,
    width: 100,
    height: 100,
    dataUri: 'a',
    tile: { x: 40, y: 0, width, height: width, flipX: true, flipY: false },
  });
  const images = new Map([['a', picture()]]);
  const at = painted([image(20)], images);
  // The tile at 40 shows red then blue; its neighbors on both sides are mirrored.
  assert.deepEqual(
    [at(43, 5), at(57, 5), at(37, 5), at(23, 5), at(63, 5)],
    ['#ff0000', '#0000ff', '#ff0000', '#0000ff', '#0000ff'],
  );
  // At scale 4 a tile of 0.5 units is two device pixels wide, one for each color, and the page
  // takes 200 × 200 of them. Steps of 0.25 read neighboring pixels: red and blue, then the
  // mirrored blue and red.
  const many = painted([image(0.5)], images, 4);
  assert.deepEqual(
    [40, 40.25, 40.5, 40.75].map(x => many(x, 5)),
    ['#ff0000', '#0000ff', '#0000ff', '#ff0000'],
  );
});

test('a picture shows in letters alone, and goes where they go', () => {
  const font = { family: 'Liberation Sans', size: 100, bold: true, color: '#000000' };
  const letters: TextPrimitive = { kind: 'text', x: 0, y: 90, text: 'I', font };
  const image: ImagePrimitive = { kind: 'image', x: 0, y: 0, width: 30, height: 100, dataUri: 'a', letters };
  const images = new Map([['a', picture()]]);
  // The picture moves from 0–30 to 40–70 and the letter with it. The places at 42 and 68 lie
  // within the picture but beside the letter's stem, so they must stay white.
  const at = painted([translatePrimitive(image, 40, 0)], images);
  assert.notEqual(at(54, 50), '#ffffff');
  assert.deepEqual([at(42, 50), at(68, 50)], ['#ffffff', '#ffffff']);
});

test('text is stretched to the width that layout gave it', () => {
  const at = painted([
    {
      kind: 'text',
      x: 0,
      y: 60,
      text: 'ab',
      layoutWidth: 90,
      font: { family: 'Arial', size: 40, color: '#000000', underline: true },
    },
  ]);
  // Reads the underline, just below the baseline at 60. Unstretched, two letters of this size
  // would end near 45; here the line still shows at 84 and has ended by 95, past the width of 90.
  assert.deepEqual([at(84, 64), at(95, 64)], ['#000000', '#ffffff']);
});

test('only pictures that reach for nothing outside themselves are decoded', () => {
  const converted = (svg: string) => `data:application/x-kestro-emf+svg;base64,${btoa(svg)}`;
  // A drawing may hold embedded image data and point to its own parts by `#`.
  const accepted = [
    'data:image/png;base64,AAAA',
    converted('<svg xmlns="x"><image href="data:image/png;base64,AA=="/><use href="#a"/></svg>'),
  ];
  // The messages tell two kinds of refusal apart: by the form of the address itself, and by what a
  // converted drawing contains.
  const refused: [string, RegExp][] = [
    ['https://example.com/a.png', /Unsupported/],
    ['data:image/svg+xml;base64,AAAA', /Unsupported/],
    ['data:image/png;base64,AA<A', /Unsupported/],
    [converted('<svg ><image href="https://example.com/a.png"/></svg>'), /Unsafe/],
    [converted('<svg ><rect fill="url(\'http://example.com\')"/></svg>'), /Unsafe/],
    [converted('<svg ><script>1</script></svg>'), /Unsafe/],
    [converted('<?xml version="1.0"?><svg />'), /Unsafe/],
  ];
  // The converted drawing goes in as `application/` and must come out under an image type.
  for (const uri of accepted) assert.match(checkedImageSource(uri).uri, /^data:image\//);
  for (const [uri, message] of refused) assert.throws(() => checkedImageSource(uri), message, uri);
});

test('a damaged picture leaves a frame, and the others are decoded once', async context => {
  // Keeps warnings about the damaged picture out of the test's output.
  context.mock.method(console, 'warn', () => {});
  const asked: string[] = [];
  const image = (dataUri: string, more: Partial<ImagePrimitive> = {}): ImagePrimitive => ({
    kind: 'image',
    x: 0,
    y: 0,
    width: 100,
    height: 100,
    dataUri,
    ...more,
  });
  const good = 'data:image/png;base64,AAAA';
  const bad = 'data:image/png;base64,BBBB';
  // The first two share an address, but only the second has a filter, so decoding must be shared
  // while the results differ.
  const primitives = [image(good), image(good, { filters: { grayscale: true } }), image(bad)];
  const images = await loadSceneImages(
    { primitives },
    {
      decode: async uri => {
        asked.push(uri);
        if (uri === bad) throw new Error('damaged');
        return picture() as HTMLCanvasElement;
      },
      createCanvas: (width, height) => createCanvas(width, height) as unknown as HTMLCanvasElement,
    },
  );
  assert.deepEqual(asked, [good, bad]);
  assert.equal(painted([primitives[0]!], images)(10, 50), '#ff0000');
  // Red turned gray has a luminance of about 0.2126 × 255 = 54, which is 36 in hexadecimal. The
  // pattern allows 37 for rounding and wants all three channels equal.
  assert.match(painted([primitives[1]!], images)(10, 50), /^#(3[67])\1\1$/);
  assert.equal(painted([primitives[2]!], images)(20, 50), '#f2f2f2');
});

test('a drawing whose colors change is drawn as fine as it is shown', async () => {
  const sizes: number[] = [];
  const filters = { grayscale: true } as const;
  const shown = (width: number, mime: string): ImagePrimitive => {
    const dataUri = `data:${mime};base64,${btoa('<svg xmlns="">')}`;
    return { kind: 'image', x: 0, y: 0, width, height: width / 2, dataUri, filters };
  };
  await loadSceneImages(
    { primitives: [shown(40, 'application/x-kestro-emf+svg'), shown(90, 'image/png')] },
    {
      decode: async () => createCanvas(20, 10) as unknown as HTMLCanvasElement,
      createCanvas(width, height) {
        sizes.push(width);
        return createCanvas(width, height) as unknown as HTMLCanvasElement;
      },
      isDrawing: uri => uri.includes('svg'),
    },
  );
  // The drawing is shown 40 wide and gets a canvas of 160, four times as much; the other picture
  // keeps its decoded width of 20. Without a comparer, `toSorted` compares as text, which puts 160
  // before 20.
  assert.deepEqual(sizes.toSorted(), [160, 20]);
});

test('a page that is painted again leaves out what isn’t seen', () => {
  const line = (y: number): Primitive => ({
    kind: 'text',
    x: 0,
    y,
    text: 'a',
    font: { family: 'Arial', size: 10, color: '#000000' },
  });
  const turned: Primitive = { ...line(0), transform: { x: 50, y: 500, rotation: 90 } };
  // Far outside both views, yet expected in both answers: only texts are left out here.
  const shadow: Primitive = { kind: 'path', x: 0, y: 900, width: 1, height: 1, commands: square(1) };
  const page = [line(10), line(200), line(410), line(600), turned, shadow];
  const visible = { x: 0, y: 190, width: 100, height: 210 };
  // The first question about a list gets undefined, upon which `paintScene` paints everything.
  // Only the second gets indices, so the order of these calls matters.
  assert.equal(sceneCandidates(page, visible), undefined);
  // The text at 410 counts although the view ends at 400, as its letters rise above their
  // baseline.
  assert.deepEqual(sceneCandidates(page, visible), [1, 2, 5]);
  // The turned text has a y of 0, but its transform moves it to 500, and that is what must count.
  assert.deepEqual(sceneCandidates(page, { ...visible, y: 495 }), [3, 4, 5]);
  // Unlike the short page, a list this long is narrowed at the first question. The baselines from
  // 190 to 400 are 22; the other two lie close to the edges.
  const endless = Array.from({ length: 10_000 }, (_, at) => line(at * 10));
  assert.equal(sceneCandidates(endless, visible)?.length, 24, 'endless text is not even painted once');
});

test('an outline reaches as far as its curves, not as their handles', () => {
  const arch: PathCommand[] = [
    ['M', 0, 10],
    ['C', 0, 0, 10, 0, 10, 10],
  ];
  // The handles lie at y 0, but the curve turns halfway, where y is 10 × (1/8 + 1/8) = 2.5. This
  // also takes the branch of `cubicTurns` for a vanishing cubic term.
  assert.deepEqual(commandBounds(arch), { x: 0, y: 2.5, width: 10, height: 7.5 });
});

// The alpha 88 is 136 / 255 = 0.533, and half of it is 0.267. A factor of 2 ends at 1. The short
// form with alpha and the named color come back unchanged.
test('an alpha joins the color’s own', () => {
  const cases: [string, number, string][] = [
    ['#00000088', 0.5, 'rgba(0, 0, 0, 0.267)'],
    ['#f00', 2, 'rgba(255, 0, 0, 1)'],
    ['#f008', 0.5, '#f008'],
    ['red', 0.5, 'red'],
  ];
  for (const [color, alpha, expected] of cases) assert.equal(cssWithAlpha(color, alpha), expected);
});
