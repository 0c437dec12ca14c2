/*
 * Checks how older VML markup becomes the document model, from single values up to whole files.
 * The first tests call the parsers for numbers, colors, paths, gradients and geometry directly
 * with short strings. The later ones wrap markup in a small Word package, run parseDocx over it
 * and look at the text boxes and images that come out. The last two go on to text primitives, with
 * stub measurers that give every character the same advance, so that expected positions can be
 * worked out by hand.
 */
import assert from 'node:assert/strict';
import { test } from 'node:test';
import { descendants } from '#core/xml/node.ts';
import { parseXmlText } from '#core/xml/parse.ts';
import type { DrawingImage } from '#docx/model/drawing.ts';
import { drawingPrimitives } from '#docx/read/drawings/drawing-primitives.ts';
import { parseDocx } from '#docx/read/open-document.ts';
import { vmlAlpha, vmlColor } from '#shapes/older/colors.ts';
import { vmlGeometry, vmlLineBox } from '#shapes/older/geometry.ts';
import { arcCurves } from '#shapes/older/paths/arcs.ts';
import { parseVmlPath, pathValues } from '#shapes/older/paths/path-parser.ts';
import { vmlShapeProperties, vmlStroke } from '#shapes/older/shape-look.ts';
import { numberPair, vmlLength } from '#shapes/older/style.ts';
import { relationships, wordFile } from '#test-support/office-file.ts';
import { vmlTextPathPrimitives } from './text-path.ts';

test('measures, colors and opacities', () => {
  // Each half of a pair falls back by itself: ",7" keeps the default 1 and reads 7, and "a,5"
  // loses its first half to the default.
  const pairs: [string, readonly [number, number]][] = [
    ['', [1, 2]],
    ['500', [500, 2]],
    [',7', [1, 7]],
    ['a,5', [1, 2]],
  ];
  for (const [text, pair] of pairs) assert.deepEqual(numberPair(text, [1, 2]), pair, text);
  // Three spellings of one half: a trailing f counts in 65536ths, so 32768f is 0.5, and the result
  // is in 100000ths.
  for (const text of ['0.5', '50%', '32768f']) assert.equal(vmlAlpha(text), 50000, text);
  // Full opacity gives undefined just as unreadable text does, so a caller can't tell the two
  // apart.
  for (const text of ['1', '100%', '65536f', 'x']) assert.equal(vmlAlpha(text), undefined, text);
  // The bracketed index after a name is ignored, three digits are doubled into six, and a system
  // color such as buttonFace gives undefined.
  const colors = { 'red [10]': 'FF0000', '#ABC': 'AABBCC', buttonFace: undefined };
  for (const [text, color] of Object.entries(colors)) assert.equal(vmlColor(text), color, text);
  // Lengths come out in points. A bare number counts as pixels at 96 to the inch, so 96 is 72
  // points; the guard in the second map lets undefined through unrounded.
  assert.deepEqual(
    ['1in', '2.54cm', '96', 'x'].map(vmlLength).map(each => each && Math.round(each)),
    [72, 72, 72, undefined],
  );
});

test('paths are read with their formulas', () => {
  const values = { formula: (n: number) => [10, 20][n], adjust: () => 5 };
  assert.deepEqual(pathValues('10800@1#0', values), [10800, 20, 5]);
  // An empty place between commas counts as 0 and isn't skipped, or the later values would move up
  // by one.
  assert.deepEqual(pathValues('0,,21600'), [0, 0, 21600]);
  for (const text of ['12px', '1,x', '@0']) assert.equal(pathValues(text), undefined, text);
  // One l takes several points, so it yields two lnTo. Each e ends a segment, and nf and ns hold
  // for the whole segment they stand in, even when ns comes after its commands. The curve of qx
  // ends at the formula values 10 and 20.
  const segments = parseVmlPath('m0,0l10,0,10,10xenfm5,5qx@0,@1ns e', values);
  assert.deepEqual(
    segments?.map(each => [each.fill, each.stroke, each.commands.map(command => command.kind)]),
    [
      [true, true, ['moveTo', 'lnTo', 'lnTo', 'close']],
      [false, false, ['moveTo', 'cubicBezTo']],
    ],
  );
  // A curve covers at most a quarter turn, so 0.01 more than that needs a second one. The sign of
  // the sweep doesn't change the count, and a huge sweep stops at the four curves of a full turn.
  const pieces = [Math.PI / 2, Math.PI / 2 + 0.01, -Math.PI, 1e12].map(
    sweep => arcCurves([0, 0], [1, 1], 0, sweep).curves.length,
  );
  assert.deepEqual(pieces, [1, 2, 2, 4]);
});

