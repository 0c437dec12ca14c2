/*
 * Runs the batch operations `slide.recolor` and `slide.fixColors` on small slides built from raw
 * markup and checks the colors that come out. Each test joins shapes into one slide, opens it with
 * a builder, runs one operation and parses the builder's parts again, so the checks see what was
 * written to the package. Vertical positions matter, because recoloring hands out its shades by
 * height.
 */
import assert from 'node:assert/strict';
import { test } from 'node:test';
import { resolveColorText } from '#drawing/colors/color-text.ts';
import { isDarkColor } from '#drawing/colors/luminance.ts';
import { PptxBuilder } from '#pptx/building/pptx-builder.ts';
import { runBatch } from '#pptx/edit/batch/run-batch.ts';
import { parsePptx } from '#pptx/reading/parse-pptx.ts';
import { slideFile } from '#test-support/office-file.ts';

const shape = (id: number, y: number, fill: string) =>
  `<p:sp><p:nvSpPr><p:cNvPr id="${id}" name="S${id}"/><p:cNvSpPr/><p:nvPr/></p:nvSpPr><p:spPr><a:xfrm><a:off x="0" y="${y}"/><a:ext cx="900" cy="900"/></a:xfrm><a:prstGeom prst="rect"><a:avLst/></a:prstGeom><a:solidFill>${fill}</a:solidFill></p:spPr></p:sp>`;
const accent = (slot: number) => `<a:schemeClr val="accent${slot}"/>`;

const style = `<p:style><a:lnRef idx="2">${accent(1)}</a:lnRef><a:fillRef idx="1">${accent(1)}</a:fillRef><a:effectRef idx="0">${accent(1)}</a:effectRef><a:fontRef idx="minor"/></p:style>`;

test('what shows accents takes shades of one color from top to foot, and all else stays', () => {
  // The group squeezes 90000 units of its own space into 900 on the slide, so the shape at 40000
  // inside it lies at 1000 + 40000 * 900 / 90000 = 1400. Taken as it stands, 40000 would put it
  // below the shape at 5000 and swap their shades.
  const inGroup = `<p:grpSp><p:nvGrpSpPr><p:cNvPr id="9" name="G"/><p:cNvGrpSpPr/><p:nvPr/></p:nvGrpSpPr><p:grpSpPr><a:xfrm><a:off x="0" y="1000"/><a:ext cx="900" cy="900"/><a:chOff x="0" y="0"/><a:chExt cx="900" cy="90000"/></a:xfrm></p:grpSpPr>${shape(2, 40_000, accent(3))}</p:grpSp>`;
  const others = [
    shape(3, 5000, accent(1)).replace('</p:sp>', `${style}</p:sp>`),
    shape(4, 0, accent(6)),
    shape(5, 0, '<a:srgbClr val="112233"/>'),
  ];
  const builder = PptxBuilder.fromBuffer(slideFile([[inGroup, ...others, shape(6, 0, accent(4))].join('')]));
  runBatch(builder, [
    { type: 'slide.recolor', slideIndex: 0, color: 'theme:accent2', lockedShapeIds: ['6'] },
  ]);
  const { shapes } = parsePptx(builder.parts).slides[0]!;
  // Its edge, which a style gives it, goes with its fill.
  const line = shapes.find(each => each.id === 3)!.outline?.color;
  assert.equal(line, 'theme:accent2|lumMod=60000|lumOff=40000');
  const colors = [4, 2, 3, 5, 6].map(id => shapes.find(each => each.id === id)!.fill?.color);
  // From the top, shapes 4, 2 and 3 lie at 0, 1400 and 5000. Three painted shapes over four shades
  // give the steps 0, round(1.5) = 2 and 3, so the second shade is passed over. Shape 5 shows no
  // accent and shape 6 is locked, so neither counts as a step.
  assert.deepEqual(colors, [
    'theme:accent2|lumMod=50000',
    'theme:accent2',
    'theme:accent2|lumMod=60000|lumOff=40000',
    '#112233',
    'theme:accent4',
  ]);
});

test('dark text stays readable on its shape', () => {
  const text = (color: string) =>
    `<p:txBody><a:bodyPr/><a:p><a:r><a:rPr><a:solidFill><a:srgbClr val="${color}"/></a:solidFill></a:rPr><a:t>a</a:t></a:r></a:p></p:txBody></p:sp>`;
  const shapes = ['FFFFFF', '000000', '000000'].map((color, at) =>
    shape(at + 2, at * 1000, accent(1)).replace('</p:sp>', text(color)),
  );
  const builder = PptxBuilder.fromBuffer(slideFile([shapes.join('')]));
  runBatch(builder, [{ type: 'slide.recolor', slideIndex: 0, color: 'theme:accent2', lockedShapeIds: [] }]);
  const { slides, theme } = parsePptx(builder.parts);
  const fills = slides[0]!.shapes.map(({ fill }) => resolveColorText(fill?.color, theme.colors)!);
  // Only the first shape has white text and takes the darkest shade; black text moves the other
  // two to steps 2 and 3 of the light shades.
  assert.deepEqual(fills.map(isDarkColor), [true, false, false]);
});

test('fixed colors take the place of the theme’s on a slide, in the names that it has for them', () => {
  const light = '<a:schemeClr val="tx1"><a:lumMod val="50000"/></a:schemeClr>';
  const shapes = [shape(2, 0, light), shape(3, 0, accent(1)), shape(4, 0, accent(1)), shape(5, 0, accent(2))];
  const builder = PptxBuilder.fromBuffer(slideFile([shapes.join('')]));
  // The slide says `tx1` where the theme says `dk1`. Halving #102030 for its lumMod of 50000 gives
  // #081018.
  const colors = { dk1: '#102030', accent1: '#FF0000' };
  runBatch(builder, [{ type: 'slide.fixColors', slideIndex: 0, colors, lockedShapeIds: ['4'] }]);
  assert.deepEqual(
    parsePptx(builder.parts).slides[0]!.shapes.map(({ fill }) => fill?.color),
    ['#081018', '#ff0000', 'theme:accent1', 'theme:accent2'],
  );
});
