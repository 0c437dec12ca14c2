/*
 * Checks the shared drawing code piece by piece and then as a whole: placement in groups, fills,
 * line ends, shadows, cropped pictures and line breaks first, then sheet drawings and diagrams
 * parsed from small pieces of XML. Expected numbers can be worked out by hand, because a made-up
 * measurer gives all characters the same width and the frames have round sizes. Many checks
 * compare only the properties they name, so primitives may carry more without failing.
 */
import assert from 'node:assert/strict';
import { test } from 'node:test';
import { parseXmlText } from '#core/xml/parse.ts';
import { evenShadow } from '#drawing/effects/even-shadow.ts';
import { SizedShape } from '#drawing/geometry/outline-paths.ts';
import { presetShape } from '#drawing/geometry/preset-shapes.ts';
import type { Effects, OuterShadow } from '#drawing/model/effects.ts';
import { shadePresetFill } from '#painting/shapes/fill-paint.ts';
import { withLineEnds } from '#painting/shapes/line-paint.ts';
import { picturePrimitives } from '#painting/shapes/picture-primitives.ts';
import { shapePrimitives } from '#painting/shapes/shape-primitives.ts';
import { wrapRuns } from '#painting/text/wrap-runs.ts';
import type { PathPrimitive, Primitive, SceneFont } from '#types/scene.ts';
import type { TextMeasurer } from '#types/text-measurer.ts';
import { drawnDiagram } from './diagrams/drawn-diagram.ts';
import { composeGroupPlacement, type DrawingTransform } from './placed/group-placement.ts';
import { layoutDrawing } from './placed/placed-drawing.ts';

/**
 * Rounds every number at any depth to two decimals, since sines and cosines leave tiny remainders
 * that a strict comparison would reject. The way through JSON also drops properties that are
 * undefined.
 */
const rounded = (value: unknown): unknown =>
  JSON.parse(JSON.stringify(value), (_, each) =>
    typeof each === 'number' ? Math.round(each * 100) / 100 : each,
  );

/** Every character is half as wide as it is high. */
const measure: TextMeasurer = {
  // At size 10 a character is 5 wide, so a width of 40 holds eight of them.
  measure: (text, font) => text.length * font.size * 0.5,
  fontMetrics: font => ({ ascent: font.size * 0.8, descent: font.size * 0.2 }),
};
const font: SceneFont = { family: 'Arial', size: 10, color: '#000000' };

const placed = (more: Partial<DrawingTransform>): DrawingTransform => ({
  x: 0,
  y: 0,
  width: 100,
  height: 100,
  rotation: 0,
  flipH: false,
  flipV: false,
  ...more,
});

test('members stand where their groups put them', () => {
  const member = placed({ x: 10, y: 20, width: 20, height: 10 });
  const wide = { childSpace: { x: 0, y: 0, width: 50, height: 100 } };
  // Groups are listed from the outermost in. In the first case a space 50 wide fills a box of 100,
  // so x 10 becomes 20 and width 20 becomes 40. Lying on its side, the same member keeps width 20
  // and doubles its height to 20 about the same middle, which gives x 30 and y 15. In the nested
  // case the outer group has no space of its own, so its x of 100 moves nothing, and only the
  // inner group adds 50 to the member's 10.
  const cases: [string, readonly DrawingTransform[], DrawingTransform, Partial<DrawingTransform>][] = [
    ['scaled', [placed(wide)], member, { x: 20, y: 20, width: 40, height: 10 }],
    [
      'on its side, a member grows along its own height',
      [placed(wide)],
      { ...member, rotation: 90 },
      { x: 30, y: 15, width: 20, height: 20, rotation: 90 },
    ],
    ['mirrored', [placed({ flipH: true })], member, { x: 70, y: 20, flipH: true }],
    [
      'a mirrored group turns its members the other way',
      [placed({ flipH: true })],
      { ...member, rotation: 30 },
      { rotation: 330 },
    ],
    ['turned about the group', [placed({ rotation: 90 })], member, { x: 65, y: 15, rotation: 90 }],
    ['nested', [placed({ x: 100 }), placed({ x: 50, width: 50, ...wide })], member, { x: 60, width: 20 }],
  ];
  for (const [name, groups, own, expected] of cases) {
    assert.partialDeepStrictEqual(rounded(composeGroupPlacement(groups, own)), expected, name);
  }
});

test('paths of one shape are drawn lighter and darker than its color', () => {
  // Darkening takes each channel from 128 to 77, about three fifths; the lesser lightening takes
  // it to 153, a fifth of the way to white. A color that isn't written as hex comes back
  // unchanged.
  const cases = [
    ['#4472c4', 'norm', '#4472c4'],
    ['#808080', 'darken', '#4d4d4d'],
    ['#808080', 'lightenLess', '#999999'],
    ['rgba(0,0,0,0.5)', 'darken', 'rgba(0,0,0,0.5)'],
  ] as const;
  for (const [color, mode, expected] of cases) assert.equal(shadePresetFill(color, mode), expected);
});

