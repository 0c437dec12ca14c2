import assert from 'node:assert/strict';
import { test } from 'node:test';
import { toBase64 } from '#core/bytes/base64.ts';
import type { DeckOperation } from '#pptx/edit/batch/operation-kinds.ts';
import { applyPptxEdits } from '#pptx/editor/apply-edits.ts';
import { parsePptx } from '#pptx/reading/parse-pptx.ts';
import { LazyPartMap } from '#pptx/stored/package/lazy-part-map.ts';
import { getPartXml } from '#pptx/stored/package/part-map.ts';
import { slideFile } from '#test-support/office-file.ts';

const stamp = { at: new Date(0) };
const edited = (file: Uint8Array, operation: DeckOperation) =>
  applyPptxEdits(file, [operation] as never, { stamp });

/** A picture's first bytes, which tell its size. */
const png = (width: number, height: number) => {
  const bytes = new Uint8Array(33);
  bytes.set([0x89, 0x50, 0x4e, 0x47, 0x0d, 0x0a, 0x1a, 0x0a, 0, 0, 0, 13, 0x49, 0x48, 0x44, 0x52]);
  const view = new DataView(bytes.buffer);
  view.setUint32(16, width);
  view.setUint32(20, height);
  return toBase64(bytes);
};
const workbook = (text: string) => toBase64(new TextEncoder().encode(`PK\x03\x04${text}`));

const slide = '/ppt/slides/slide1.xml';
const parts = (file: Uint8Array) => new LazyPartMap(file);
const stored = (file: Uint8Array, folder: string) =>
  [...parts(file).keys()].filter(name => name.startsWith(`/ppt/${folder}/`));

test('a worksheet comes back edited, with its picture, and its frame grows with the cells', async () => {
  const { bytes: file } = await edited(slideFile(['']), {
    type: 'worksheet.insert',
    slideIndex: 0,
    worksheet: {
      workbook: workbook('one'),
      preview: png(30, 20),
      width: 100,
      height: 40,
      left: 10,
      top: 20,
      scale: 2,
    },
  });
  const [shape] = parsePptx(file, {}).slides[0]!.shapes;
  assert.deepEqual([shape!.ole?.progId, shape!.width, shape!.height], ['Excel.Sheet.12', 200, 80]);
  const { bytes: after } = await edited(file, {
    type: 'worksheet.replace',
    slideIndex: 0,
    frameId: String(shape!.id),
    workbook: workbook('two'),
    preview: png(30, 40),
    width: 100,
    height: 80,
  });
  const [grown] = parsePptx(after, {}).slides[0]!.shapes;
  assert.deepEqual([grown!.left, grown!.width, grown!.height], [10, 200, 160]);
  const kept = new TextDecoder().decode(parts(after).get(grown!.ole!.partPath!)!);
  assert.match(kept, /two$/);
  // Nothing stays of the workbook and the picture before.
  assert.deepEqual([stored(after, 'embeddings').length, stored(after, 'media').length], [1, 1]);
});

const links = (entries: string) =>
  `<Relationships xmlns="http://schemas.openxmlformats.org/package/2006/relationships">${entries}</Relationships>`;
const link = (id: string, type: string, target: string) =>
  `<Relationship Id="${id}" Type="http://schemas.openxmlformats.org/officeDocument/2006/relationships/${type}" Target="${target}"/>`;

const otherShape = '<v:shape id="_x0000_s2"><v:imagedata o:relid="rId2" o:title=""/></v:shape>';
const olderSlide = (program: string, others = otherShape) =>
  slideFile(
    [
      `<p:graphicFrame><p:nvGraphicFramePr><p:cNvPr id="9" name="Sheet"/><p:cNvGraphicFramePr/><p:nvPr/></p:nvGraphicFramePr><p:xfrm><a:off x="0" y="0"/><a:ext cx="952500" cy="952500"/></p:xfrm><a:graphic><a:graphicData uri="http://schemas.openxmlformats.org/presentationml/2006/ole"><p:oleObj spid="_x0000_s1" name="Worksheet" r:id="rId6" imgW="952500" imgH="952500" progId="${program}"><p:embed/></p:oleObj></a:graphicData></a:graphic></p:graphicFrame>`,
    ],
    {
      'ppt/embeddings/book.xlsx': 'PK old',
      'ppt/media/old.png': 'x',
      'ppt/drawings/vmlDrawing1.vml': `<xml xmlns:v="urn:schemas-microsoft-com:vml" xmlns:o="urn:schemas-microsoft-com:office:office"><v:shape id="_x0000_s1"><v:imagedata o:relid="rId1" o:title=""/></v:shape>${others}</xml>`,
      'ppt/drawings/_rels/vmlDrawing1.vml.rels': links(
        link('rId1', 'image', '../media/old.png') + link('rId2', 'image', '../media/old.png'),
      ),
      'ppt/slides/_rels/slide1.xml.rels': links(
        link('rId1', 'slideLayout', '../slideLayouts/slideLayout1.xml') +
          link('rId5', 'vmlDrawing', '../drawings/vmlDrawing1.vml') +
          link('rId6', 'package', '../embeddings/book.xlsx'),
      ),
    },
  );