test('gradients run to their last color, which their focus places, and upright unless they turn with their shape', () => {
  // Each row holds the fill's attributes, the colors in stop order, and the angle with whether the
  // gradient turns with the shape. Without a focus the order is reversed, at 50% the first color
  // returns at the end, and a colors list replaces fillcolor and color2.
  const fills: [string, string, string][] = [
    ['focus="100%"', 'red blue', '90 upright'],
    ['', 'blue red', '90 upright'],
    ['focus="50%" rotate="t"', 'red blue red', '90 turns'],
    ['angle="-90" focus="100%"', 'blue red', '180 upright'],
    ['colors="0 lime;32768f red;1 blue" focus="100%"', 'lime red blue', '90 upright'],
  ];
  const names = new Map([
    ['FF0000', 'red'],
    ['0000FF', 'blue'],
    ['00FF00', 'lime'],
  ]);
  const look = (fill: string, style = '') => {
    const shape = `<rect style="${style}" fillcolor="red"><fill type="gradient" color2="blue" ${fill}/></rect>`;
    const gradient = descendants(vmlShapeProperties(parseXmlText(shape), undefined, 10, 10), 'gradFill')[0]!;
    const colors = descendants(gradient, 'srgbClr').map(each => names.get(each.attributes.val!));
    // DrawingML stores angles in 60000ths of a degree, so 5400000 reads as 90.
    const angle = Number(descendants(gradient, 'lin')[0]!.attributes.ang) / 60_000;
    return [colors.join(' '), `${angle} ${gradient.attributes.rotWithShape === '1' ? 'turns' : 'upright'}`];
  };
  for (const [fill, ...expected] of fills) assert.deepEqual(look(fill), expected, fill);
  // A vertical flip of the shape mirrors the angle from 90 to 270 and leaves the order of the
  // colors alone.
  assert.deepEqual(look('focus="100%"', 'flip:y'), ['red blue', '270 upright']);
});

test('shapes become DrawingML geometry', () => {
  const geometry = (text: string, type?: string) =>
    vmlGeometry(parseXmlText(text), type ? parseXmlText(type) : undefined);
  // With no shapetype at hand, the number at the end of the type's name picks the preset, and an
  // adj of bare commas sets nothing that would prevent it.
  assert.equal(geometry('<shape type="#_x0000_t13" adj=",,"/>')?.attributes.prst, 'rightArrow');
  assert.equal(
    geometry(
      '<shape type="#_x0000_t13" adj="5400"/>',
      '<shapetype path="m@0,0l#0,5xe"><formulas><f eqn="sum #0 0 400"/></formulas></shapetype>',
    )?.name,
    'custGeom',
  );
  // A coordinate space without width can't be scaled to a frame, so there is no geometry at all.
  assert.equal(geometry('<shape coordsize="0,1000" path="m0,0l5,5e"/>'), undefined);
  // An arcsize of 0.1 becomes 5000, since it is taken as a share of 50000, the adjustment at which
  // corners are fully round.
  assert.equal(descendants(geometry('<roundrect arcsize="0.1"/>'), 'gd')[0]?.attributes.fmla, 'val 5000');
  // The origin is subtracted before rounding: 10.6 less -10 is 20.6, which gives 21, while 20.4
  // gives 20.
  const point = descendants(geometry('<shape coordorigin="-10,0" path="m10.6,20.4e"/>'), 'pt')[0];
  assert.deepEqual(point?.attributes, { x: '21', y: '20' });
  const line = (text: string) => vmlLineBox(parseXmlText(text), Number);
  // A line without ends runs from 0,0 to 10,10. The box of a line keeps positive sizes, so one
  // drawn from right to left is told apart by flipH alone.
  assert.deepEqual(line('<line/>'), { x: 0, y: 0, width: 10, height: 10, flipH: false, flipV: false });
  assert.deepEqual(line('<line from="20,0" to="0,10"/>'), {
    x: 0,
    y: 0,
    width: 20,
    height: 10,
    flipH: true,
    flipV: false,
  });
});

const content = (text: string) =>
  `<v:textbox><w:txbxContent><w:p><w:r><w:t>${text}</w:t></w:r></w:p></w:txbxContent></v:textbox>`;
/**
 * The empty pict in front puts the tested one at index 1, which is why the object ids below start
 * with vml:1. The image part is three zero bytes; the sizes the tests expect come from the style.
 */
const read = (pict: string) =>
  parseDocx(
    wordFile(`<w:p xmlns:v="v"><w:r><w:pict/><w:pict>${pict}</w:pict></w:r></w:p>`, {
      'word/_rels/document.xml.rels': relationships({ pic: ['image', 'media/a.png'] }),
      'word/media/a.png': new Uint8Array(3),
    }),
  );

