/*
 * Builds small decks from strings of slide XML, reads them with the real parser and checks what
 * the stage makes of them: primitives, kept drawings, table cells, hits under a point and the
 * shapes taken from a layout. `shape` and `group` write the XML, and `drawn` parses it and ties
 * one deck to one stage, so that repeated draws within a test meet the same kept drawings. Records
 * that the XML helpers don't write are made by spreading a parsed one. Since `assert` is the
 * strict one, `equal` on objects asks for the very same object, which is how the tests on keeping
 * work.
 */
import assert from 'node:assert/strict';
import { test } from 'node:test';
import { createCanvas } from '@napi-rs/canvas';
import type { PaintContext } from '#painting/text/context-font.ts';
import type { SlideShape } from '#pptx/deck-model/shape.ts';
import { parsePptx } from '#pptx/reading/parse-pptx.ts';
import { relationships, slideFile } from '#test-support/office-file.ts';
import type { Primitive } from '#types/scene.ts';
import type { TextMeasurer } from '#types/text-measurer.ts';
import { emuPerPoint } from '#types/units.ts';
import { shapeAt } from './shape-at.ts';
import { promotedLayoutShapeKeys, shownLayoutShapes } from './slide-layers.ts';
import { SlideStage, sceneOf } from './slide-stage.ts';

/**
 * Each character is half the font size wide, and ascent and descent add up to the font size.
 * Layout therefore doesn't depend on the fonts of the machine.
 */
const measure: TextMeasurer = {
  measure: (text, font) => text.length * font.size * 0.5,
  fontMetrics: font => ({ ascent: font.size * 0.8, descent: font.size * 0.2 }),
};

interface ShapeParts {
  readonly id: number;
  readonly name?: string;
  readonly hidden?: boolean;
  /** In points. */
  readonly box?: readonly [x: number, y: number, width: number, height: number];
  /**
   * Attributes pasted right behind `<a:xfrm`, so the string has to begin with a space, as in `
   * rot="5400000"`.
   */
  readonly turn?: string;
  readonly preset?: string;
  /**
   * XML that follows the geometry in the shape's properties: fill, then line, then effects, in the
   * order that the format wants.
   */
  readonly look?: string;
  /**
   * The inside of a single paragraph, such as runs, fields and breaks, and not plain text. Without
   * it the shape gets no text body at all.
   */
  readonly text?: string;
}

function shape({
  id,
  name = `Shape ${id}`,
  hidden,
  box = [0, 0, 100, 50],
  turn = '',
  preset = 'rect',
  look = '',
  text,
}: ShapeParts) {
  // The file counts in EMU, 12,700 to a point: a width of 100 points is written as 1270000.
  const [x, y, cx, cy] = box.map(value => value * emuPerPoint);
  const place = `<a:xfrm${turn}><a:off x="${x}" y="${y}"/><a:ext cx="${cx}" cy="${cy}"/></a:xfrm>`;
  const body = text ? `<p:txBody><a:bodyPr/><a:lstStyle/><a:p>${text}</a:p></p:txBody>` : '';
  return `<p:sp><p:nvSpPr><p:cNvPr id="${id}" name="${name}"${hidden ? ' hidden="1"' : ''}/><p:cNvSpPr/><p:nvPr/></p:nvSpPr><p:spPr>${place}<a:prstGeom prst="${preset}"><a:avLst/></a:prstGeom>${look}</p:spPr>${body}</p:sp>`;
}

const red = '<a:solidFill><a:srgbClr val="FF0000"/></a:solidFill>';
/**
 * `hidden` marks the group alone. Its members carry no mark, so a test can see whether they vanish
 * with it.
 */
const group = (id: number, hidden: boolean, members: string) =>
  `<p:grpSp><p:nvGrpSpPr><p:cNvPr id="${id}" name="Group"${hidden ? ' hidden="1"' : ''}/><p:cNvGrpSpPr/><p:nvPr/></p:nvGrpSpPr><p:grpSpPr/>${members}</p:grpSp>`;

/**
 * Each string becomes the content of one slide, and `draw` takes the slide's index from 0. The
 * clock stands still at 31 December 2026, as months count from 0, and no picture is ever found.
 */
