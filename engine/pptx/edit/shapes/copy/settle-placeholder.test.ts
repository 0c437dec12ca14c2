/*
 * Builds small decks in memory, clones shapes through a batch and reads the result back with the
 * parser, so what is asserted is the look a reader would see, not the markup written. Slide titles
 * carry no look of their own unless a test passes one; position, alignment and font come from the
 * layout, which is what a copy loses once it stops being a placeholder. The later tests cross
 * presentations, either with the source package named in the clone itself or by bringing its slide
 * in first, cloning from it and deleting it again in one batch.
 */
import assert from 'node:assert/strict';
import { test } from 'node:test';
import { setChartWorkbooks } from '#charts/create/chart-workbook.ts';
import { toBase64 } from '#core/bytes/base64.ts';
import { addLink } from '#pptx/building/package-links.ts';
import { PptxBuilder } from '#pptx/building/pptx-builder.ts';
import { runBatch } from '#pptx/edit/batch/run-batch.ts';
import { parsePptx } from '#pptx/reading/parse-pptx.ts';
import { writePackage } from '#pptx/stored/package/write-package.ts';
import { slideFile, slideNamespaces, withPart } from '#test-support/office-file.ts';
import { embeddedWorkbooks } from '#xlsx/embedded/chart-workbook.ts';

setChartWorkbooks(embeddedWorkbooks);

/**
 * An empty text yields a bare `<a:p></a:p>`, which makes the title count as unfilled; a later test
 * also replaces exactly that string, so the two must stay in step.
 */
const title = (id: number, text: string, properties = '', list = '') =>
  `<p:sp><p:nvSpPr><p:cNvPr id="${id}" name="Title ${id}"/><p:cNvSpPr><a:spLocks noGrp="1"/></p:cNvSpPr><p:nvPr><p:ph type="title"/></p:nvPr></p:nvSpPr><p:spPr>${properties}</p:spPr><p:txBody><a:bodyPr/><a:lstStyle>${list}</a:lstStyle><a:p>${text && `<a:r><a:rPr lang="en-US"/><a:t>${text}</a:t></a:r>`}</a:p></p:txBody></p:sp>`;

/**
 * In points this is left 75, top 7.5, width 150 and height 75, at 12700 EMU to the point.
 */
const place = '<a:xfrm><a:off x="952500" y="95250"/><a:ext cx="1905000" cy="952500"/></a:xfrm>';
const look = '<a:lvl1pPr algn="ctr"><a:defRPr sz="4400" b="1"/></a:lvl1pPr>';
const layout = `<p:sldLayout ${slideNamespaces}><p:cSld><p:spTree><p:nvGrpSpPr><p:cNvPr id="1" name=""/><p:cNvGrpSpPr/><p:nvPr/></p:nvGrpSpPr><p:grpSpPr/>${title(2, 'Prompt', place, look)}</p:spTree></p:cSld></p:sldLayout>`;

test('a copied title fills an empty one, and elsewhere becomes a text box that looks as it did', () => {
  const builder = PptxBuilder.fromBuffer(
    slideFile([title(2, 'One'), title(2, ''), title(2, 'Three')], {
      'ppt/slideLayouts/slideLayout1.xml': layout,
    }),
  );
  const source = { slideIndex: 0 };
  // The same title meets three situations. On slide 0 the copy stays beside its source, so no slot
  // is looked for; on slide 1 the empty title is removed and the copy takes its place; on slide 2
  // the title is already filled, so the copy becomes a text box.
  runBatch(
    builder,
    [0, 1, 2].map(slideIndex => ({ type: 'shape.clone', slideIndex, sourceShapeId: '2', source }) as const),
  );
  const seen = parsePptx(builder.parts).slides.map(({ shapes }) =>
    shapes.map(shape => {
      const [line] = shape.textLines!;
      const { bold, fontSize } = line!.runs[0]!;
      return [shape.textContent, shape.shapeType, shape.left, shape.width, line!.align, bold, fontSize].join(
        ' ',
      );
    }),
  );
  // The numbers exist only in the layout: 952500 / 12700 = 75, 1905000 / 12700 = 150, and sz 4400
  // is 44 points. The text box can show them only if keepLook wrote them into it.
  const [one, box] = ['One PLACEHOLDER 75 150 center true 44', 'One TEXT_BOX 75 150 center true 44'];
  assert.deepEqual(seen, [[one, box], [one], [one.replace('One', 'Three'), box]]);
});

