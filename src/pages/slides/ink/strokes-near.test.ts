/*
 * Writes two ink strokes and a rectangle into a presentation, reads it back and asks `strokesNear`
 * which ids a way touches, so that the ids and outlines under test are those of a parsed slide.
 */
import assert from 'node:assert/strict';
import { test } from 'node:test';
import { PptxBuilder } from '#pptx/building/pptx-builder.ts';
import { runBatch } from '#pptx/edit/batch/run-batch.ts';
import { parsePptx } from '#pptx/reading/parse-pptx.ts';
import { slideFile } from '#test-support/office-file.ts';
import { strokesNear } from './strokes-near.ts';

test('an eraser takes the strokes that it crosses, and no shapes', () => {
  const builder = PptxBuilder.fromBuffer(slideFile(['']));
  const at = (x: number, y: number) => ({ x: x * 12_700, y: y * 12_700 });
  const pen = { color: '#000000', widthPt: 1 };
  const strokes = [
    [at(0, 0), at(100, 100)],
    [at(200, 0), at(200, 100)],
  ];
  runBatch(builder, [
    ...strokes.map(stroke => ({ type: 'ink.insert', slideIndex: 0, strokes: [stroke], pen }) as const),
    {
      type: 'shape.insert',
      slideIndex: 0,
      shape: { shapeType: 'AUTO_SHAPE', left: 0, top: 0, width: 300, height: 300 },
    },
  ]);
  const slide = parsePptx(builder.parts).slides[0]!;
  const [first, second] = slide.shapes.map(({ id }) => id);
  const touched = (...[x, y, toX, toY]: [number, number, number, number]) =>
    strokesNear(slide, { x, y }, { x: toX, y: toY }, 5);
  // Inside the box around the first stroke, but about 57 points from its diagonal, where 5.5 would
  // count: the reach of 5 and half the stroke's width.
  assert.deepEqual(touched(90, 10, 90, 12), []);
  assert.deepEqual(touched(90, 10, 10, 90), [first]);
  assert.deepEqual(touched(0, 50, 300, 50), [first, second]);
});
