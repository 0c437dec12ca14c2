/*
 * Checks the resizing of slides on two levels. The first three tests call the arithmetic for
 * single frames and the scaling of text attributes directly, with numbers small or round enough to
 * follow by hand. The others build a deck in memory, put shapes or parts into its XML, run
 * resizeSlides and read the changed XML back with regular expressions. Those expressions rely on
 * the order of attributes in the markup that the tests write, so markup and pattern have to change
 * together.
 */
import assert from 'node:assert/strict';
import { test } from 'node:test';
import { addLink } from '#pptx/building/package-links.ts';
import { PptxBuilder } from '#pptx/building/pptx-builder.ts';
import { slideFile } from '#test-support/office-file.ts';
import { fitSlideFrameAxis, placeFrameAxis, scaleTextStyleAttributes } from './fit-frames.ts';
import { getSlideSize, resizeSlides } from './resize-slides.ts';

test('a stretched frame keeps its place, to the exact EMU', () => {
  // The small cases pin down rounding. A frame from 1 to 3 is centred on a slide of 4; with extent
  // 1 on a slide of 2 its centred start would be 0.5, and 1 is expected. A frame centred on the
  // edge would start at -0.5, and 0 is expected, so halves go up in both.
  const cases = [
    {
      span: { offset: 0, extent: 12192000 },
      extent: 9144000,
      slide: { from: 12192000, to: 9144000 },
      offset: 0,
    },
    { span: { offset: 1, extent: 2 }, extent: 1, slide: { from: 4, to: 2 }, offset: 1 },
    { span: { offset: -1, extent: 2 }, extent: 1, slide: { from: 4, to: 2 }, offset: 0 },
  ];
  for (const { span, extent, slide, offset } of cases)
    assert.deepEqual(placeFrameAxis(span, extent, slide), { offset, extent });
});

test('a wide slide fits on a narrower one, in the middle', () => {
  const scale = { numerator: 9144000, denominator: 12192000 };
  assert.deepEqual(
    fitSlideFrameAxis({ offset: 0, extent: 12192000 }, { from: 12192000, to: 9144000 }, scale),
    { offset: 0, extent: 9144000 },
  );
  // The height of the slide stays, but the whole content shrinks to 0.75: 6858000 becomes 5143500,
  // and half of the 1714500 left over is the offset 857250.
  assert.deepEqual(fitSlideFrameAxis({ offset: 0, extent: 6858000 }, { from: 6858000, to: 6858000 }, scale), {
    offset: 857250,
    extent: 5143500,
  });
});

test('text is scaled with its indents, and nothing else is', () => {
  // The last three cases must leave something alone: a size that isn't a whole number, spacing in
  // percent, and the sz of a placeholder, which is no font size. Spacing in points does follow,
  // from 100 to 75.
  const cases = [
    ['<a:rPr lang="en" sz="1800"/>', '<a:rPr lang="en" sz="1350"/>'],
    ['<x:lvl1pPr marL="342900" indent="-342900">', '<x:lvl1pPr marL="257175" indent="-257175">'],
    ['<a:rPr sz="1.5"/>', '<a:rPr sz="1.5"/>'],
    ['<a:spcPct val="100"/><a:spcPts val="100"/>', '<a:spcPct val="100"/><a:spcPts val="75"/>'],
    ['<p:ph sz="4"/>', '<p:ph sz="4"/>'],
  ] as const;
  for (const [markup, expected] of cases) assert.equal(scaleTextStyleAttributes(markup, 0.75), expected);
});

test('margins, charts and diagrams follow the size of the slides', () => {
  const box = (id: number, holder: string, body: string) =>
    `<p:sp><p:nvSpPr><p:cNvPr id="${id}" name="S"/><p:cNvSpPr/><p:nvPr>${holder}</p:nvPr></p:nvSpPr><p:spPr/><p:txBody>${body}<a:p/></p:txBody></p:sp>`;
  // These shapes have an empty spPr, so no frame is moved and only margins change. Box 4 is the
  // one placeholder: what it doesn't tell comes from its layout, so only its rIns may be written.
  const boxes = [
    box(2, '', '<a:bodyPr wrap="none"/>'),
    box(3, '', '<a:bodyPr lIns="0"/>'),
    box(4, '<p:ph/>', '<a:bodyPr rIns="36000"/>'),
    box(5, '', '<a:bodyPr rIns="0"/>'),
  ];
  const builder = PptxBuilder.fromBuffer(slideFile([boxes.join('')]));
  const [slide] = builder.getSlidePartPaths();
  const sized = '<a:rPr sz="1000"/>';
  const shape = `<a:off x="10" y="20"/><a:ext cx="30" cy="40"/><a:bodyPr lIns="50"/>${sized}`;
  const kinds = { chart: sized, diagramData: sized, diagramDrawing: shape };
  // The parts must be linked from the slide, since resizeSlides finds charts and diagrams by
  // following the links of slides.
  for (const [kind, text] of Object.entries(kinds)) {
    builder.setPartXml(`/ppt/${kind}.xml`, `<x>${text}</x>`);
    addLink(builder.parts, slide!, kind, `/ppt/${kind}.xml`);
  }
  const { widthEmu, heightEmu } = getSlideSize(builder)!;
  resizeSlides(builder, { widthEmu: widthEmu * 2, heightEmu: heightEmu * 2 });
  const bodies = builder.getPartXml(slide!)!.match(/<a:bodyPr[^>]*>/g)!;
  const margins = bodies.map(body =>
    ['l', 't', 'r', 'b'].map(side => body.match(`${side}Ins="(\\d+)"`)?.[1]),
  );
  // At factor 2 the usual margins 91440 and 45720 are written out as 182880 and 91440, a told 0
  // stays 0, and the placeholder gets 72000 and nothing else.
  assert.deepEqual(margins, [
    ['182880', '91440', '182880', '91440'],
    ['0', '91440', '182880', '91440'],
    [undefined, undefined, '72000', undefined],
    ['182880', '91440', '0', '91440'],
  ]);
  // A margin that was there must be replaced: a second attribute of the same name would make the
  // XML malformed.
  assert.ok(bodies.every(body => !/(\wIns=).*\1/.test(body)));
  const doubled = '<a:off x="20" y="40"/><a:ext cx="60" cy="80"/><a:bodyPr lIns="100"/><a:rPr sz="2000"/>';
  assert.equal(builder.getPartXml('/ppt/chart.xml'), '<x><a:rPr sz="2000"/></x>');
  assert.equal(builder.getPartXml('/ppt/diagramData.xml'), '<x><a:rPr sz="2000"/></x>');
  assert.equal(builder.getPartXml('/ppt/diagramDrawing.xml'), `<x>${doubled}</x>`);
});

