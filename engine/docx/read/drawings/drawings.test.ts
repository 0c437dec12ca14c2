/*
 * Checks how drawings get from WordprocessingML into the document model and from there into
 * painting primitives. The first tests call the placement functions directly with small numbers or
 * XML fragments. The later ones build markup with the string helpers, wrap it in a one-paragraph
 * Word file, parse that, and inspect the images, text boxes, runs and diagnostics that come out.
 * The painting and diagram tests go one step further and hand a parsed image to the painter with a
 * simple text measurer. Sizes in the markup are mostly in EMU, at 12700 to a point, so the
 * expected numbers are in points.
 */
import assert from 'node:assert/strict';
import { test } from 'node:test';
import { parseXmlText } from '#core/xml/parse.ts';
import type { WordDocumentModel } from '#docx/model/document.ts';
import { parseDocx } from '#docx/read/open-document.ts';
import { pictureUri } from '#painting/pictures/named-pictures.ts';
import { relationships, wordFile } from '#test-support/office-file.ts';
import { drawingPrimitives } from './drawing-primitives.ts';
import { anchorAlignment, percentAnchorOffset, relativeAnchorSize } from './placement/anchors.ts';
import { inGroupTransforms } from './placement/group-turns.ts';
import { alignedAnchorOffset, relativeSizeExtent } from './placement/margin-areas.ts';
import { anchorWrapGeometry } from './placement/wraps.ts';

/**
 * In points. The margins leave a text width of 612 - 72 - 72 = 468, on which the expected offsets
 * below rest.
 */
const page = { width: 612, height: 792, left: 72, right: 72, top: 72, bottom: 72, header: 36, footer: 36 };

test('aligned drawings stand in the free room of their reference', () => {
  // Each case gives the alignment, the reference, whether the page is even, and the offset for a
  // drawing 100 wide. Right in the margin box is 468 - 100 = 368, and centred is half of that. On
  // an even page the inside is the right edge, so 612 - 100 = 512. Centred in a right margin of 72
  // the drawing sticks out on both sides: (72 - 100) / 2 = -14. A character reference has no known
  // room, hence undefined.
  const cases: [string, string, boolean, number | undefined][] = [
    ['right', 'margin', false, 368],
    ['center', 'margin', false, 184],
    ['inside', 'page', true, 512],
    ['outside', 'page', true, 0],
    ['right', 'column', false, 368],
    ['right', 'character', false, undefined],
    ['center', 'rightMargin', false, -14],
  ];
  for (const [align, from, even, offset] of cases) {
    assert.equal(
      alignedAnchorOffset(align, from, 'horizontal', 100, page, 1, even),
      offset,
      `${align} ${from}`,
    );
  }
  // With 2 in place of 1 for the argument after the page, a column reference gives no offset,
  // though the same call gave 368 above.
  assert.equal(alignedAnchorOffset('right', 'column', 'horizontal', 100, page, 2), undefined);
  // The left margin is widened to 90 so that the result can't be mistaken for the right margin,
  // which stays 72.
  assert.equal(relativeSizeExtent('leftMargin', 'horizontal', { ...page, left: 90 }), 90);
});

test('anchors are read with their percentages, sizes and wraps', () => {
  const anchor = (content: string, attributes = '') =>
    parseXmlText(`<anchor ${attributes}>${content}</anchor>`);
  // The percentage stands in a Choice, where newer files keep it, and 25000 of 100000 is a share
  // of 0.25. A column reference yields undefined, because shares are taken of the page or its
  // margin box alone.
  const percent = (from: string) =>
    percentAnchorOffset(
      anchor(
        `<AlternateContent><Choice><positionH relativeFrom="${from}"><pctPosHOffset>25000</pctPosHOffset></positionH></Choice></AlternateContent>`,
      ),
      'positionH',
    );
  assert.deepEqual([percent('page'), percent('column')], [{ from: 'page', share: 0.25 }, undefined]);
  const aligned = (value: string) =>
    anchorAlignment(parseXmlText(`<p><align>${value}</align></p>`), undefined);
  // Spaces around the value are trimmed, while an unknown word leaves the key out altogether
  // instead of setting it to undefined; deepEqual in strict mode tells these apart.
  assert.deepEqual([aligned(' center '), aligned('centre')], [{ horizontalAlign: 'center' }, {}]);
  assert.equal(relativeAnchorSize(anchor('<sizeRelH><pctWidth>0</pctWidth></sizeRelH>')), undefined);
  // The side comes from wrapSquare although wrapTight stands before it. A distT of 12700 EMU is 1
  // point, and neither effectExtent value shows up in the expected distances.
  assert.deepEqual(
    anchorWrapGeometry(
      anchor('<effectExtent l="-5" r="12700"/><wrapTight/><wrapSquare wrapText="left"/>', 'distT="12700"'),
    ),
    { wrapText: 'left', wrapDistance: { top: 1, right: 0, bottom: 0, left: 0 } },
  );
});

