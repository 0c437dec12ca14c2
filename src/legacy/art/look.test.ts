/*
 * Builds small property tables by hand, gives them to the functions that read old drawn objects,
 * and compares the result with the values that today's documents need. Most tests state properties
 * by number and go through `lookOf`, or straight to `fillOf` and `lineOf`; the last ones start
 * from raw records or link bytes. The helpers at the top write numbers, texts and lists in the
 * bytes that the readers take apart. Nothing is shared that changes, so the tests may run in any
 * order.
 */
import assert from 'node:assert/strict';
import { test } from 'node:test';
import { resolveColorText } from '#drawing/colors/color-text.ts';
import { long, word } from '#test-support/documents/old-word-file.ts';
import { clickMarkup, linkedAs } from './click.ts';
import { drawnWords } from './drawn-words.ts';
import { placedMembers, unturned } from './frames.ts';
import { fillOf, lineOf, lookOf } from './look.ts';
import { readProperties, switchOf, withDefaults } from './properties.ts';
import type { ArtProperties, ArtShape } from './shape.ts';

/**
 * Neither function finds anything. A test that needs a color of the format or a size spreads this
 * into a context of its own.
 */
const context = { color: () => undefined, picture: () => undefined };

/**
 * A plain number becomes an entry without data. Bytes become an entry whose value is their length,
 * so that lists and texts can be read from `data`. Object keys are strings, hence the way back
 * through `Number`.
 */
const properties = (values: Readonly<Record<number, number | Uint8Array>>): ArtProperties =>
  new Map(
    Object.entries(values).map(([number, value]) => [
      Number(number),
      typeof value === 'number' ? { value } : { value: value.length, data: value },
    ]),
  );

/**
 * Two bytes for each unit, the low one first, with a zero at the end that belongs to the stored
 * text.
 */
const wideText = (text: string) => Uint8Array.from(Buffer.from(`${text}\0`, 'utf16le'));

/**
 * Type 0 has no handling of its own in `look.ts`. Tests that need mirrors, members or a box spread
 * this and add them.
 */
const shape = (values: Readonly<Record<number, number | Uint8Array>>, type = 0): ArtShape => ({
  id: 1,
  type,
  flipH: false,
  flipV: false,
  properties: properties(values),
});

/** A list of numbers as drawings store it. */
const list = (bytesEach: number, items: readonly (readonly number[])[]) =>
  Uint8Array.from([...word(items.length), ...word(items.length), ...word(bytesEach), ...items.flat()]);

test('a switch that an object leaves open is the one of the file', () => {
  // The lower half holds the values, the upper half says which of them count: here bit 4, the
  // fill, is stated and on.
  const usual = properties({ 447: 0x0010_0010 });
  // The last argument is false, so 'solid' can come only from the switch of the file. 0x0010_0000
  // states bit 4 as off and wins; 0 states nothing, and 0x0001_0001 states only bit 0, so both
  // leave the fill to the file.
  const filled = (own: number) => fillOf(withDefaults(properties({ 447: own }), usual), context, false)?.type;
  // Only the upper half tells which switches are stated.
  assert.deepEqual([0x0010_0000, 0x0000_0000, 0x0001_0001].map(filled), ['none', 'solid', 'solid']);
});

test('fills are as solid as the file says, and gradients have the colors that it lists', () => {
  // The lowest byte is red, so 0x0000ff is #ff0000. The opacity counts in parts of 65536: 32768 is
  // a half, written as 50000.
  assert.deepEqual(fillOf(properties({ 385: 0x0000ff, 386: 32768 }), context, true), {
    type: 'solid',
    color: '#ff0000|alpha=50000',
  });
  // Eight bytes for a stop: its color, then its position, where 65536 is the end of the gradient.
  const stops = list(8, [
    [...long(0xff0000), ...long(0)],
    [...long(0x00ff00), ...long(65536)],
  ]);
  // Neither 385 nor 387 is stated, so without the list both stops would be white.
  const gradient = fillOf(properties({ 384: 7, 396: 100, 407: stops }), context, true);
  assert.deepEqual(gradient?.gradientStops, [
    { position: 0, color: '#0000FF' },
    { position: 1, color: '#00FF00' },
  ]);
});