function drawn(...slides: readonly string[]) {
  const deck = parsePptx(slideFile(slides));
  const stage = new SlideStage({ measure, pictureUri: () => undefined, now: () => new Date(2026, 11, 31) });
  return { deck, stage, draw: (index = 0) => stage.draw(deck, deck.slides[index]!) };
}

/**
 * Parses a plain shape for a complete record, then marks it as a placeholder. The id 9 is
 * provisional: callers spread the result and set their own.
 */
const placeholderOf = (placeholderType: string): SlideShape => {
  const [own] = parsePptx(slideFile([shape({ id: 9, box: [0, 0, 800, 100] })])).slides[0]!.shapes;
  return { ...own!, isPlaceholder: true, placeholderType };
};

const textsOf = (items: readonly Primitive[]) =>
  items.flatMap(item => (item.kind === 'text' ? [item.text] : []));

test('the sign for a picture in a diagram shows only while the slide is edited', () => {
  const { deck, stage } = drawn(shape({ id: 2, look: red }));
  const [slide] = deck.slides;
  // Both looks draw the same slide record. The look isn't among the dependencies by which a kept
  // drawing is compared; the stage holds what it draws for prompts in a store of its own, so the
  // first count doesn't stand in for the second.
  const place = { ...slide!, shapes: slide!.shapes.map(each => ({ ...each, smartArtTakesPicture: true })) };
  const count = (look: 'edit' | 'show') => stage.draw(deck, place, look).shapes[0]!.primitives.length;
  const [edited, shown] = [count('edit'), count('show')];
  assert.equal(edited, shown + 1);
});

test('shapes are drawn back to front, without those that are hidden or empty', () => {
  const { draw } = drawn(
    shape({ id: 2, look: red }) +
      shape({ id: 3, hidden: true, look: red }) +
      group(4, true, shape({ id: 5, look: red })) +
      group(6, false, shape({ id: 7, look: red })),
  );
  const slide = draw();
  // Only shapes with primitives count, so a hidden shape may still be listed as long as it paints
  // nothing. Shape 5 isn't hidden itself but lies in a hidden group; shape 7 shows because its
  // group does.
  assert.deepEqual(
    slide.shapes.filter(each => each.primitives.length > 0).map(each => each.shape.id),
    [2, 7],
  );
  const scene = sceneOf(slide);
  assert.deepEqual([scene.width, scene.height, scene.units], [960, 540, 'pt']);
});

test('a slide number shows the slide that it stands on, a date the day of the drawing', () => {
  // `old` is the text saved in the file, which the drawing has to replace.
  const field = (type: string) =>
    `<a:fld id="{1}" type="${type}"><a:rPr lang="en-GB"/><a:t>old</a:t></a:fld>`;
  // The empty first slide puts the fields on the second one, so index 1 has to give the number 2.
  const { draw, deck } = drawn(
    '',
    shape({ id: 2, text: field('slidenum') }) +
      shape({ id: 3, box: [0, 0, 200, 50], text: field('datetime1') }) +
      shape({ id: 4, box: [0, 0, 200, 50], text: `${field('slidenum')}<a:br/>${field('datetime1')}` }),
  );
  const { primitives } = sceneOf(draw(1));
  assert.deepEqual(textsOf(primitives), ['2', '31/12/2026', '2', '31/12/2026']);
  // Skips the texts of shapes 2 and 3; the next two both come from shape 4, on either side of its
  // line break.
  const [, , number, date] = primitives.flatMap(item => (item.kind === 'text' ? [item] : []));
  assert.ok(date!.y > number!.y, 'the line break between them stays');
  // The values are filled in for the drawing only. Were they written into the record, the field's
  // saved text would be lost from the deck.
  assert.equal(deck.slides[1]!.shapes[0]!.textContent, 'old', 'the deck itself stays as it was');
});

test('text turns with its shape and is never mirrored', () => {
  // Angles are in 60,000ths of a degree, so 5400000 is 90. A vertical flip adds half a turn to the
  // text, 90 + 180 = 270, while a horizontal one leaves it alone.
  const cases: [turn: string, rotation: number | undefined][] = [
    ['', undefined],
    [' flipH="1"', undefined],
    [' flipV="1"', 180],
    [' rot="5400000"', 90],
    [' rot="5400000" flipV="1"', 270],
  ];
  for (const [turn, rotation] of cases) {
    const { draw } = drawn(shape({ id: 2, turn, text: '<a:r><a:t>Up</a:t></a:r>' }));
    const text = sceneOf(draw()).primitives.find(item => item.kind === 'text');
    assert.equal(text?.transform?.rotation, rotation, turn);
    // A missing scale counts as 1. A value of -1 would mean mirrored letters.
    assert.equal(text?.transform?.scaleX ?? 1, 1, turn);
  }
});

