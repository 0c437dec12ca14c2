/*
 * Runs three ways of giving a diagram a new size through `runBatch` and checks that its stored
 * drawing follows. Each case starts from a square diagram, reads the places of its drawn shapes
 * and texts, applies its operations to the same builder and reads the places again. The finished
 * deck is then parsed to see that the letters kept their size.
 */
import assert from 'node:assert/strict';
import { test } from 'node:test';
import { PptxBuilder } from '#pptx/building/pptx-builder.ts';
import type { DeckOperation } from '#pptx/edit/batch/operation-kinds.ts';
import { runBatch } from '#pptx/edit/batch/run-batch.ts';
import { parsePptx } from '#pptx/reading/parse-pptx.ts';
import { getPartXml } from '#pptx/stored/package/part-map.ts';
import {
  diagramDrawing,
  diagramGraphic,
  diagramLinks,
  diagramParts,
  diagramSize,
  drawnPlaces,
} from '#test-support/documents/diagram-file.ts';
import { relationships, slideFile } from '#test-support/office-file.ts';

/**
 * A square diagram frame with sides in EMU. Its id 5, like the group's 4, is what the operations
 * name; `placeholder` goes into `p:nvPr` and ties the frame to a slot of the layout.
 */
const frame = (size: number, placeholder = '') =>
  `<p:graphicFrame><p:nvGraphicFramePr><p:cNvPr id="5" name="D"/><p:cNvGraphicFramePr/><p:nvPr>${placeholder}</p:nvPr></p:nvGraphicFramePr><p:xfrm><a:off x="0" y="0"/><a:ext cx="${size}" cy="${size}"/></p:xfrm>${diagramGraphic}</p:graphicFrame>`;
/** All in it is seen at twice its size. */
const group = `<p:grpSp><p:nvGrpSpPr><p:cNvPr id="4" name="G"/><p:cNvGrpSpPr/><p:nvPr/></p:nvGrpSpPr><p:grpSpPr><a:xfrm><a:off x="0" y="0"/><a:ext cx="${diagramSize}" cy="${diagramSize}"/><a:chOff x="0" y="0"/><a:chExt cx="${diagramSize / 2}" cy="${diagramSize / 2}"/></a:xfrm></p:grpSpPr>${frame(diagramSize / 2)}</p:grpSp>`;

const at = { slideIndex: 0 };
const size = { width: 288, height: 72 };
const resized = (shapeId: string): DeckOperation => ({
  type: 'shape.update',
  ...at,
  shapeId,
  updates: size,
});
const layout = { kind: 'layout', partPath: '/ppt/slideLayouts/slideLayout1.xml' } as const;

test('a diagram that gets another size, alone, with its group or from its layout, keeps its texts in their shapes', () => {
  // The last case needs its order: the layout must have the chart slot, in the new size, before
  // the reset sends the slide's placeholder back to it.
  const cases: readonly (readonly [string, ...DeckOperation[]])[] = [
    [frame(diagramSize), resized('5')],
    [group, resized('4')],
    [
      frame(diagramSize, '<p:ph type="chart" idx="13"/>'),
      {
        type: 'layout.insertPlaceholder',
        ...at,
        target: layout,
        placeholder: 'chart',
        left: 0,
        top: 0,
        ...size,
      },
      { type: 'slide.reset', ...at },
    ],
  ];
  for (const [content, ...operations] of cases) {
    const builder = PptxBuilder.fromBuffer(
      slideFile([content], {
        'ppt/slides/_rels/slide1.xml.rels': relationships({
          rId1: ['slideLayout', '../slideLayouts/slideLayout1.xml'],
          ...diagramLinks(),
        }),
        ...diagramParts('ppt'),
      }),
    );
    // A function, since the batch may store new XML for the drawing: each call reads the part as
    // it is then.
    const places = () => drawnPlaces(getPartXml(builder.parts, `/ppt/${diagramDrawing}`)!);
    assert.deepEqual(places(), ['0 0 100 200', '10 10 80 180', '100 0 100 200', '110 10 80 180']);
    runBatch(builder, operations);
    // The 200 by 200 drawing becomes 400 by 100, which has the 4 to 1 sides of 288 by 72 and the
    // same area. So x and widths double while y and heights halve: the text at 10 10 80 180 goes
    // to 20 5 160 90.
    assert.deepEqual(places(), ['0 0 200 100', '20 5 160 90', '200 0 200 100', '220 5 160 90']);
    const [text] = parsePptx(builder.parts).slides[0]!.shapes.at(-1)!.textLines!;
    assert.equal(text!.runs[0]!.fontSize, 10);
  }
});