test('the copy of a title stands turned as on its layout, and takes on nothing that is said of text boxes', () => {
  // Rotation is stored in 60000ths of a degree, so 2700000 reads back as 45.
  const turned = layout.replace('<a:xfrm>', '<a:xfrm rot="2700000" flipH="1">');
  const builder = PptxBuilder.fromBuffer(
    slideFile([title(2, 'One')], {
      'ppt/slideLayouts/slideLayout1.xml': turned.replace(
        '<a:defRPr sz="4400" b="1"/>',
        '<a:buChar char="•"/>',
      ),
    }),
  );
  // The deck's present default style is taken out first, so that the one added below is the only
  // one.
  const text = builder.getPresentationXml().replace(/<p:defaultTextStyle.*<\/p:defaultTextStyle>/, '');
  // These defaults reach text boxes but not titles, so the copy comes under them only when its
  // placeholder goes. Each property here is one the source title lacks and the copy has to cancel.
  const boxes =
    '<a:lvl1pPr marL="95250"><a:spcBef><a:spcPct val="50000"/></a:spcBef><a:buClr><a:srgbClr val="FF0000"/></a:buClr><a:buSzPct val="200000"/><a:defRPr i="1" u="sng"/></a:lvl1pPr>';
  const defaults = `<p:defaultTextStyle>${boxes}</p:defaultTextStyle>`;
  builder.setPresentationXml(text.replace('</p:presentation>', `${defaults}</p:presentation>`));
  runBatch(builder, [{ type: 'shape.clone', slideIndex: 0, sourceShapeId: '2' }]);
  const [, copy] = parsePptx(builder.parts).slides[0]!.shapes;
  assert.deepEqual([copy!.shapeType, copy!.rotation, copy!.flipH], ['TEXT_BOX', 45, true]);
  const [line] = copy!.textLines!;
  const { italic, underline } = line!.runs[0]!;
  assert.ok(!italic && !underline && !line!.marginLeftPt && !line!.spaceBeforePct);
  // The bullet comes from the layout, its red color and 200% size from the text box defaults.
  // Those two show only once the copy has a bullet, which is why keepLook reads and writes the
  // text a second time for such lines.
  assert.deepEqual([line!.bulletChar, line!.bulletColor, line!.bulletSizePct], ['•', undefined, undefined]);
});