const replace = {
  type: 'worksheet.replace',
  slideIndex: 0,
  frameId: '9',
  workbook: workbook('new'),
  preview: png(10, 10),
  width: 100,
  height: 100,
} as const;

test('older files show the new picture in their older drawing, too', async () => {
  const { bytes } = await edited(olderSlide('Excel.Sheet.12'), replace);
  const drawing = getPartXml(parts(bytes), '/ppt/drawings/vmlDrawing1.vml')!;
  const drawn = getPartXml(parts(bytes), '/ppt/drawings/_rels/vmlDrawing1.vml.rels')!;
  const [, shown] = /_s1"><v:imagedata o:relid="(\w+)"/.exec(drawing)!;
  assert.match(drawn, new RegExp(`Id="${shown}"[^>]*image\\d*\\.png|image\\d*\\.png"[^>]*Id="${shown}"`));
  assert.match(drawing, /_s2"><v:imagedata o:relid="rId2"/);
  const text = getPartXml(parts(bytes), slide)!;
  assert.match(text, /<mc:Choice[^>]*Requires="v"><p:oleObj spid="_x0000_s1"[^>]*><p:embed\/><\/p:oleObj>/);
  assert.match(text, /<mc:Fallback><p:oleObj name="Worksheet"[^>]*><p:embed\/><p:pic>/);
});

test('a copy on another slide takes the picture out of the older drawing', async () => {
  const { bytes } = await applyPptxEdits(
    olderSlide('Package'),
    [
      { type: 'deck.insertSlide', slideIndex: 0, insertIndex: 1, layoutIndex: 0 },
      { type: 'shape.clone', slideIndex: 1, source: { slideIndex: 0 }, sourceShapeId: '9' },
      { type: 'deck.deleteSlides', slideIndex: 0, deletedSlideIndexes: [0] },
    ],
    { stamp },
  );
  const [copy] = parsePptx(bytes).slides[0]!.shapes;
  assert.deepEqual([copy!.imageData, copy!.ole?.progId], [btoa('x'), 'Package']);
  assert.doesNotMatch(getPartXml(parts(bytes), parsePptx(bytes).slides[0]!.partPath)!, /spid/);
});

test('a deleted object leaves the older drawing, which goes with its last one', async () => {
  const cases: readonly [others: string | undefined, left: readonly string[][]][] = [
    [
      undefined,
      [['/ppt/drawings/vmlDrawing1.vml', '/ppt/drawings/_rels/vmlDrawing1.vml.rels'], ['/ppt/media/old.png']],
    ],
    ['', [[], []]],
  ];
  for (const [others, left] of cases) {
    const remove = { type: 'shape.delete', slideIndex: 0, shapeId: '9' } as const;
    const { bytes } = await edited(olderSlide('Package', others), remove);
    assert.deepEqual([stored(bytes, 'drawings'), stored(bytes, 'media')], left);
    const drawing = getPartXml(parts(bytes), '/ppt/drawings/vmlDrawing1.vml') ?? '';
    assert.doesNotMatch(drawing, /_s1/);
  }
});

test('objects of other programs keep what they hold', async () => {
  const { leftOut } = await edited(olderSlide('Package'), replace).catch(error => ({ leftOut: [error] }));
  assert.match(String(leftOut[0]?.message ?? JSON.stringify(leftOut)), /embedded Excel worksheet/);
});

test('cells of a file on a slide keep its address, and get a new picture', async () => {
  const content = { preview: png(30, 20), width: 100, height: 40 };
  const labels = (first: string) => ({ first, last: 'All', end: '' });
  const { bytes: file } = await edited(slideFile(['']), {
    type: 'worksheet.insert',
    slideIndex: 0,
    worksheet: { ...content, labels: labels('a'), link: 'Sums.xlsx!One!R1C1:R2C2', left: 0, top: 0 },
  });
  const linked = (bytes: Uint8Array) => parsePptx(bytes, {}).slides[0]!.shapes[0]!;
  const { id, oleLink } = linked(file);
  assert.deepEqual(
    [oleLink?.relative, oleLink?.item, oleLink?.autoUpdate, oleLink?.labels],
    ['Sums.xlsx', 'One!R1C1:R2C2', true, labels('a')],
  );
  const { bytes: after } = await edited(file, {
    type: 'worksheet.replace',
    slideIndex: 0,
    frameId: String(id),
    ...content,
    height: 80,
    labels: labels('"b"'),
    link: 'Other.xlsx!One!R1C1:R2C2',
  });
  assert.deepEqual(linked(after).oleLink?.labels, labels('"b"'));
  assert.deepEqual([linked(after).oleLink?.relative, linked(after).height], ['Other.xlsx', 80]);
  const slideWidth = parsePptx(after, {}).dimensions.width;
  const { bytes: wide } = await edited(after, {
    type: 'worksheet.replace',
    slideIndex: 0,
    frameId: String(id),
    ...content,
    width: 2 * slideWidth,
    link: 'Other.xlsx!One!R1C1:R2C2',
  });
  assert.deepEqual([linked(wide).width, linked(wide).height], [slideWidth, 20]);
  assert.deepEqual(stored(after, 'embeddings'), []);
});
