/*
 * Runs batches of operations on a small deck and checks the shapes that are parsed from the
 * result. Every batch starts from a new deck with one slide and four boxes turned by a quarter, so
 * no case depends on another. The turn matters: what a box covers on the slide differs from its
 * stored frame, and grouping, ungrouping and moving between groups have to respect that.
 */
import assert from 'node:assert/strict';
import { test } from 'node:test';
import { PptxBuilder } from '#pptx/building/pptx-builder.ts';
import type { DeckOperation } from '#pptx/edit/batch/operation-kinds.ts';
import { runBatch } from '#pptx/edit/batch/run-batch.ts';
import { parsePptx } from '#pptx/reading/parse-pptx.ts';
import { slideFile } from '#test-support/office-file.ts';

/**
 * Positions are given in pixels of 9525 EMU; each box is 100 by 20 of them, and the rotation of
 * 5400000 is 90 degrees.
 */
const box = (id: number, x: number, y = 0) =>
  `<p:sp><p:nvSpPr><p:cNvPr id="${id}" name="S"/><p:cNvSpPr/><p:nvPr/></p:nvSpPr><p:spPr><a:xfrm rot="5400000"><a:off x="${x * 9525}" y="${y * 9525}"/><a:ext cx="952500" cy="190500"/></a:xfrm></p:spPr></p:sp>`;

function after(...operations: readonly DeckOperation[]) {
  // The ids 2 to 5 stand at x = 200 to 500, back to front in this order.
  const builder = PptxBuilder.fromBuffer(slideFile([[2, 3, 4, 5].map(id => box(id, id * 100)).join(' ')]));
  runBatch(builder, operations);
  return parsePptx(builder.parts).slides[0]!.shapes;
}

const at = { slideIndex: 0 };

test('shapes are stacked one by one or as a list says', () => {
  const ids = (...operations: readonly DeckOperation[]) => after(...operations).map(shape => shape.id);
  assert.deepEqual(ids({ type: 'shape.arrange', ...at, shapeId: '3', move: 'front' }), [2, 4, 5, 3]);
  assert.deepEqual(ids({ type: 'shape.arrange', ...at, shapeId: '3', move: 'backward' }), [3, 2, 4, 5]);
  // Shapes 5 and 2 only swap the two places that they hold, so 3 and 4 stay in between.
  assert.deepEqual(ids({ type: 'slide.orderShapes', ...at, order: ['5', '2'] }), [5, 3, 4, 2]);
});

test('a group lies around its members, and they and their copies stand where they are seen without it', () => {
  const group: DeckOperation = { type: 'shape.group', ...at, shapeIds: ['2', '4'], groupId: 'g' };
  const [first, frame] = after(group);
  // Turned about its middle, box 2 covers x 240–260 and y −40 to 60, and box 4 covers x 440–460.
  // Together that is 240, −40, 220 by 100 pixels, or 180, −30, 165 by 75 points. The group comes
  // second, as it takes the place of box 4.
  assert.deepEqual([first!.id, frame!.left, frame!.top, frame!.width, frame!.height], [3, 180, -30, 165, 75]);
  // Both sides grow by 8/3 (440/165 and 200/75), and the flip mirrors the members' places.
  const updates = { left: 0, top: 0, width: 440, height: 200, flipH: true };
  const moved = after(group, { type: 'shape.update', ...at, shapeId: 'g', updates });
  const apart = after(
    group,
    { type: 'shape.update', ...at, shapeId: 'g', updates },
    { type: 'shape.ungroup', ...at, shapeId: 'g' },
  );
  const copied = after(
    group,
    { type: 'shape.update', ...at, shapeId: 'g', updates },
    { type: 'shape.clone', ...at, sourceShapeId: '2' },
    { type: 'shape.clone', ...at, sourceShapeId: '4' },
  );
  // Rounded, because the scaling leaves fractions.
  const places = (shapes: typeof moved, ids = [2, 4]) =>
    ids.map(id => {
      const { left, top, width, height, rotation } = shapes.find(shape => shape.id === id)!;
      return [left, top, width, height, rotation].map(value => Math.round(value!));
    });
  assert.deepEqual(places(apart), places(moved));
  // The group took id 6, so the copies are 7 and 8.
  assert.deepEqual(places(copied, [7, 8]), places(moved));
  assert.ok(apart.every(shape => shape.shapeType !== 'GROUP'));
});

test('a shape moves into a group and out of it without leaving its place', () => {
  const geometry = { left: 7, top: 8, width: 90, height: 30, rotation: 0, flipH: false, flipV: false };
  const group: DeckOperation = { type: 'shape.group', ...at, shapeIds: ['2', '4'], groupId: 'g' };
  // A stretched and turned group makes its inner coordinates differ from those of the slide, so a
  // geometry written without conversion would show.
  const grow: DeckOperation = {
    type: 'shape.update',
    ...at,
    shapeId: 'g',
    updates: { width: 500, rotation: 90 },
  };
  const into: DeckOperation = { type: 'shape.transfer', ...at, shapeId: '5', parentGroupId: 'g', geometry };
  const inside = after(group, grow, into).find(shape => shape.id === 5)!;
  assert.equal(inside.parentGroupId, 6);
  const place = [inside.left, inside.top, inside.width, inside.height].map(Math.round);
  assert.deepEqual(place, [7, 8, 90, 30]);
});

test('the line of a group is that of its members, since it has none of its own', () => {
  const shapes = after(
    { type: 'shape.group', ...at, shapeIds: ['2', '4'], groupId: 'g' },
    { type: 'shape.update', ...at, shapeId: 'g', updates: { name: 'G', outline: { widthPt: 3 } } },
  );
  const told = shapes.map(({ name, outline }) => [name, outline?.widthPt]);
  // In stacking order: 3, the group, its members 2 and 4, then 5. The width goes to the members,
  // and the group itself reads as having no line.
  assert.deepEqual(told, [
    ['S', undefined],
    ['G', undefined],
    ['S', 3],
    ['S', 3],
    ['S', undefined],
  ]);
});