test('effects of a shape without paint are those of its letters; a mirrored shape has its text in the mirror', () => {
  const thrown = '<a:outerShdw dist="12700" dir="0"><a:srgbClr val="000000"/></a:outerShdw>';
  const mirrored = '<a:reflection stA="50000" endPos="50000" dir="5400000" sy="-100000" algn="bl"/>';
  // Neither fill nor line: the shape has nothing that could throw a shadow, so its effects pass to
  // the letters.
  const bare = '<a:noFill/><a:ln><a:noFill/></a:ln>';
  const effects = `<a:effectLst>${thrown}${mirrored}</a:effectLst>`;
  const text = '<a:r><a:t>A</a:t></a:r>';
  const { draw } = drawn(
    shape({ id: 2, look: bare + effects, text }),
    shape({ id: 3, look: red + effects, text }),
  );
  // Each slide yields two text primitives, the letters in the mirror and the letters themselves.
  const letters = (index: number) =>
    sceneOf(draw(index)).primitives.flatMap(item => (item.kind === 'text' ? [item] : []));
  // The outer rows are the two slides, and each pair tells whether a text has a shadow and whether
  // it belongs to the shape's reflection. On the red shape the letters have no shadow, yet they
  // still appear in its mirror.
  assert.deepEqual(
    [letters(0), letters(1)].map(found =>
      found.map(({ font, shapeReflection }) => [!!font.shadow, !!shapeReflection]),
    ),
    [
      [
        [true, true],
        [true, false],
      ],
      [
        [false, true],
        [false, false],
      ],
    ],
  );
});

test('letters have the thinnest line where a painted one has no width, and are mirrored at their foot', () => {
  const lined = (line: string) =>
    `<a:r><a:rPr>${line}<a:effectLst><a:reflection stA="50000" dir="5400000" sy="-100000" algn="bl"/></a:effectLst></a:rPr><a:t>A</a:t></a:r>`;
  // Both lines state a width of 0, but only the first has a paint. That one comes out 0.75 points
  // wide; the other gives no outline at all.
  const { draw } = drawn(
    shape({ id: 2, text: lined(`<a:ln w="0">${red}</a:ln>`) }),
    shape({ id: 3, text: lined('<a:ln w="0"/>') }),
  );
  const [painted, bare] = [0, 1].map(at => {
    const text = sceneOf(draw(at)).primitives.find(item => item.kind === 'text');
    return text?.kind === 'text' ? text.font : undefined;
  });
  assert.deepEqual([painted?.textOutline?.width, bare?.textOutline], [0.75, undefined]);
  assert.equal(painted?.reflection?.anchor, 'baseline');
});

test('a master shows what its placeholders stand for', () => {
  const { deck, stage } = drawn('');
  const title = { ...placeholderOf('TITLE'), id: 2 };
  const number = { ...placeholderOf('SLIDE_NUMBER'), id: 3, autoField: 'slidenum' };
  // `isMaster` alone brings out the prompts: `draw` is called below without the `edit` look. The
  // number shows as a sign because a master has no number of its own.
  const master = { ...deck.slides[0]!, shapes: [title, number], isMaster: true as const };
  assert.deepEqual(textsOf(sceneOf(stage.draw(deck, master)).primitives), [
    'Click to edit Master title style',
    '‹#›',
  ]);
});

test('a shape whose record stayed the same is not drawn again', () => {
  const { deck, stage, draw } = drawn(shape({ id: 2, look: red }) + shape({ id: 3, look: red }));
  const [first, second] = draw().shapes;
  const slide = deck.slides[0]!;
  // Only the first shape gets a new record. The second is the same object in a new slide, and
  // drawings are kept by the shape's record, not by the slide's.
  const moved = { ...slide, shapes: [{ ...slide.shapes[0]!, left: 500 }, slide.shapes[1]!] };
  const again = stage.draw(deck, moved).shapes;
  assert.notEqual(again[0], first);
  assert.equal(again[1], second);
});

