/*
 * Inserts two boxes and a connector glued to both, then moves and mirrors one box and checks that
 * the connector's end went along. Positions are read by parsing the builder's parts again, so the
 * test sees what was written to the markup.
 */
import assert from 'node:assert/strict';
import { test } from 'node:test';
import { PptxBuilder } from '#pptx/building/pptx-builder.ts';
import type { DeckOperation } from '#pptx/edit/batch/operation-kinds.ts';
import { runBatch } from '#pptx/edit/batch/run-batch.ts';
import { parsePptx } from '#pptx/reading/parse-pptx.ts';
import { slideFile } from '#test-support/office-file.ts';

test('a connector reaches from shape to shape wherever they go', () => {
  const builder = PptxBuilder.fromBuffer(slideFile(['']));
  const at = { slideIndex: 0 };
  const box = (shapeId: string, left: number): DeckOperation => ({
    type: 'shape.insert',
    ...at,
    shapeId,
    shape: { left, top: 0, width: 100, height: 50 },
  });
  // Gives start x, end x, start y, end y. A flipped line starts at the far side of its box, hence
  // the reversed pairs.
  const ends = () => {
    const { left, top, width, height, flipH, flipV } = parsePptx(builder.parts).slides[0]!.shapes[2]!;
    const [x, y] = [
      [left, left + width],
      [top, top + height],
    ].map(side => side.map(Math.round)) as [number[], number[]];
    return [flipH ? x.reverse() : x, flipV ? y.reverse() : y].flat();
  };
  // Of a rectangle's sites 3 lies on the right and 1 on the left.
  runBatch(builder, [
    box('a', 0),
    box('b', 300),
    {
      type: 'shape.insert',
      ...at,
      shapeId: 'line',
      shape: {
        autoShapeType: 'straightConnector1',
        connectorStart: { shapeId: 'a', site: 3 },
        connectorEnd: { shapeId: 'b', site: 1 },
      },
    },
  ]);
  // From the right of `a` at 0 + 100 to the left of `b` at 300, both at half the height of 50.
  assert.deepEqual(ends(), [100, 300, 25, 25]);
  runBatch(builder, [
    { type: 'shape.update', ...at, shapeId: '3', updates: { left: 20, top: 200, flipH: true } },
  ]);
  // Mirroring puts site 1 of `b` on its right, at 20 + 100 = 120, and its middle is now at 200 +
  // 25 = 225. The start stays.
  assert.deepEqual(ends(), [100, 120, 25, 225]);
});