test('at an angle below 0 the colors of a gradient change places, also the one in its middle', () => {
  // Gives one letter for each stop in its order, so that 'rgr' is red at both ends and green
  // between them.
  const colors = (angle: number, focus: number) => {
    // Angles have 16 bits of fraction, hence the shift; the focus is a plain signed number.
    const stated = properties({ 384: 7, 385: 0x0000ff, 387: 0x00ff00, 395: angle << 16, 396: focus });
    return fillOf(stated, context, true)
      ?.gradientStops?.map(({ color }) => (color === '#FF0000' ? 'r' : 'g'))
      .join('');
  };
  // A focus of 100 leaves two stops, one of 50 makes three. In the last case the negative focus
  // undoes the exchange that the negative angle makes.
  const cases: readonly (readonly [number, number, string])[] = [
    [90, 100, 'rg'],
    [-90, 100, 'gr'],
    [90, 50, 'rgr'],
    [-90, 50, 'grg'],
    [-135, -50, 'rgr'],
  ];
  for (const [angle, focus, expected] of cases)
    assert.equal(colors(angle, focus), expected, `${angle}°, ${focus}`);
});

test('a darker or lighter color of the theme has its old numbers', () => {
  // The two numbers differ only in one byte, 01 or 02, which decides between darker and lighter.
  const [darker, lighter] = [0x1076_01f0, 0x1076_02f0].map(last => {
    const fill = fillOf(
      properties({ 384: 7, 385: 0x0800_0004, 387: last, 396: 100 }),
      { ...context, color: () => 'theme:accent1' },
      true,
    );
    // Found by its color and not by its place, so that the order of the stops doesn't matter here.
    const changed = fill!.gradientStops!.find(stop => stop.color !== 'theme:accent1');
    return resolveColorText(changed!.color, { accent1: '#ff8000' });
  });
  // The darker color keeps 118 of 255 parts: 255 becomes 118 (0x76), and 128 becomes 59 (0x3b).
  // The lighter one keeps that share of the distance to white: 0 becomes 137 (0x89), and 128
  // becomes 196 (0xc4).
  assert.deepEqual([darker, lighter], ['#763b00', '#ffc489']);
});

test('words have the depth that they had, to the same side', () => {
  const depth = (values: Readonly<Record<number, number>>) => {
    const words = { ...shape(values, 136), properties: properties({ ...values, 192: wideText('Fin') }) };
    const { textThreeD, threeD } = drawnWords(words, lookOf(words, context))!.look;
    // The depth has to move to the letters; left on the object as well, it would give their box a
    // depth, too.
    assert.equal(threeD, undefined);
    return textThreeD && [textThreeD.cameraPreset, textThreeD.extrusionHeightEmu, textThreeD.extrusionColor];
  };
  // States bit 3 of 703 and turns it on. The first case below states the same bit as off.
  const on = 0x0008_0008;
  assert.equal(depth({ 703: 0x0008_0000 }), undefined);
  // Without a depth of its own the object gets 457,200 EMU, which is 36 points, and its sides take
  // the color of the fill.
  assert.deepEqual(depth({ 703: on, 385: 0x99ccff }), ['legacyObliqueTopRight', 457_200, '#FFCC99']);
  const toTheRight = { 645: 127_000, 647: 0xff, 703: on | 0x0002_0002, 720: 180 << 16 };
  assert.deepEqual(depth(toTheRight), ['legacyObliqueRight', 127_000, '#FF0000']);
  // Bit 2 of 767 is stated as off, and the view becomes one in perspective. No fill color is
  // stated, so the sides are white.
  const fromTheFront = { 703: on, 721: 0, 767: 0x0004_0000 };
  assert.deepEqual(depth(fromTheFront), ['legacyPerspectiveFront', 457_200, '#FFFFFF']);
});