test('what lies together stays together, and bands reach from edge to edge', () => {
  const frame = (x: number, cx: number) =>
    `<a:xfrm><a:off x="${x}" y="0"/><a:ext cx="${cx}" cy="600"/></a:xfrm>`;
  const object = (holder: string) =>
    `<p:sp><p:nvSpPr><p:nvPr>${holder}</p:nvPr></p:nvSpPr><p:spPr>${frame(0, 12_192_000)}</p:spPr></p:sp>`;
  const group = (x: number, inside = '') =>
    `<p:grpSp><p:grpSpPr>${frame(x, 12_192_000)}</p:grpSpPr>${inside}</p:grpSp>`;
  const builder = PptxBuilder.fromBuffer(
    slideFile([object('') + object('<p:ph idx="4294967295"/>') + object('<p:ph idx="1"/>')]),
  );
  const layout = '/ppt/slideLayouts/slideLayout1.xml';
  // The slide gets twice as wide at the same height, so fit is 1. The first group starts 4763 EMU
  // outside, within the tolerance of 121920, and is stretched as a drawn band. The second starts
  // too far in and keeps its width. The third holds a picture and grows in proportion, to a height
  // of 1200, which is why the pattern takes both heights.
  const design = group(-4_763) + group(600_000) + group(0, '<p:pic/>');
  builder.setPartXml(layout, builder.getPartXml(layout)!.replace('</p:spTree>', `${design}</p:spTree>`));
  resizeSlides(builder, { widthEmu: 24_384_000, heightEmu: 6_858_000 });
  const widths = (part: string) =>
    [...builder.getPartXml(part)!.matchAll(/cx="(\d+)" cy="(?:600|1200)"/g)].map(([, width]) =>
      Number(width),
    );
  const [kept, doubled] = [12_192_000, 24_384_000];
  // Of the three shapes on the slide only the one with a place in its layout is stretched. The
  // other two belong to the content, which is scaled by fit and so keeps its width.
  assert.deepEqual(widths(builder.getSlidePartPaths()[0]!), [kept, kept, doubled]);
  assert.deepEqual(widths(layout), [doubled, kept, doubled]);
});

test('pictures along the edges of a design reach from side to side on wider slides, and stay at their edge', () => {
  const [width, height, wide] = [9_144_000, 6_858_000, 12_192_000];
  const builder = PptxBuilder.fromBuffer(slideFile(['']));
  const layout = '/ppt/slideLayouts/slideLayout1.xml';
  const place = /y="(-?\d+)"\/><a:ext cx="(\d+)" cy="(\d+)"\/><\/a:xfrm><\/p:spPr><\/p:pic>/;
  const resized = (y: number, cy: number) => {
    // Each call leaves the deck wide, so the narrow size is set again before a new picture
    // replaces the last one.
    resizeSlides(builder, { widthEmu: width, heightEmu: height });
    const plain = builder.getPartXml(layout)!.replace(/<p:pic>.*<\/p:pic>/, '');
    const picture = `<p:pic><p:spPr><a:xfrm><a:off x="0" y="${y}"/><a:ext cx="${width}" cy="${cy}"/></a:xfrm></p:spPr></p:pic>`;
    builder.setPartXml(layout, plain.replace('</p:spTree>', `${picture}</p:spTree>`));
    resizeSlides(builder, { widthEmu: wide, heightEmu: height });
    return place.exec(builder.getPartXml(layout)!)!.slice(1).map(Number);
  };
  // A quarter of the slide's height, 1714500, divides thin bands from photos. Both heights grow by
  // 4/3, to 1200000 and 4000000.
  const [band, photo] = [900_000, 3_000_000];
  assert.deepEqual(resized(0, band), [0, wide, 1_200_000]);
  assert.deepEqual(resized(height - band, band), [height - 1_200_000, wide, 1_200_000]);
  // What is beside a photo isn't covered.
  assert.deepEqual(resized(0, photo), [-1_000_000, wide, 4_000_000]);
  // The photo's top stays at 3858000, where the content above it ends, and its lower 1000000 EMU
  // run over the bottom edge.
  assert.deepEqual(resized(height - photo, photo), [height - photo, wide, 4_000_000]);
});
