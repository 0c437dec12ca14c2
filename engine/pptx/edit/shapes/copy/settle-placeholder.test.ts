import assert from 'node:assert/strict';
import { test } from 'node:test';
import { PptxBuilder } from '#pptx/building/pptx-builder.ts';
import { runBatch } from '#pptx/edit/batch/run-batch.ts';
import { parsePptx } from '#pptx/reading/parse-pptx.ts';
import { slideFile, slideNamespaces } from '#test-support/office-file.ts';

const title = (id: number, text: string, properties = '', list = '') =>
  `<p:sp><p:nvSpPr><p:cNvPr id="${id}" name="Title ${id}"/><p:cNvSpPr><a:spLocks noGrp="1"/></p:cNvSpPr><p:nvPr><p:ph type="title"/></p:nvPr></p:nvSpPr><p:spPr>${properties}</p:spPr><p:txBody><a:bodyPr/><a:lstStyle>${list}</a:lstStyle><a:p>${text && `<a:r><a:rPr lang="en-US"/><a:t>${text}</a:t></a:r>`}</a:p></p:txBody></p:sp>`;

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
  const [one, box] = ['One PLACEHOLDER 100 200 center true 44', 'One TEXT_BOX 100 200 center true 44'];
  assert.deepEqual(seen, [[one, box], [one], [one.replace('One', 'Three'), box]]);
});