test('members of turned groups are placed as they are seen', () => {
  // The member's centre is (10, 5). Mirrored about x = 50 it is (90, 5), and a quarter turn
  // clockwise about (50, 50) takes it to (95, 90). Its frame keeps the size 20 by 10, so its
  // corner is at (85, 85). The mirroring also reverses the member's own turn: 90 - 30 = 60.
  const turned = inGroupTransforms(
    [{ center: [50, 50], rotation: 90, flipH: true, flipV: false }],
    [0, 0, 20, 10],
    { rotation: 30, flipH: false, flipV: false },
  );
  assert.deepEqual([turned.rotation, turned.flipH], [60, true]);
  assert.deepEqual(turned.frame.map(Math.round), [85, 85, 20, 10]);
});

/**
 * Declared once on the paragraph, so that the fragments below can use the prefixes freely. The
 * Requires attribute of a Choice names such prefixes, so wps must be bound here for the test of
 * alternate content.
 */
const spaces =
  'xmlns:wp="wp" xmlns:a="a" xmlns:pic="pic" xmlns:v="v" xmlns:wps="http://schemas.microsoft.com/office/word/2010/wordprocessingShape" xmlns:wpg="http://schemas.microsoft.com/office/word/2010/wordprocessingGroup" xmlns:mc="http://schemas.openxmlformats.org/markup-compatibility/2006"';
/**
 * Four bytes are enough, as a PNG is passed on as stored and is not decoded while reading. The
 * same bytes serve as the EMF part, where they can't be converted.
 */
const png = new Uint8Array([0x89, 0x50, 0x4e, 0x47]);
/**
 * Parses a document of one paragraph that holds the given runs. The relationship ids that
 * fragments may use are pic, emf and top; any other id, such as gone, leads nowhere.
 */
const read = (runs: string): WordDocumentModel =>
  parseDocx(
    wordFile(`<w:p ${spaces}>${runs}</w:p>`, {
      'word/_rels/document.xml.rels': relationships({
        pic: ['image', 'media/a.png'],
        emf: ['image', 'media/b.emf'],
        top: ['hyperlink', '#top'],
      }),
      'word/media/a.png': png,
      'word/media/b.emf': png,
    }),
  );

const xfrm = (x: number, y: number, cx: number, cy: number, more = '') =>
  `<a:xfrm ${more}><a:off x="${x}" y="${y}"/><a:ext cx="${cx}" cy="${cy}"/></a:xfrm>`;
const picture = (id = 'pic', properties = '') =>
  `<pic:pic><pic:blipFill><a:blip r:embed="${id}"/></pic:blipFill><pic:spPr>${properties}<a:prstGeom prst="rect"/></pic:spPr></pic:pic>`;
/**
 * The scheme colour needs the theme to become a real colour, and the left inset of 0 shows up
 * later as the text box's margin.
 */
const shape = (content: string, properties = '') =>
  `<wps:wsp><wps:spPr>${properties}<a:prstGeom prst="ellipse"/><a:solidFill><a:schemeClr val="accent1"/></a:solidFill></wps:spPr>${content}<wps:bodyPr lIns="0"/></wps:wsp>`;
const box = (text: string, attributes = '') =>
  `<wps:txbx ${attributes}><w:txbxContent><w:p><w:r><w:t>${text}</w:t></w:r></w:p></w:txbxContent></wps:txbx>`;
/**
 * The extent is 100 by 50 points. Each drawing carries the id 5, so two of them in one document
 * also test how equal ids are told apart.
 */
const drawing = (kind: 'inline' | 'anchor', content: string) =>
  `<w:drawing><wp:${kind}><wp:extent cx="1270000" cy="635000"/><wp:docPr id="5"/><a:graphic><a:graphicData>${content}</a:graphicData></a:graphic></wp:${kind}></w:drawing>`;
/**
 * The group's own space is 200 by 100 units and is shown in a drawing of 100 by 50 points, so one
 * unit of a member is half a point.
 */
const group = (members: string) =>
  `<wpg:wgp><wpg:grpSpPr>${xfrm(0, 0, 200, 100)}</wpg:grpSpPr>${members}</wpg:wgp>`;