test('older shapes, pictures and groups are in the model', () => {
  const inline = read(
    `<v:rect style="width:20pt;height:10pt" fillcolor="red" stroked="f">${content('a')}</v:rect>`,
  );
  assert.deepEqual(
    inline.textBoxes.map(each => [
      each.paragraphs[0]?.runs[0]?.text,
      each.width,
      each.paint,
      each.source.objectId,
    ]),
    [['a', 20, { fill: { type: 'solid', color: '#ff0000' } }, 'word/document.xml#vml:1.0']],
  );
  const picture = read(
    '<v:shape style="width:1in;height:36pt"><v:imagedata r:id="pic" croptop="32768f"/></v:shape>',
  );
  assert.deepEqual([picture.images[0]?.width, picture.images[0]?.crop?.top], [72, 0.5]);
  const colors = 'gain="0.5" blacklevel="0.25" chromakey="white" grayscale="t" bilevel="t"';
  const pale = read(`<v:shape style="width:1in;height:1in"><v:imagedata r:id="pic" ${colors}/></v:shape>`);
  // The expected luminance has contrast -0.5 for a gain of 0.5 and brightness 0.5 for a blacklevel
  // of 0.25.
  assert.deepEqual(pale.images[0]?.effects?.filters, {
    luminance: { brightness: 0.5, contrast: -0.5 },
    transparentColor: '#FFFFFF',
    biLevelThreshold: 0.5,
  });

  // The outer group maps 1000 units to 100 points, so the inner one is 500 units or 50 points
  // wide. Its own 50 units then make one point each, and the line from 0 to 50 is 50 points high.
  const group = read(
    `<v:group style="position:absolute;margin-left:10pt;width:100pt;height:50pt;rotation:90" coordsize="1000,500"><v:rect style="left:0;top:0;width:200;height:100">${content('b')}</v:rect><v:group style="left:500;top:0;width:500;height:500" coordsize="50,50"><v:line from="0,0" to="0,50"/></v:group></v:group>`,
  );
  // Members carry the rotation of their group in memberFrame, while x is already a place outside
  // the group: margin-left 10 plus 0.
  assert.deepEqual([group.textBoxes[0]?.x, group.textBoxes[0]?.memberFrame?.rotation], [10, 90]);
  const line = group.images[0]?.memberFrame;
  assert.deepEqual(
    [line?.width, line?.height, group.images[0]?.source.objectId],
    [0, 50, 'word/document.xml#vml:1.0.1'],
  );
});

test('of older drawings everything is drawn that can be', () => {
  const box = `<v:rect style="left:0;top:0;width:200;height:100">${content('b')}</v:rect>`;
  const level = '<v:shape type="#_x0000_t32" style="left:200;top:50;width:300;height:0"/>';
  const group = (place: string, members: string) =>
    `<v:group style="${place}width:100pt;height:50pt" coordsize="1000,500">${members}</v:group>`;
  // Each case gives the expected number of text boxes, then of images. A member that can't be
  // drawn must drop out alone and leave its neighbors, and a height or width of 0 must not make a
  // line or rule vanish.
  const cases: [string, string, [boxes: number, images: number]][] = [
    ['a level line', '<v:shape type="#_x0000_t32" style="position:absolute;width:300pt;height:0"/>', [0, 1]],
    ['boxes and a connector', group('position:absolute;', box + level), [1, 1]],
    [
      'a member that nobody can draw',
      group('position:absolute;', `${box}<v:shape style="width:9;height:9"/>`),
      [1, 0],
    ],
    // The group itself keeps its place in the line.
    ['a group in the line', group('', box + level), [1, 2]],
    ['a rule as wide as the text', '<v:rect style="width:0;height:1.5pt" o:hr="t" o:hrstd="t"/>', [0, 1]],
  ];
  for (const [name, shapes, counts] of cases) {
    const { textBoxes, images } = read(shapes);
    assert.deepEqual([textBoxes.length, images.length], counts, name);
  }
  const rule = read('<v:rect style="width:0;height:1.5pt" o:hr="t"/>').images[0]!;
  assert.deepEqual([rule.width, rule.height], [468, 1.5]);
  // A weight alone is enough for a stroke, which is then black.
  assert.equal(vmlStroke(parseXmlText('<shape strokeweight="2pt"/>'), undefined)?.hex, '000000');
  // The commands ha and hi add no segment and don't make the path fail.
  assert.equal(parseVmlPath('m0,0ha l10,0hi e', { formula: () => 0, adjust: () => 0 })?.length, 1);
});