test('the cells of a table whose record stayed the same are not placed again', () => {
  const table =
    '<p:graphicFrame><p:nvGraphicFramePr><p:cNvPr id="2" name="Table"/><p:cNvGraphicFramePr/><p:nvPr/></p:nvGraphicFramePr><p:xfrm><a:off x="0" y="0"/><a:ext cx="900000" cy="300000"/></p:xfrm><a:graphic><a:graphicData uri="http://schemas.openxmlformats.org/drawingml/2006/table"><a:tbl><a:tblGrid><a:gridCol w="900000"/></a:tblGrid><a:tr h="300000"><a:tc/></a:tr></a:tbl></a:graphicData></a:graphic></p:graphicFrame>';
  const { deck, stage } = drawn(table);
  const [slide] = deck.slides;
  const [shown] = slide!.shapes;
  const first = stage.cells(deck, slide!, shown!);
  assert.equal(first.length, 1);
  // A copied slide makes no difference: the shape's record and the dependencies are the same, so
  // the very same array comes back.
  assert.equal(stage.cells(deck, { ...slide! }, shown!), first);
  // A new record is placed anew. The only cell starts at 0 within the table, so its x on the slide
  // is the table's 40.
  assert.equal(stage.cells(deck, slide!, { ...shown!, left: 40 })[0]!.box.x, 40);
});

test('a point finds the topmost shape that shows something there', () => {
  const { draw } = drawn(
    shape({ id: 2, look: red, box: [0, 0, 100, 100] }) +
      shape({ id: 3, look: red, preset: 'ellipse', box: [50, 0, 100, 100] }) +
      shape({
        id: 4,
        look: '<a:noFill/><a:ln w="12700"><a:solidFill><a:srgbClr val="000000"/></a:solidFill></a:ln>',
        box: [200, 0, 100, 100],
      }),
  );
  // One pixel is enough, although the points asked for lie far outside it.
  const context = createCanvas(1, 1).getContext('2d') as unknown as PaintContext;
  // The point 90, 50 lies in both the square and the ellipse, and the later shape wins. 55, 5 is
  // 45 points left of and 45 above the ellipse's center, about 64 away where the radius is 50.
  // 202, 50 is within the tolerance of 3 from the line at 200; 250, 50 is in the middle of a shape
  // without fill.
  const cases: [x: number, y: number, id: number | undefined][] = [
    [10, 10, 2],
    [90, 50, 3],
    // In the corner of the ellipse's box the square beneath it is seen.
    [55, 5, 2],
    [202, 50, 4],
    [250, 50, undefined],
  ];
  for (const [x, y, id] of cases) {
    assert.equal(shapeAt(draw(), { x, y, tolerance: 3 }, context)?.id, id, `${x}, ${y}`);
  }
});

test('a slide leaves out what it took over from its layout', () => {
  const { deck } = drawn(shape({ id: 2, name: 'Logo' }));
  const [slide] = deck.slides;
  const own = slide!.shapes[0]!;
  // Copies of the slide's own shape set on the layout. Unless `more` changes something, such a
  // copy counts as the one that the slide took over.
  const below = (more: Partial<SlideShape>): SlideShape => ({ ...own, sourceLayer: 'layout', ...more });
  const layout = {
    ...deck.layouts[0]!,
    shapes: [
      below({ id: 10 }),
      below({ id: 11, left: 50 }),
      below({ id: 12, name: 'Group', shapeType: 'GROUP' }),
      below({ id: 13, name: 'Member', parentGroupId: 12 }),
      below({ id: 13, name: 'Other layer', sourceLayer: 'master' }),
    ],
  };
  // The layer is part of the label because the id 13 occurs twice, once on the layout and once on
  // the master.
  const shownIds = (shapes: readonly SlideShape[]) =>
    shownLayoutShapes({ ...slide!, shapes }, layout).map(each => `${each.sourceLayer} ${each.id}`);
  // Shape 10 equals the slide's own in name and place and is left out; shape 11 has the same name
  // but stands 50 points across, so it stays.
  assert.deepEqual(shownIds([own]), ['layout 11', 'layout 12', 'layout 13', 'master 13']);
  const promoted = {
    ...own,
    name: 'Mine',
    shapeType: 'GROUP',
    promotedFrom: { layer: 'layout', shapeId: '12' },
  } as const;
  // The group 12 goes, and its member 13 with it, but not the master's 13. Shape 10 is back, as
  // the slide's shape no longer resembles it.
  assert.deepEqual(shownIds([promoted]), ['layout 10', 'layout 11', 'master 13']);
  // Resemblance is no promotion: without `promotedFrom` there are no keys, even though shape 10 is
  // left out of the drawing.
  assert.equal(promotedLayoutShapeKeys({ ...slide!, shapes: [own] }, layout).size, 0);
});