test('a line stops behind its arrow head, and closed outlines have none', () => {
  const line = { tailEnd: { type: 'triangle' } } as const;
  const { commands, heads } = withLineEnds(
    [
      ['M', 0, 0],
      ['L', 100, 0],
    ],
    line,
    2,
  );
  assert.deepEqual(rounded(commands), [
    ['M', 0, 0],
    ['L', 94.6, 0],
  ]);
  assert.deepEqual(rounded(heads[0]!.commands), [['M', 100, 0], ['L', 94, 3], ['L', 94, -3], ['Z']]);
  const closed = withLineEnds([['M', 0, 0], ['L', 9, 0], ['L', 9, 9], ['Z']], line, 2);
  assert.deepEqual(closed.heads, []);
});

test('a connector whose first or last piece has no length still points the way that it is drawn', () => {
  const ends = { headEnd: { type: 'triangle' }, tailEnd: { type: 'triangle' } } as const;
  // At 0 the bend lies on the start and the first piece has no length; at 100,000 it lies on the
  // end and the last piece has none. The direction must then come from the neighboring piece.
  const connector = (preset: string, adj1: number) =>
    new SizedShape(presetShape(preset)!, 100, 80, { adj1 }).paths()[0]!.commands;
  for (const [preset, adj1, start, end] of [
    ['bentConnector3', 0, [0, 6], [94, 80]],
    ['bentConnector3', 100_000, [6, 0], [100, 74]],
    ['curvedConnector3', 0, [0, 6], [94, 80]],
  ] as const) {
    const { heads } = withLineEnds(connector(preset, adj1), ends, 2);
    const feet = heads.map(({ commands }) => {
      // The commands after the tip are the two back corners; their middle is the foot, which tells
      // where the head points. A foot at [0, 6] under a tip at [0, 0] means that it points up.
      const [one, other] = commands.slice(1, 3).map(command => command.slice(1) as unknown as number[]);
      return [(one![0]! + other![0]!) / 2, (one![1]! + other![1]!) / 2];
    });
    assert.deepEqual(rounded(feet), [start, end], `${preset} ${adj1}`);
  }
});

test('a shadow falls on the page the same way however its shape is turned', () => {
  const shadow: OuterShadow = {
    ...evenShadow,
    color: '#000000',
    opacity: 0.5,
    blurPt: 0,
    distPt: 10,
    dirDeg: 0,
    alignment: 'tl',
  };
  const effects: Effects = { shadow };
  const frame = { x: 0, y: 0, width: 40, height: 40 };
  const start = (rotation: number, own: Effects) => {
    // The shadow is painted before the shape, so it is the first primitive; its half transparent
    // black confirms that.
    const [first] = shapePrimitives(
      { fill: { type: 'solid', color: '#ff0000' }, effects: own },
      { ...frame, rotation },
    );
    const { commands, fill } = first as PathPrimitive;
    assert.equal(fill, 'rgba(0, 0, 0, 0.5)');
    return rounded(commands[0]!.slice(1));
  };
  assert.deepEqual(start(0, effects), [10, 0]);
  // Turned shapes are drawn about their middle, so the corner is at [-20, -20]. Ten to the right
  // on the page is ten up before a quarter turn, hence [-20, -30]. A shadow that turns along moves
  // in the shape's own direction instead, to [-10, -20].
  assert.deepEqual(start(90, effects), [-20, -30], 'right on the page is up in the turned shape');
  assert.deepEqual(start(90, { shadow: { ...shadow, rotateWithShape: true } }), [-10, -20]);
});

test('a cropped picture is cut at its frame, and a crop that leaves nothing shows nothing', () => {
  const frame = { x: 0, y: 0, width: 100, height: 50 };
  const crop = { left: 0.25, top: 0, right: 0.25, bottom: 0 };
  // Half of the picture's width stays visible in a frame 100 wide, so all of it is 200 wide. It
  // starts a quarter of that, 50, left of the frame's edge at -50, hence x -100.
  const [image] = picturePrimitives({ dataUri: 'a', crop }, { ...frame, rotation: 90 });
  assert.partialDeepStrictEqual(image, {
    kind: 'image',
    x: -100,
    width: 200,
    clipPath: { x: -50, y: -25 },
    transform: { x: 50, y: 25, rotation: 90 },
  });
  // A quarter off the left and three quarters off the right leave no width.
  assert.deepEqual(picturePrimitives({ dataUri: 'a', crop: { ...crop, right: 0.75 } }, frame), []);
});

test('lines break behind blanks and hyphens, at ideographs, and within words that are too wide', () => {
  const lines = (text: string, width: number) =>
    wrapRuns([{ text, font }], width, { first: 0, others: 0, tab: x => x + 20 }, measure).map(line =>
      line.pieces.map(piece => piece.text).join('|'),
    );
  // Blanks stay at the end of their line and count: `one two ` fills the 40 exactly. A vertical
  // tab forces a new line, a tab only splits the pieces, and empty text still gives one line, so
  // that it keeps a height.
  const cases: [string, number, string[]][] = [
    ['one two three', 40, ['one two ', 'three']],
    ['well-known fact', 30, ['well-', 'known ', 'fact']],
    ['日本語。文', 10, ['日本', '語。', '文']],
    ['abcdefgh', 20, ['abcd', 'efgh']],
    ['a\vb', 100, ['a', 'b']],
    ['a\tb', 100, ['a|b']],
    ['', 100, ['']],
  ];
  for (const [text, width, expected] of cases) assert.deepEqual(lines(text, width), expected, text);
});