test('pictures, shapes, text boxes and groups are in the model', () => {
  const inline = read(`<w:r>${drawing('inline', picture())}${drawing('anchor', picture())}</w:r>`);
  const [block] = inline.blocks;
  assert(block?.kind === 'paragraph');
  // Compares identity: the run and the model's image list must hold the very same object.
  assert.equal(block.runs[0]?.inlineImage, inline.images[0]);
  assert.equal(pictureUri(inline.images[0]!.dataUri), 'data:image/png;base64,iVBORw==');
  // The second drawing repeats the id 5 and gets the suffix ~2, which keeps object ids unique
  // within the part.
  assert.deepEqual(
    inline.images.map(each => [each.inline, each.width, each.height, each.source.objectId]),
    [
      [true, 100, 50, 'word/document.xml#drawing:5'],
      [false, 100, 50, 'word/document.xml#drawing:5~2'],
    ],
  );

  const shapes = read(
    `<w:r>${drawing('inline', shape(box('in', 'id="3"')))}${drawing('anchor', shape(''))}</w:r>`,
  );
  const [textBox] = shapes.textBoxes;
  assert.equal(textBox?.paragraphs[0]?.runs[0]?.text, 'in');
  // The box has an id but no sequence number, which reads as the first link of a chain, seq 0.
  assert.deepEqual([textBox?.chain, textBox?.margin.left], [{ id: '3', seq: 0 }, 0]);
  const [paragraph] = shapes.blocks;
  assert(paragraph?.kind === 'paragraph');
  // An inline text box takes its room in the line through an image in the run, tied to the box by
  // this id.
  assert.equal(paragraph.runs[0]?.inlineImage?.textBoxId, textBox?.inlineId);
  const drawn = shapes.images.find(each => each.shape);
  // No theme part is among the parts listed here, and accent1 still resolves to a colour.
  assert.deepEqual(drawn?.paint?.fill, { type: 'solid', color: '#4472C4' });

  // Angles are in 60000ths of a degree, so 5400000 is 90 degrees.
  const members = `${picture('pic', xfrm(0, 0, 100, 50, 'rot="5400000"'))}${shape(box('b'), xfrm(100, 50, 100, 50))}`;
  const grouped = read(`<w:r>${drawing('inline', group(members))}</w:r>`);
  // The picture becomes a floating member with its order in the group. The second image has no
  // pixels: it stands in the line and keeps the room of the whole group.
  assert.deepEqual(
    grouped.images.map(each => [each.inline, each.wrap, Boolean(each.dataUri), each.groupOrder]),
    [
      [false, 'none', true, 0],
      [true, undefined, false, undefined],
    ],
  );
  assert.equal(grouped.images[0]?.inlineGroup, grouped.images[1]?.textBoxId);
  assert.equal(grouped.images[0]?.memberFrame?.rotation, 90);
  // The box is the second member, so its index is 1, and its x of 100 units is 100 * 100 / 200 =
  // 50 points.
  assert.deepEqual([grouped.textBoxes[0]?.groupMember, grouped.textBoxes[0]?.memberFrame?.x], [1, 50]);
});

test('a picture may lead to a place in the text', () => {
  // The link hangs on docPr, so the empty element from the helper is swapped for one that has a
  // child. Its target #top is read as an anchor without the hash.
  const linked = drawing('inline', picture()).replace(
    '<wp:docPr id="5"/>',
    '<wp:docPr id="5"><a:hlinkClick r:id="top"/></wp:docPr>',
  );
  assert.deepEqual(read(`<w:r>${linked}</w:r>`).images[0]?.hyperlink, { anchor: 'top' });
});

test('the version that can be drawn is read, and the rest reported', () => {
  // The new shape and the old VML shape hold different texts, so the text that comes out tells
  // which branch was read.
  const alternate = (requires: string) =>
    `<w:r><mc:AlternateContent><mc:Choice Requires="${requires}">${drawing('anchor', shape(box('new')))}</mc:Choice><mc:Fallback><w:pict><v:rect style="position:absolute;width:10pt;height:20pt"><v:textbox><w:txbxContent><w:p><w:r><w:t>old</w:t></w:r></w:p></w:txbxContent></v:textbox></v:rect></w:pict></mc:Fallback></mc:AlternateContent></w:r>`;
  const text = (requires: string) =>
    read(alternate(requires)).textBoxes.map(each => each.paragraphs[0]?.runs[0]?.text);
  // A Choice counts only if all that it requires is understood. One unknown prefix beside wps is
  // enough for the fallback, and so is an empty list.
  assert.deepEqual([text('wps'), text('wps w14'), text('')], [['new'], ['old'], ['old']]);

  // One picture can't be converted and the other has no relationship; both are reported. The
  // inline one still takes its 100 by 50 points in the line, while the anchored one leaves no run
  // behind.
  const failed = read(`<w:r>${drawing('inline', picture('emf'))}${drawing('anchor', picture('gone'))}</w:r>`);
  assert.equal(failed.diagnostics.length, 2);
  const [block] = failed.blocks;
  assert(block?.kind === 'paragraph');
  assert.deepEqual(
    [block.runs.length, block.runs[0]?.advance, block.unrenderedInlineDrawingHeight],
    [1, 100, 50],
  );
});