test('gradients stay upright while their object is turned and mirrored, and one turn is the opposite of today’s', () => {
  // Bit 4 in `states` turns the fill on. Bit 5, which only the last case sets, lets the gradient
  // turn with its object.
  const look = (angle: number, turned: Partial<ArtShape>, states = 0x0010_0010) => {
    const stated = { 4: 30 << 16, 384: 7, 395: angle << 16, 396: 100, 447: states };
    const { rotation, fill } = lookOf({ ...shape(stated, 1), ...turned }, context);
    return [rotation, fill?.gradientAngle, fill?.gradientRotateWithShape];
  };
  // An old angle of 0 is 90 today. The old angle of 45 below becomes 90 − 45 = 45, and being
  // mirrored both ways adds 180, which gives 225.
  assert.deepEqual(look(0, {}), [30, 90, false]);
  assert.deepEqual(look(0, { flipV: true }), [-30, 270, false]);
  assert.deepEqual(look(45, { flipH: true, flipV: true }), [30, 225, false]);
  // This one turns with its object.
  assert.deepEqual(look(0, { flipV: true }, 0x0030_0030), [-30, 90, true]);
});

test('pictures are gray or black and white, paler, and see-through in one color', () => {
  const look = (values: Readonly<Record<number, number>>) => {
    // Form, line and fill are taken out, so that an exact comparison sees only what was done to
    // the colors.
    const { autoShapeType: _, outline: __, fill: ___, ...colors } = lookOf(shape(values, 75), context);
    return colors;
  };
  // Both cases state bits 1 and 2. With only bit 2 on the picture is gray; with both on, black and
  // white wins.
  assert.deepEqual(look({ 319: 0x0006_0004 }), { imageGrayscale: true });
  assert.deepEqual(look({ 319: 0x0006_0006 }), { imageBiLevelThreshold: 0.5 });
  // 264 is 0x8000 / 65536 = 0.5 and becomes a contrast of −0.5; 265 is 0.25 and becomes a
  // brightness of 0.5.
  assert.deepEqual(look({ 263: 0xffffff, 264: 0x8000, 265: 0x4000 }), {
    imageTransparentColor: '#FFFFFF',
    imageLuminance: { brightness: 0.5, contrast: -0.5 },
  });
  // This value is no color, so the key is missing and not merely undefined.
  assert.deepEqual(look({ 263: 0xffffffff }), {});
});

test('lines have their width, dashes and ends; a line that is off is none', () => {
  // 25400 EMU are 2 points. 469 is the length of the tail end; its width, 468, isn't stated and
  // becomes 'med'.
  assert.deepEqual(lineOf(properties({ 459: 25400, 462: 6, 465: 1, 469: 2 }), context, true), {
    color: '#000000',
    widthPt: 2,
    dashStyle: 'dash',
    tailEnd: { type: 'triangle', w: 'med', len: 'lg' },
  });
  assert.deepEqual(lineOf(properties({ 511: 0x0008_0000 }), context, true), { none: true });
});

test('a freeform is drawn by its segments, and without them from point to point', () => {
  // The size 0xfff0 stands for elements of four bytes, here two words for a point.
  const points = list(
    0xfff0,
    [
      [0, 0],
      [100, 0],
      [100, 100],
    ].map(([x, y]) => [...word(x!), ...word(y!)]),
  );
  // The room is 100 by 100, so a coordinate of 100 becomes 1 in the path.
  const frame = { 322: 100, 323: 100, 325: points };
  // Start, two lines, close, end. The close is what adds the Z that the path without segments
  // lacks.
  const segments = list(2, [word(0x4000), word(0x0002), word(0x6001), word(0x8000)]);
  const paths = (values: Readonly<Record<number, number | Uint8Array>>) =>
    lookOf(shape(values), context).geometryPaths;
  assert.deepEqual(paths({ ...frame, 326: segments }), ['M0 0L1 0L1 1Z']);
  assert.deepEqual(paths({ ...frame, 324: 0 }), ['M0 0L1 0L1 1']);
});