/**
 * The markers are empty because the `marker` callback below places them by name.
 */
const drawing = (objects: string) =>
  parseXmlText(
    `<xdr:wsDr xmlns:xdr="x" xmlns:a="a" xmlns:r="r"><xdr:twoCellAnchor><xdr:from/><xdr:to/>${objects}</xdr:twoCellAnchor></xdr:wsDr>`,
  );

const properties = (x: number, fill: string) =>
  `<xdr:spPr><a:xfrm><a:off x="${x}" y="0"/><a:ext cx="12700" cy="12700"/></a:xfrm><a:prstGeom prst="rect"/>${fill}</xdr:spPr>`;

function drawn(objects: string): readonly Primitive[] {
  const told: string[] = [];
  const [object] = layoutDrawing('xl/drawings/drawing1.xml', drawing(objects), {
    theme: undefined,
    measure,
    // The anchor covers 200 by 100 points from (100, 100), whatever size the shape itself states.
    marker: marker => (marker.name === 'from' ? { x: 100, y: 100 } : { x: 300, y: 200 }),
    picture: () => undefined,
    diagnose: message => told.push(message),
  });
  return object!.primitives;
}

test('a sheet’s group passes its fill on and spreads over its anchor', () => {
  const group = `<xdr:grpSp><xdr:grpSpPr><a:xfrm><a:off x="0" y="0"/><a:ext cx="25400" cy="12700"/><a:chOff x="0" y="0"/><a:chExt cx="25400" cy="12700"/></a:xfrm><a:solidFill><a:schemeClr val="accent2"/></a:solidFill></xdr:grpSpPr><xdr:sp>${properties(0, '<a:grpFill/>')}</xdr:sp><xdr:sp>${properties(12700, '<a:noFill/>')}</xdr:sp></xdr:grpSp>`;
  // Each member takes half of the group's width, so the filled one covers 100 of the anchor's 200.
  // Its color is the group's accent, looked up in the usual theme.
  assert.partialDeepStrictEqual(drawn(group), [
    { kind: 'path', x: 100, y: 100, width: 100, height: 100, fill: '#ED7D31' },
  ]);
});

test('a sheet’s shape shows its text, centered in its box', () => {
  const text =
    '<xdr:txBody><a:bodyPr anchor="ctr" lIns="0" rIns="0"/><a:p><a:pPr algn="ctr"/><a:r><a:rPr sz="1000"/><a:t>Four</a:t></a:r></a:p></xdr:txBody>';
  const shape = `<xdr:sp><xdr:nvSpPr><xdr:cNvPr id="7" name="Box"/></xdr:nvSpPr>${properties(0, '')}${text}</xdr:sp>`;
  const [first] = drawn(shape);
  assert(first?.kind === 'text' && Math.abs(first.y - 153.7) < 0.2, 'its baseline lies below the middle');
  // Four characters at size 10 are 20 wide; centered on 200, they start at 190.
  assert.partialDeepStrictEqual(first, {
    text: 'Four',
    x: 190,
    source: { address: 'Box', objectId: 'xl/drawings/drawing1.xml#drawing:7' },
  });
});

test('a picture that can’t be shown leaves a quiet frame', () => {
  const picture = `<xdr:pic><xdr:blipFill><a:blip r:embed="rId1"/></xdr:blipFill>${properties(0, '')}</xdr:pic>`;
  assert.partialDeepStrictEqual(drawn(picture), [{ kind: 'path', fill: '#f2f2f2', stroke: '#bfbfbf' }]);
});

test('the text of a diagram is turned with its shape, and back by its own rectangle', () => {
  const sized = '<off x="0" y="0"/><ext cx="1270000" cy="1270000"/>';
  const turnOf = (own: string) => {
    const tree = parseXmlText(
      `<spTree><sp><spPr><xfrm rot="10800000">${sized}</xfrm></spPr><txBody><bodyPr/><p><r><t>Up</t></r></p></txBody><txXfrm ${own}>${sized}</txXfrm></sp></spTree>`,
    );
    const box = { x: 0, y: 0, width: 100, height: 100 };
    const host = { theme: undefined, measure, picture: () => undefined, source: { part: 'p' } };
    const text = drawnDiagram('p', tree, box, host).find(item => item.kind === 'text');
    return text?.transform?.rotation ?? 0;
  };
  // Turns are in 60,000ths of a degree: 180 from the shape and 180 from the rectangle make a full
  // turn, which counts as 0. Without a turn of its own, the text keeps the shape's 180.
  assert.deepEqual([turnOf('rot="10800000"'), turnOf('')], [0, 180]);
});