test('drawings are painted where layout places them', () => {
  // Every character is 5 wide whatever its font, so the tests don't depend on installed fonts.
  const measure = { measure: (text: string) => text.length * 5, fontMetrics: () => undefined };
  const line = '<a:ln w="25400"><a:solidFill><a:srgbClr val="FF0000"/></a:solidFill></a:ln>';
  const model = read(`<w:r>${drawing('anchor', picture('pic', line))}${drawing('anchor', shape(''))}</w:r>`);
  const paint = (at: number) =>
    drawingPrimitives(model.images[at]!, 10, 20, { package: model.package, measure });
  const [image, border] = paint(0);
  assert.deepEqual([image?.kind, border?.kind], ['image', 'path']);
  assert(image?.kind === 'image' && border?.kind === 'path');
  // The line is 25400 EMU, or 2 points, wide and lies outside the picture. Its middle is thus 1
  // point out: x is 10 - 1 = 9 and the width 100 + 2 = 102.
  assert.deepEqual([image.x, image.y, image.width, border.x, border.width], [10, 20, 100, 9, 102]);
  const [ellipse] = paint(1);
  assert(ellipse?.kind === 'path');
  assert.equal(ellipse.fill?.toLowerCase(), '#4472c4');
});

test('round dots run around a picture the other way, the first of them a dot’s width before the end of a gap', () => {
  const measure = { measure: (text: string) => text.length * 5, fontMetrics: () => undefined };
  const border = (cap: string) => {
    const line = `<a:ln w="25400" cap="${cap}"><a:solidFill><a:srgbClr val="FF0000"/></a:solidFill><a:prstDash val="dot"/></a:ln>`;
    const model = read(`<w:r>${drawing('anchor', picture('pic', line))}</w:r>`);
    const drawn = drawingPrimitives(model.images[0]!, 0, 0, { package: model.package, measure });
    const [ring] = drawn.filter(item => item.kind === 'path');
    return ring!;
  };
  const [round, flat] = [border('rnd'), border('flat')];
  const period = round.dash!.reduce((sum, length) => sum + length, 0);
  // The 2 taken from the period is the line's width, which is also the width of a dot. Flat dashes
  // start at the corner and need no offset.
  assert.deepEqual([round.dashOffset, flat.dashOffset], [period - 2, undefined]);
  // Twice the signed area of the path's corners, by the shoelace formula; the modulo joins the
  // last corner to the first. With y pointing down, a positive sum means clockwise: the unit
  // square taken right, down, left gives 2. The closing Z has no point and would add a false
  // corner at 0, 0.
  const turn = (corners: typeof round.commands) =>
    corners
      .filter(([name]) => name !== 'Z')
      .reduce((sum, [, x = 0, y = 0], at, all) => {
        const [, u = 0, v = 0] = all[(at + 1) % all.length]!;
        return sum + x * v - u * y;
      }, 0);
  assert.ok(turn(round.commands) < 0 && turn(flat.commands) > 0);
});