test('an arc whose points are its own is a piece of an ellipse, and its filled part has no line', () => {
  // Two corners of the ellipse's box, then where the arc starts and where it ends: (100, 0) is 0.5
  // 0 in a room of 200, and (200, 100) is 1 0.5.
  const ends = [
    [0, 0],
    [200, 200],
    [100, 0],
    [200, 100],
  ];
  // The first four points give the bare line. The same four with the center (100, 100) give the
  // filled piece.
  const points = list(
    0xfff0,
    [...ends, ...ends, [100, 100]].map(([x, y]) => [...word(x!), ...word(y!)]),
  );
  const [line, piece, ...more] = lookOf(shape({ 322: 200, 323: 200, 325: points }, 19), context)
    .geometryPaths!;
  assert.match(line!, /^\[F:0\]M0.5 0C.* 1 0.5$/);
  assert.match(piece!, /^\[S:0\]M0.5 0C.* 1 0.5L0.5 0.5Z$/);
  assert.equal(more.length, 0);
});

test('a point of a freeform may be what a formula gives, also where its room has no size', () => {
  // The highest bit marks a reference to a formula, and the rest is its index: the first is
  // formula 1, the second formula 0.
  const sides = [0x80000001, 0x80000000].map(long);
  const points = list(8, [
    [...long(0), ...long(0)],
    [...sides[0]!, ...long(0)],
    [...sides[0]!, ...sides[1]!],
  ]);
  // The second one is twice the first.
  const guides = list(8, [
    [...word(0), ...word(50), ...word(0), ...word(0)],
    [...word(0x2001), ...word(0x400), ...word(2), ...word(1)],
  ]);
  // The formulas give 50 and 100, so the points are (0, 0), (100, 0) and (100, 50). As the room is
  // 0 by 0, the extent of the points themselves is what becomes 1 by 1.
  const frame = { 322: 0, 323: 0, 324: 0, 325: points, 342: guides };
  assert.deepEqual(lookOf(shape(frame), context).geometryPaths, ['M0 0L1 0L1 1']);
});

test('handles stand in the new drawing where people left them in the old one', () => {
  // Much higher than wide, and the next test has it the other way round, so that sides taken for
  // each other show in the numbers.
  const size = { width: 100, height: 400 };
  const handles = (type: number, ...places: readonly number[]) => {
    // Handles have consecutive numbers from 0x147. Their places count to 21600: 5400 is a quarter,
    // or 25,000 of 100,000, and 43,200 is 200,000.
    const properties = Object.fromEntries(places.map((place, at) => [0x147 + at, place]));
    return lookOf(shape(properties, type), { ...context, size }).shapeAdjustments;
  };
  for (const [type, places, expected] of [
    // A brace, the bend of a connector, and the line of a callout from its far end to the box.
    [87, [], { adj1: 33_333, adj2: 50_000 }],
    [34, [5400], { adj1: 25_000 }],
    [47, [43_200, 21_600], { adj1: 18_750, adj2: -8333, adj3: 100_000, adj4: 200_000 }],
    [70, [], { adj1: 50_000, adj2: 80_000 }],
    [96, [15_510], { adj: -4653 }],
    [187, [5400], { adj: 25_000 }],
  ] as const)
    assert.deepEqual(handles(type, ...places), expected, String(type));
});

test('forms whose handles nobody moved look as they did, and trapezoids stand on their wide side', () => {
  const size = { width: 400, height: 100 };
  const look = (type: number, flipV = false) => lookOf({ ...shape({}, type), flipV }, { ...context, size });
  assert.deepEqual(look(13).shapeAdjustments, { adj1: 50_000, adj2: 100_000 });
  assert.deepEqual(look(55).shapeAdjustments, { adj: 100_000 });
  assert.deepEqual(look(54).shapeAdjustments, { adj1: 12_500, adj2: 50_000 });
  const { flipV, textRotation, shapeAdjustments } = look(8);
  assert.deepEqual([flipV, textRotation, shapeAdjustments], [true, 180, { adj: 100_000 }]);
  // Mirrored in the old file and mirrored again for its form, it ends up unmirrored, and the key
  // is left out.
  assert.equal(look(8, true).flipV, undefined);
});

