/*
 * Checks how shapes follow a frame that is moved, resized, turned or mirrored. The first two tests
 * call `carried` on bare shapes and compare rounded places. The last one builds a real file with
 * nested groups and moves one member twice: through `movedSlide` for the foreseen slide, and
 * through `placeOperations` and a batch for the saved one. Both results must agree, so the two
 * ways of computing group frames can't drift apart unnoticed.
 */
import assert from 'node:assert/strict';
import { test } from 'node:test';
import { PptxBuilder } from '#pptx/building/pptx-builder.ts';
import type { SlideShape } from '#pptx/deck-model/shape.ts';
import type { DeckOperation } from '#pptx/edit/batch/operation-kinds.ts';
import { runBatch } from '#pptx/edit/batch/run-batch.ts';
import { parsePptx } from '#pptx/reading/parse-pptx.ts';
import type { ObjectFrame } from '#shapes/place/object-frame.ts';
import { slideFile } from '#test-support/office-file.ts';
import { carried, frameOf, movedSlide, placeOperations } from './frames.ts';

const shape = (left: number, top: number, width: number, height: number, rotation = 0) =>
  ({ left, top, width, height, ...(rotation && { rotation }) }) as SlideShape;

/**
 * Rounds to thousandths, since turning leaves small floating-point remainders, and reads missing
 * flips as false so that an absent and an unset flip compare equal.
 */
const placeOf = ({ left, top, width, height, rotation = 0, flipH, flipV }: SlideShape) => [
  ...[left, top, width, height, rotation].map(value => Math.round(value * 1000) / 1000),
  flipH === true,
  flipV === true,
];

test('what is in a frame goes with it, and comes back when the frame goes back', () => {
  const from = { x: 100, y: 100, width: 200, height: 100, rotation: 0 };
  const targets: readonly ObjectFrame[] = [
    { x: 50, y: 0, width: 400, height: 50, rotation: 0 },
    { ...from, rotation: 90 },
    { x: 0, y: 0, width: 100, height: 200, rotation: 215 },
    { ...from, flippedX: true },
    { ...from, rotation: 30, flippedY: true },
  ];
  for (const to of targets) {
    for (const member of [shape(120, 110, 40, 20), shape(150, 130, 30, 60, 90)]) {
      // A flip in `to` is a change, not a state. The way back therefore starts from the frame
      // without flips and asks for the same flips again, as mirroring twice restores the member.
      const { flippedX = false, flippedY = false, ...turned } = to;
      const there = carried(member, { from, to });
      const again = carried(there, { from: turned, to: { ...from, flippedX, flippedY } });
      assert.deepEqual(placeOf(again), placeOf(member), JSON.stringify(to));
    }
  }
});

test('a quarter turn of a frame turns its members around the middle', () => {
  const from = { x: 0, y: 0, width: 200, height: 100, rotation: 0 };
  const member = carried(shape(0, 0, 50, 20), { from, to: { ...from, rotation: 90 } });
  // The upper left corner is the upper right one now.
  assert.deepEqual(
    placeOf(member),
    [115, -35 + 0, 50, 20, 90, false, false].map(value => value),
  );
});

test('groups stay as large as what they hold when a member is moved, at once and in the file', () => {
  // EMU in a point: shape 2 thus stands at 200 points, 60 wide and 30 high.
  const emu = 12_700;
  const box = (id: number) =>
    `<p:sp><p:nvSpPr><p:cNvPr id="${id}" name="S"/><p:cNvSpPr/><p:nvPr/></p:nvSpPr><p:spPr><a:xfrm><a:off x="${id * 100 * emu}" y="0"/><a:ext cx="${60 * emu}" cy="${30 * emu}"/></a:xfrm></p:spPr></p:sp>`;
  const builder = PptxBuilder.fromBuffer(slideFile([[2, 3, 4].map(box).join('')]));
  const at = { slideIndex: 0 };
  // Each call changes the same builder and reads the slide anew, so the second call works on the
  // groups that the first one left.
  const run = (...operations: readonly DeckOperation[]) => {
    runBatch(builder, operations);
    return parsePptx(builder.parts).slides[0]!;
  };
  // The inner group must exist before the outer one can take it by its id, and both before they
  // are turned.
  const slide = run(
    { type: 'shape.group', ...at, shapeIds: ['2', '3'], groupId: 'inner' },
    { type: 'shape.group', ...at, shapeIds: ['inner', '4'], groupId: 'outer' },
    { type: 'shape.update', ...at, shapeId: 'inner', updates: { rotation: 90 } },
    { type: 'shape.update', ...at, shapeId: 'outer', updates: { rotation: 30, width: 520 } },
  );
  const from = frameOf(slide.shapes.find(({ id }) => id === 2)!);
  const to = { ...from, x: from.x - 70, y: from.y + 110, width: 90, rotation: 0 };
  const foreseen = movedSlide(slide, new Map([['2', { from, to }]]));
  // Only shape 2 is written; the new frames of its groups in the saved slide come from the batch
  // itself.
  const saved = run(...placeOperations(slide, foreseen, [2]));
  const frames = ({ shapes }: typeof slide) =>
    shapes.map(shape => Object.values(frameOf(shape)).map(value => Math.round(value * 10) / 10));
  assert.deepEqual(frames(saved), frames(foreseen));
  // Guards against an empty success: if no group had been refitted on either side, the comparison
  // above could still hold. Shapes are matched by index, so their order must be the same before
  // and after.
  const others = (each: typeof slide) => frames(each).filter((_, index) => slide.shapes[index]!.id > 2);
  assert.notDeepEqual(others(saved), others(slide));
});