test('a diagram shows its saved drawing, each text in its own rectangle', () => {
  const measure = { measure: (text: string) => text.length * 5, fontMetrics: () => undefined };
  const text = '<dsp:txBody><a:bodyPr/><a:p><a:r><a:rPr sz="1200"/><a:t>Item</a:t></a:r></a:p></dsp:txBody>';
  // The shape starts 1 point from the left and is 50 points square. Its text has a rectangle of
  // its own, 40 by 20 points at (20, 20), so the two can be told apart when painted.
  const saved = `<dsp:drawing xmlns:dsp="dsp" xmlns:a="a"><dsp:spTree><dsp:sp modelId="p1"><dsp:spPr>${xfrm(12700, 0, 635000, 635000)}<a:prstGeom prst="rect"/><a:solidFill><a:srgbClr val="00FF00"/></a:solidFill></dsp:spPr>${text}<dsp:txXfrm><a:off x="254000" y="254000"/><a:ext cx="508000" cy="254000"/></dsp:txXfrm></dsp:sp></dsp:spTree></dsp:drawing>`;
  // The shape p1 presents two points, and both its presAssocID and the connection with the lower
  // destOrd lead to i2. The extension at the end names the relationship of the saved drawing.
  const data =
    '<dgm:dataModel xmlns:dgm="dgm" xmlns:dsp="dsp"><dgm:ptLst><dgm:pt modelId="i1"/><dgm:pt modelId="i2"/><dgm:pt modelId="p1" type="pres"><dgm:prSet presAssocID="i2"><dgm:hierBranch/></dgm:prSet></dgm:pt></dgm:ptLst><dgm:cxn type="presOf" srcId="i1" destId="p1" destOrd="1"/><dgm:cxn type="presOf" srcId="i2" destId="p1" destOrd="0"/><dsp:dataModelExt relId="drawing"/></dgm:dataModel>';
  const ids = '<dgm:relIds xmlns:dgm="dgm" r:dm="data"/>';
  const model = parseDocx(
    wordFile(`<w:p ${spaces}><w:r>${drawing('inline', ids)}</w:r></w:p>`, {
      'word/_rels/document.xml.rels': relationships({
        data: ['diagramData', 'd.xml'],
        drawing: ['x/diagramDrawing', 's.xml'],
      }),
      'word/d.xml': data,
      'word/s.xml': saved,
    }),
  );
  const [diagram] = model.images;
  assert(diagram?.graphic?.kind === 'diagram');
  // The hierBranch element has no value and reads as std. The frame is that of the saved shape in
  // points, relative to the diagram.
  assert.deepEqual(diagram.graphic.points, [
    { pointId: 'i2', branch: 'std', x: 1, y: 0, width: 50, height: 50 },
  ]);
  const drawn = drawingPrimitives(diagram, 100, 200, { package: model.package, measure });
  const [back, label] = [drawn.find(each => each.kind === 'path'), drawn.find(each => each.kind === 'text')];
  assert(back?.kind === 'path' && label?.kind === 'text');
  // Painting at (100, 200) moves the shape by its own offset of 1 point to 101.
  assert.deepEqual([back.x, back.y, label.text], [101, 200, 'Item']);
  // The label must fall in the text's rectangle, which starts at 100 + 20 and reaches from 200 +
  // 20 down to 240, and not merely in the shape.
  assert(label.x >= 120 && label.y > 220 && label.y < 240);
});

test('a diagram without a saved drawing is laid out from its own parts', () => {
  const measure = { measure: (text: string) => text.length * 5, fontMetrics: () => undefined };
  // The layout part is named as well, since there is no saved drawing to show and the shapes must
  // be worked out from data and layout.
  const ids = '<dgm:relIds xmlns:dgm="dgm" r:dm="data" r:lo="layout"/>';
  const model = parseDocx(
    wordFile(`<w:p ${spaces}><w:r>${drawing('inline', ids)}</w:r></w:p>`, {
      'word/_rels/document.xml.rels': relationships({
        data: ['diagramData', 'd.xml'],
        layout: ['diagramLayout', 'l.xml'],
      }),
      'word/d.xml':
        '<dgm:dataModel xmlns:dgm="d"><dgm:pt modelId="0" type="doc"/><dgm:pt modelId="1"><dgm:spPr><a:solidFill xmlns:a="a"><a:srgbClr val="00FF00"/></a:solidFill></dgm:spPr></dgm:pt><dgm:cxn srcId="0" destId="1"/></dgm:dataModel>',
      'word/l.xml':
        '<dgm:layoutDef xmlns:dgm="d"><dgm:layoutNode name="all"><dgm:alg type="lin"/><dgm:forEach axis="ch" ptType="node"><dgm:layoutNode name="box"><dgm:alg type="tx"/><dgm:shape type="rect"/><dgm:presOf axis="self"/></dgm:layoutNode></dgm:forEach></dgm:layoutNode></dgm:layoutDef>',
    }),
  );
  const [diagram] = model.images;
  assert(diagram?.graphic?.kind === 'diagram');
  const [drawn] = drawingPrimitives(diagram, 100, 200, { package: model.package, measure });
  assert(drawn?.kind === 'path');
  // The document point has a single child, so the linear layout makes one box, and that takes the
  // full width from the diagram's left edge.
  assert.deepEqual([drawn.x, drawn.y, drawn.width], [100, 200, diagram.width]);
});
