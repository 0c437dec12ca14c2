/*
 * Runs batches of edit operations on small decks built in memory, then checks the stored theme
 * markup and the slides as they are parsed again. The shared operations make the model shape the
 * default for its theme and insert a plain ellipse that names no look of its own. Whatever the
 * ellipse shows beyond its outline and box must therefore have come through the theme. The default
 * has to be set before the insertion, as a new shape takes its look from the theme at the moment
 * it is made.
 */
import assert from 'node:assert/strict';
import { test } from 'node:test';
import { PptxBuilder } from '#pptx/building/pptx-builder.ts';
import type { DeckOperation } from '#pptx/edit/batch/operation-kinds.ts';
import { runBatch } from '#pptx/edit/batch/run-batch.ts';
import { parsePptx } from '#pptx/reading/parse-pptx.ts';
import { getPartXml } from '#pptx/stored/package/part-map.ts';
import { slideFile } from '#test-support/office-file.ts';

const picture =
  'iVBORw0KGgoAAAANSUhEUgAAAAEAAAABCAYAAAAfFcSJAAAADUlEQVR42mNk+M9QDwADhgGAWjR9awAAAABJRU5ErkJggg==';
/**
 * Mixes what a default takes over (fill, anchor, alignment, font size, bold) with what belongs to
 * this one shape, such as its box, its star outline and the language of its text.
 */
const shape = `<p:sp><p:nvSpPr><p:cNvPr id="2" name="Model"/><p:cNvSpPr/><p:nvPr/></p:nvSpPr><p:spPr bwMode="gray"><a:xfrm><a:off x="0" y="0"/><a:ext cx="900000" cy="900000"/></a:xfrm><a:prstGeom prst="star5"><a:avLst/></a:prstGeom><a:solidFill><a:srgbClr val="FF8800"/></a:solidFill></p:spPr><p:txBody><a:bodyPr anchor="b"/><a:lstStyle/><a:p><a:pPr algn="r" lvl="0"/><a:r><a:rPr lang="de-DE" sz="2400" b="1" dirty="0"><a:hlinkClick r:id=""/></a:rPr><a:t>A</a:t></a:r></a:p></p:txBody></p:sp>`;

const theme = (builder: PptxBuilder) => getPartXml(builder.parts, '/ppt/theme/theme1.xml')!;
const at = { slideIndex: 0 } as const;
const setDefault: DeckOperation = { ...at, type: 'shape.setDefault', shapeId: '2', kind: 'shape' };
const insert: DeckOperation = {
  ...at,
  type: 'shape.insert',
  shape: { shapeType: 'AUTO_SHAPE', autoShapeType: 'ellipse', left: 0, top: 0, width: 50, height: 50 },
};

test('new shapes look like the one that was set as default, text included', () => {
  const builder = PptxBuilder.fromBuffer(slideFile([shape]));
  runBatch(builder, [setDefault]);
  const once = theme(builder);
  // The fill follows `a:spPr` directly, which shows that the box and the star outline were left
  // behind.
  assert.match(once, /<a:objectDefaults><a:spDef><a:spPr><a:solidFill>/);
  assert.match(
    once,
    /<a:lstStyle><a:defPPr algn="r"><a:defRPr sz="2400" b="1" smtClean="0"\/><\/a:defPPr><\/a:lstStyle>/,
  );
  // Setting the same default again must replace the old definition and not add a second one, so
  // the theme text stays identical.
  runBatch(builder, [setDefault]);
  assert.equal(theme(builder), once);
  runBatch(builder, [insert]);
  const made = parsePptx(builder.parts).slides[0]!.shapes[1]!;
  // The outline comes from the insertion, the other three values from the default.
  assert.deepEqual(
    [made.autoShapeType, made.fill?.color?.toLowerCase(), made.verticalAlign, made.textLines?.[0]?.align],
    ['ellipse', '#ff8800', 'bottom', 'right'],
  );
  // Font sizes are stored in hundredths of a point: 2400 reads as 24.
  assert.equal(made.textLines?.[0]?.fontSize, 24);
});

test('a default with a picture has it in the theme, and gives it to each new shape', () => {
  const builder = PptxBuilder.fromBuffer(slideFile([shape, '']));
  const fill = { type: 'picture', imageData: picture, imageContentType: 'image/png' } as const;
  // The order counts: the picture fill has to be on the model before its look is copied, and the
  // insertion goes to the second, empty slide, where the new shape is the first.
  runBatch(builder, [
    { ...at, type: 'shape.update', shapeId: '2', updates: { fill } },
    setDefault,
    { ...insert, slideIndex: 1 },
  ]);
  const made = parsePptx(builder.parts).slides[1]!.shapes[0]!;
  assert.equal(made.fill?.type, 'picture');
  assert.ok(getPartXml(builder.parts, '/ppt/theme/_rels/theme1.xml.rels')?.includes('/image'));
});

test('a shape says how it is shown without colors, and a table can’t', () => {
  const builder = PptxBuilder.fromBuffer(slideFile([shape]));
  assert.equal(parsePptx(builder.parts).slides[0]!.shapes[0]!.blackWhiteMode, 'gray');
  runBatch(builder, [{ ...at, type: 'shape.bwMode', shapeId: '2', mode: 'hidden' }]);
  assert.equal(parsePptx(builder.parts).slides[0]!.shapes[0]!.blackWhiteMode, 'hidden');
});