test('sizes in percent count from the page, or from what the style names', () => {
  const box = (more: string) => `<v:rect style="position:absolute;width:10pt;height:10pt;${more}"/>`;
  // Percents are in tenths, and the page is 4000 by 8000 twentieths of a point, or 200 by 400
  // points. So 500 of the page is 100, 500 between the margins is half of 150, and 1000 of the top
  // margin is 30. A percent of 0 leaves the 10 points of the style.
  const pict = [
    box('mso-width-percent:500;mso-height-percent:0'),
    box('mso-width-percent:500;mso-width-relative:margin'),
    box('mso-height-percent:1000;mso-height-relative:top-margin-area'),
  ].join('');
  const page =
    '<w:sectPr><w:pgSz w:w="4000" w:h="8000"/><w:pgMar w:left="500" w:right="500" w:top="600"/></w:sectPr>';
  const { images } = parseDocx(
    wordFile(`<w:p xmlns:v="urn:schemas-microsoft-com:vml"><w:r><w:pict>${pict}</w:pict></w:r></w:p>${page}`),
  );
  assert.deepEqual(
    images.map(({ width, height }) => [width, height]),
    [
      [100, 10],
      [75, 10],
      [10, 30],
    ],
  );
});

test('an embedded object without its picture is a frame that can be opened', () => {
  // The imagedata names no relationship, so there is no picture to show; the frame must still take
  // its size from the style and have a fill.
  const object =
    '<w:object><v:shape style="width:20pt;height:10pt"><v:imagedata/></v:shape><o:OLEObject/></w:object>';
  const [frame] = parseDocx(wordFile(`<w:p><w:r>${object}</w:r></w:p>`)).images;
  assert.deepEqual(
    [frame?.width, frame?.paint?.fill?.type, frame?.source.objectId],
    [20, 'solid', 'word/document.xml#object:0.0'],
  );
});

test('a watermark fills its frame', () => {
  const measure = { measure: (text: string) => text.length * 50, fontMetrics: () => undefined };
  const font = { family: 'Arial', size: 1, color: '#000000' };
  const [text] = vmlTextPathPrimitives('DRAFT', 200, 100, 45, measure, font);
  // Five letters measure 250 at the probe size of 100, an advance of 2.5 em. Without table metrics
  // the em box is 0.8 plus 0.2, so the size is 100, scaleX is 200 / 250 = 0.8, and y is 80 - 50 =
  // 30.
  assert.deepEqual([text?.font.size, text?.font.scaleX, text?.x, text?.y], [100, 0.8, -100, 30]);
  assert.deepEqual(vmlTextPathPrimitives('', 200, 100, 0, measure, font), []);
});

test('words have the bend of their type and the colors of their gradient, and each line of them shows', () => {
  const words = (type: number, text: string, adj = '') => {
    const shape = `<v:shape type="#_x0000_t${type}" adj="${adj}" style="width:200pt;height:60pt" fillcolor="white"><v:fill type="gradient" color2="red" focus="100%"/><v:textpath string="${text}"/></v:shape>`;
    const { textPath } = read(shape).images[0]!;
    // Both drawnAt and measure are declared further down, so words may be called only after those
    // lines have run.
    return { ...textPath!, drawn: drawnAt(read(shape).images[0]!) };
  };
  const measure = { measure: (text: string) => text.length * 10, fontMetrics: () => undefined };
  const drawnAt = (image: DrawingImage) =>
    drawingPrimitives(image, 0, 0, { package: undefined as never, measure }).flatMap(each =>
      each.kind === 'text' ? [[each.text, Math.round(each.transform!.y)]] : [],
    );
  const plain = words(136, 'AB');
  assert.deepEqual([plain.bend, plain.drawn], [undefined, [['AB', 30]]]);
  assert.deepEqual(
    plain.font.gradientFill?.stops.map(({ color }) => color),
    ['#ffffff', '#ff0000'],
  );
  // A chevron stands higher in its middle than at its ends.
  const bent = words(140, 'ABC', '10800');
  // An adj of 10800 is half of 21600, which DrawingML writes as 50000.
  assert.deepEqual(bent.bend, { preset: 'textChevron', adjustments: { adj: 50_000 } });
  const heightOf = (letter: string) =>
    Math.min(...bent.drawn.filter(([text]) => text === letter).map(([, y]) => Number(y)));
  assert.ok(heightOf('B') < heightOf('A') && heightOf('B') < heightOf('C'));
  // The set drops repeats, so the check holds however many primitives a line is drawn with.
  assert.deepEqual([...new Set(words(136, 'A&#10;B').drawn.map(([text]) => text))], ['A', 'B']);
});