test('a chart is drawn in its frame with the colors of the deck; without its part the frame shows its name', () => {
  const place = `<p:xfrm><a:off x="${100 * emuPerPoint}" y="0"/><a:ext cx="${300 * emuPerPoint}" cy="${200 * emuPerPoint}"/></p:xfrm>`;
  const frame = `<p:graphicFrame><p:nvGraphicFramePr><p:cNvPr id="4" name="Sales"/><p:cNvGraphicFramePr/><p:nvPr/></p:nvGraphicFramePr>${place}<a:graphic><a:graphicData uri="http://schemas.openxmlformats.org/drawingml/2006/chart"><c:chart xmlns:c="http://schemas.openxmlformats.org/drawingml/2006/chart" r:id="rId2"/></a:graphicData></a:graphic></p:graphicFrame>`;
  // The series names no color, so its slice has to take the first accent of the theme. A single
  // value fills the whole circle.
  const pie =
    '<chartSpace><chart><plotArea><pieChart><ser><val><numLit><pt idx="0"><v>1</v></pt></numLit></val></ser></pieChart></plotArea></chart></chartSpace>';
  // The slide links to the chart in both cases; `extra` decides whether the part behind the link
  // exists.
  const draw = (extra: Record<string, string>) => {
    const links = relationships({
      rId1: ['slideLayout', '../slideLayouts/slideLayout1.xml'],
      rId2: ['chart', '../charts/chart1.xml'],
    });
    const deck = parsePptx(slideFile([frame], { 'ppt/slides/_rels/slide1.xml.rels': links, ...extra }));
    const stage = new SlideStage({ measure, pictureUri: () => undefined, now: () => new Date(2026, 11, 31) });
    const drawn = stage.draw(deck, deck.slides[0]!);
    return { deck, drawn, scene: sceneOf(drawn) };
  };
  const { deck, drawn, scene } = draw({ 'ppt/charts/chart1.xml': pie });
  const slice = scene.primitives.find(
    each => each.kind === 'path' && each.fill === deck.theme.colors.accent1,
  );
  // The frame reaches from 100 to 400 points across, and the slice has to lie strictly within it.
  assert.ok(slice?.kind === 'path' && slice.x > 100 && slice.x + slice.width < 400);
  assert.ok(draw({}).scene.primitives.some(each => each.kind === 'text' && each.text === 'Sales'));
  const context = createCanvas(1, 1).getContext('2d') as unknown as PaintContext;
  // Three points inside the frame's upper left corner, where the round pie doesn't reach. With no
  // tolerance, only the frame itself can be hit.
  const corner = { x: 103, y: 3, tolerance: 0 };
  assert.equal(shapeAt(drawn, corner, context)?.name, 'Sales', 'an empty corner belongs to the chart');
});

test('text in a form that leaves it no width is set on lines of its own', () => {
  // The shape's XML has one empty list of adjustments, which gives way to one that sets `adj4`. At
  // 0 the form leaves its text no width.
  const adjusted = (value: number) =>
    shape({ id: 2, preset: 'leftRightArrowCallout', text: '<a:r><a:t>Go on</a:t></a:r>' }).replace(
      '<a:avLst/>',
      `<a:avLst><a:gd name="adj4" fmla="val ${value}"/></a:avLst>`,
    );
  // Where the lines break is left open, but each word has to come through whole and in order: text
  // broken letter by letter would read `G o o n`.
  assert.deepEqual(
    textsOf(sceneOf(drawn(adjusted(0)).draw()).primitives)
      .map(each => each.trim())
      .join(' '),
    'Go on',
  );
});
