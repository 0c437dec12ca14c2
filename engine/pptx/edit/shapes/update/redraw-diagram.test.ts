/*
 * Checks that a new size for a diagram's frame, or for a group around it, reaches the saved
 * drawing too. Each case builds a deck in memory, resizes it through runBatch and compares what
 * parsePptx reads before and after. The deck has no layout part for its diagram, so the drawing is
 * scaled and not laid out anew.
 */
import assert from 'node:assert/strict';
import { test } from 'node:test';
import { PptxBuilder } from '#pptx/building/pptx-builder.ts';
import { runBatch } from '#pptx/edit/batch/run-batch.ts';
import { parsePptx } from '#pptx/reading/parse-pptx.ts';
import { relationships, slideFile } from '#test-support/office-file.ts';

const point = (id: number, type = 'node') =>
  `<dgm:pt modelId="{${id}}" type="${type}"><dgm:t><a:p><a:r><a:t>${id}</a:t></a:r></a:p></dgm:t></dgm:pt>`;
const data = `<dgm:dataModel xmlns:dgm="d" xmlns:a="a"><dgm:ptLst>${point(0, 'doc')}${point(1)}${point(2)}</dgm:ptLst></dgm:dataModel>`;
/**
 * At 9525 EMU to the pixel each box is 100 wide and 200 high, so two side by side fill a square of
 * 200.
 */
const box = (id: number, x: number) =>
  `<dsp:sp modelId="{${id}}"><dsp:nvSpPr><dsp:cNvPr id="0" name=""/><dsp:cNvSpPr/></dsp:nvSpPr><dsp:spPr><a:xfrm><a:off x="${x}" y="0"/><a:ext cx="952500" cy="1905000"/></a:xfrm></dsp:spPr><dsp:txBody><a:bodyPr lIns="38100"/><a:p><a:r><a:rPr sz="2000"/><a:t>${id}</a:t></a:r></a:p></dsp:txBody></dsp:sp>`;

/**
 * The size is in the units around the frame: inside the group below, 952500 is seen as 1905000,
 * the same as the frame that stands alone.
 */
const frame = (size: number) =>
  `<p:graphicFrame><p:nvGraphicFramePr><p:cNvPr id="5" name="D"/><p:cNvGraphicFramePr/><p:nvPr/></p:nvGraphicFramePr><p:xfrm><a:off x="0" y="0"/><a:ext cx="${size}" cy="${size}"/></p:xfrm><a:graphic><a:graphicData uri="diagram"><dgm:relIds xmlns:dgm="d" r:dm="rId2"/></a:graphicData></a:graphic></p:graphicFrame>`;
/** All in it is seen at twice its size. */
const group = `<p:grpSp><p:nvGrpSpPr><p:cNvPr id="4" name="G"/><p:cNvGrpSpPr/><p:nvPr/></p:nvGrpSpPr><p:grpSpPr><a:xfrm><a:off x="0" y="0"/><a:ext cx="1905000" cy="1905000"/><a:chOff x="0" y="0"/><a:chExt cx="952500" cy="952500"/></a:xfrm></p:grpSpPr>${frame(952500)}</p:grpSp>`;

test('a diagram that gets another size, alone or with its group, is drawn anew with the looks that it had', () => {
  for (const [content, shapeId] of [
    [frame(1905000), '5'],
    [group, '4'],
  ] as const) {
    const builder = PptxBuilder.fromBuffer(
      slideFile([content], {
        'ppt/slides/_rels/slide1.xml.rels': relationships({
          rId1: ['slideLayout', '../slideLayouts/slideLayout1.xml'],
          rId2: ['diagramData', '../diagrams/data1.xml'],
          rId3: ['diagramDrawing', '../diagrams/drawing1.xml'],
        }),
        'ppt/diagrams/data1.xml': data,
        'ppt/diagrams/drawing1.xml': `<dsp:drawing xmlns:dsp="s" xmlns:a="http://schemas.openxmlformats.org/drawingml/2006/main"><dsp:spTree>${box(1, 0)}${box(2, 952500)}</dsp:spTree></dsp:drawing>`,
      }),
    );
    // The diagram's two boxes come last; what the reader gives before them is cut off.
    const drawn = () => parsePptx(builder.parts).slides[0]!.shapes.slice(-2);
    const boxes = () => drawn().map(shape => [shape.left, shape.top, shape.width, shape.height]);
    assert.deepEqual(boxes(), [
      [0, 0, 100, 200],
      [100, 0, 100, 200],
    ]);
    runBatch(builder, [
      { type: 'shape.update', slideIndex: 0, shapeId, updates: { width: 400, height: 100 } },
    ]);
    // The frame went from 200 by 200 to 400 by 100, which is twice as wide and half as high: the
    // second box moves from 100 to 200 and measures 200 by 100.
    assert.deepEqual(boxes(), [
      [0, 0, 200, 100],
      [200, 0, 200, 100],
    ]);
    // Text takes the smaller of the two factors, 0.5, so 20 points become 10.
    assert.equal(drawn()[0]!.textLines![0]!.runs[0]!.fontSize, 10);
  }
});