test('a copy that keeps its look has the colors and fonts of its own theme in another presentation', () => {
  const own = '<a:solidFill><a:schemeClr val="accent1"><a:lumMod val="50000"/></a:schemeClr></a:solidFill>';
  const colored = `<a:lvl1pPr><a:defRPr><a:solidFill><a:schemeClr val="accent1"/></a:solidFill><a:latin typeface="+mj-lt"/></a:defRPr></a:lvl1pPr>`;
  const line = `<p:cxnSp><p:nvCxnSpPr><p:cNvPr id="3" name="Line"/><p:cNvCxnSpPr/><p:nvPr/></p:nvCxnSpPr><p:spPr>${place}<a:prstGeom prst="line"><a:avLst/></a:prstGeom></p:spPr><p:style><a:lnRef idx="1"><a:schemeClr val="accent1"/></a:lnRef><a:fillRef idx="0"/><a:effectRef idx="0"/><a:fontRef idx="minor"/></p:style></p:cxnSp>`;
  // A string pattern replaces the first match only, so one accent, one font name and one line
  // width change. They differ from the destination's theme, so a color or font resolved there
  // would be noticed.
  const source = withPart(
    slideFile([title(2, 'One', own) + line], {
      'ppt/slideLayouts/slideLayout1.xml': layout.replace(look, colored),
    }),
    'ppt/theme/theme1.xml',
    theme => theme.replace('4472C4', '00FF00').replace('Calibri', 'Georgia').replace('w="6350"', 'w="38100"'),
  );
  const builder = PptxBuilder.fromBuffer(slideFile(['']));
  // There, somebody wanted the design kept; here, nobody asked for it.
  const preserved = withPart(source, 'ppt/slideMasters/slideMaster1.xml', master =>
    master.replace('<p:sldMaster ', '$&preserve="1" '),
  );
  const sourcePackage = toBase64(preserved);
  const [at, from] = [{ slideIndex: 0 }, { source: { slideIndex: 1 } }];
  const brought = { slideIndexes: [0], keepSourceFormatting: true, forShapes: true };
  // The order matters: the brought slide lands at index 1, the clones read from it there, and only
  // then may it be deleted.
  runBatch(builder, [
    { type: 'deck.reuseSlides', ...at, sourcePackage, ...brought },
    ...['2', '3'].map(
      sourceShapeId => ({ type: 'shape.clone', ...at, ...from, sourceShapeId, keepsLook: true }) as const,
    ),
    { type: 'deck.deleteSlides', ...at, deletedSlideIndexes: [1] },
  ]);
  const { slides, masters } = parsePptx(builder.parts);
  const { fill, textLines } = slides[0]!.shapes[0]!;
  const { color, fontName, themeFontKind } = textLines![0]!.runs[0]!;
  // An undefined themeFontKind shows that the font is named outright; a remaining `+mj-lt` would
  // follow the theme of the new deck.
  assert.deepEqual([color, fontName, themeFontKind], ['#00ff00', 'Georgia', undefined]);
  // Half the luminance of 00FF00 gives a green of 127.5, so both 7F and 80 are accepted.
  assert.match(fill!.color!, /^#00[78]\w00/i);
  const { outline } = slides[0]!.shapes[1]!;
  // The line has no width of its own, only a reference to the theme's first line style: 38100 /
  // 12700 = 3 points.
  assert.deepEqual([outline?.color?.toLowerCase(), outline?.widthPt], ['#00ff00', 3]);
  // The master that came with the slide must go with it, even though it is marked to be preserved.
  assert.equal(masters.length, 1);
});

test('a copy in another presentation keeps all its text and its own picture', () => {
  // Programs leave empty runs behind, which go when the text is written.
  const words = ['one', '', 'two'].map(text => `<a:r><a:rPr lang="en-US"/><a:t>${text}</a:t></a:r>`);
  const filled = (link: string) =>
    `<p:sp><p:nvSpPr><p:cNvPr id="3" name="P"/><p:cNvSpPr/><p:nvPr/></p:nvSpPr><p:spPr>${place}<a:blipFill><a:blip r:embed="${link}"/><a:stretch/></a:blipFill></p:spPr></p:sp>`;
  // Both decks store their picture under the same part name and differ only in its last byte, so a
  // copy that pointed to the picture already here would be found out.
  const deckWith = (picture: number) => {
    const builder = PptxBuilder.fromBuffer(
      slideFile([title(2, '').replace('<a:p></a:p>', `<a:p>${words.join('')}</a:p>`)], {
        'ppt/slideLayouts/slideLayout1.xml': layout,
      }),
    );
    const [slide] = builder.getSlidePartPaths();
    builder.parts.set('/ppt/media/image1.png', new Uint8Array([137, 80, 78, 71, picture]));
    const link = addLink(builder.parts, slide!, 'image', '/ppt/media/image1.png');
    const text = builder.getPartXml(slide!)!;
    builder.setPartXml(slide!, text.replace('</p:spTree>', `${filled(link)}</p:spTree>`));
    return builder;
  };
  const sourcePackage = toBase64(writePackage(deckWith(1).parts));
  const builder = deckWith(2);
  const copy = { type: 'shape.clone', slideIndex: 0, sourcePackage, keepsLook: true } as const;
  runBatch(builder, [
    { ...copy, sourceShapeId: '2' },
    { ...copy, sourceShapeId: '3' },
  ]);
  // The first two shapes are the destination's own title and picture. That title is filled, so the
  // copied one can't take its place and comes third.
  const [, , text, picture] = parsePptx(builder.parts).slides[0]!.shapes;
  // When the runs of copy and source differ in number, linesLike pairs them by character offset:
  // "one" starts at 0, "two" at 3, and the empty run moves nothing.
  assert.equal(text!.textContent, 'onetwo');
  const fill = picture!.fill as { readonly imageData: string };
  assert.deepEqual([...Buffer.from(fill.imageData.replace(/^.*,/, ''), 'base64')].at(-1), 1);
});

test('tables, diagrams and charts that keep their look have the colors of their own theme', () => {
  const at = { slideIndex: 0 };
  const box = { left: 60, top: 60, width: 300, height: 90 };
  const data = [
    ['', 'Sales'],
    ['Q1', 12],
  ] as const;
  const source = PptxBuilder.fromBuffer(slideFile(['']));
  const layoutId = 'urn:kestro:diagrams:chart';
  runBatch(source, [
    { type: 'table.insert', ...at, table: { ...box, values: [['A'], ['B']] } },
    { type: 'smartart.insert', ...at, box, layoutId, items: [{ level: 0, text: 'Director' }] },
    { type: 'chart.insert', ...at, chart: { ...box, form: 'column', data } },
    { type: 'chart.insert', ...at, chart: { ...box, form: 'waterfall', data } },
  ]);
  // Only the destination's accent is turned red, so any color still taken from its theme would
  // read FF0000 instead of 4472C4.
  const red = (theme: string) => theme.replace(/(<a:accent1><a:srgbClr val=")\w+/, '$1FF0000');
  const builder = PptxBuilder.fromBuffer(withPart(slideFile(['']), 'ppt/theme/theme1.xml', red));
  const sourcePackage = toBase64(writePackage(source.parts));
  const from = { source: { slideIndex: 1 }, keepsLook: true };
  // Shapes inside a group come along with it; cloning them by themselves as well would double
  // them.
  const copied = parsePptx(source.parts).slides[0]!.shapes.filter(shape => shape.parentGroupId === undefined);
  runBatch(builder, [
    { type: 'deck.reuseSlides', ...at, sourcePackage, slideIndexes: [0], keepSourceFormatting: true },
    ...copied.map(({ id }) => ({ type: 'shape.clone', ...at, ...from, sourceShapeId: `${id}` }) as const),
    { type: 'deck.deleteSlides', ...at, deletedSlideIndexes: [1] },
  ]);
  // The color sits in a different place for each kind: the first row of the table's style, a
  // shape's fill, or the accent a chart resolves to. Shapes with none of these drop out below,
  // which leaves four.
  const seen = parsePptx(builder.parts).slides[0]!.shapes.map(
    ({ fill, tableData, chartData }) =>
      (tableData?.tableStyle?.parts.firstRow?.fill ?? fill)?.color ?? chartData?.chart?.colors?.accent1,
  );
  assert.deepEqual(
    seen.flatMap(color => color?.toUpperCase() ?? []),
    Array(4).fill('#4472C4'),
  );
});