test('members of a group lie in its place, and an object on its side has its own width', () => {
  // The space of the group has no width, so no scale can be had from it: the member takes the full
  // width of 50. Heights are doubled from 10 to 20, which puts 5 at 10.
  const group = {
    ...shape({}),
    space: { left: 100, top: 0, right: 100, bottom: 10 },
    members: [{ ...shape({}), box: { left: 100, top: 5, right: 101, bottom: 10 } }],
  };
  const [member] = placedMembers(group, { left: 0, top: 0, right: 50, bottom: 20 });
  assert.deepEqual(member!.rect, { left: 0, top: 10, right: 50, bottom: 20 });
  // The center (5, 10) stays while width and height change places: 20 wide gives −5 to 15, 10 high
  // gives 5 to 15.
  assert.deepEqual(unturned({ left: 0, top: 0, right: 10, bottom: 20 }, 90), {
    left: -5,
    top: 5,
    right: 15,
    bottom: 15,
  });
  // At 30° nothing changes places, and the very same object comes back.
  assert.equal(unturned(group.space, 30), group.space);
});

test('a list whose size leaves out its head is read whole', () => {
  // Six bytes of head and four of one element make ten.
  const points = list(4, [[1, 0, 2, 0]]);
  // The first entry says 4, the elements alone. Read by that number, the list would lose its last
  // six bytes. Data stands after all entries, hence the second entry between them.
  const entries = [...word(0x8145), ...long(4), ...word(0x0142), ...long(7)];
  const [record] = [{ type: 0xf00b, instance: 2, at: 0, body: Uint8Array.from([...entries, ...points]) }];
  assert.equal(readProperties([record!]).get(0x145)!.data!.length, 10);
});

test('a later table changes only those switches that it states', () => {
  const table = (type: number, value: number) => ({
    type,
    instance: 1,
    at: 0,
    body: Uint8Array.from([...word(447), ...long(value)]),
  });
  // The first table states bit 4 as off. The second states bits 5 and 6 and turns on 5, so bit 4
  // has to stay false, and bit 3, which neither states, undefined.
  const found = readProperties([table(0xf00b, 0x0010_0000), table(0xf122, 0x0060_0020)]);
  assert.deepEqual(
    [4, 5, 6, 3].map(bit => switchOf(found, 447, bit)),
    [false, true, false, undefined],
  );
});

test('a click on a drawn object leads where it did', () => {
  const text = (value: string) => [...long(value.length + 1), ...wideText(value)];
  const [address, place] = [0x101, 8];
  // Sixteen bytes of head, a number, the flags that say which parts follow, then the texts in that
  // order.
  const link = (parts: number, ...texts: string[]) =>
    Uint8Array.from([...Array(16).fill(0), ...long(2), ...long(parts), ...texts.flatMap(text)]);
  const ids = { outside: (to: string) => `out ${to}`, inside: (to: string) => `in ${to}` };
  // A place is joined to its address with a #, but not twice when the address already ends in it.
  // A place alone leads inside the file.
  const cases = [
    [{ 898: link(address | place, 'https://a.example', 'b') }, ' r:id="out https://a.example#b"'],
    [{ 898: link(address | place, 'https://a.example#b', 'b') }, ' r:id="out https://a.example#b"'],
    [{ 898: link(place, 'Data!A1'), 909: wideText('Tip') }, ' r:id="in Data!A1" tooltip="Tip"'],
  ] as const;
  for (const [values, written] of cases)
    assert.equal(clickMarkup(shape(values), ids), `<a:hlinkClick${written}/>`);
  // Twenty bytes end just before the flags, so a link that is cut off gives no markup and doesn't
  // throw.
  assert.equal(clickMarkup(shape({ 898: link(address).subarray(0, 20) }), ids), '');
  const [group, member] = ['https://group.example', 'https://own.example'].map(to =>
    shape({ 898: link(address, to) }),
  );
  // A member without a link takes that of its group; one that has its own keeps it.
  const led = [shape({}), member!].map(each => clickMarkup(linkedAs(group!, each), ids));
  assert.deepEqual(led, [clickMarkup(group!, ids), clickMarkup(member!, ids)]);
});
