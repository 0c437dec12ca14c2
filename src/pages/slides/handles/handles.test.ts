/*
 * Follows shapes through the changes that handles make, mostly on plain objects and without a
 * view. Cropping and fitting are checked as pure geometry on a frame of 100 by 50, and connectors
 * on a small slide made by hand. The last test goes through a real file instead: it builds one,
 * runs a batch of operations on it and parses the result again.
 */
import assert from 'node:assert/strict';
import { test } from 'node:test';
import { fittedPicture, framedAt } from '#pages/shared/pictures/crop-frames.ts';
import { joinedCopies } from '#pages/slides/clipboard/joined-copies.ts';
import { placeOperations, withMoved } from '#pages/slides/shapes/frames.ts';
import { PptxBuilder } from '#pptx/building/pptx-builder.ts';
import type { SlideShape } from '#pptx/deck-model/shape.ts';
import type { Slide } from '#pptx/deck-model/slide.ts';
import { runBatch } from '#pptx/edit/batch/run-batch.ts';
import { parsePptx } from '#pptx/reading/parse-pptx.ts';
import { slideFile } from '#test-support/office-file.ts';
import { cropped, movedPicture, pictureOf, pulledFrame } from './cropping.ts';

/**
 * The cast lets a shape carry just the fields that these tests need.
 */
const shape = (id: number, left: number, more: Partial<SlideShape> = {}): SlideShape =>
  ({ id, left, top: 0, width: 100, height: 50, elementTag: 'p:sp', ...more }) as SlideShape;

/**
 * The sizes are in EMU, 12700 to a point, so the box measures 75 by 75 points.
 */
const box = (id: number, x: number) =>
  `<p:sp><p:nvSpPr><p:cNvPr id="${id}" name="S${id}"/><p:cNvSpPr/><p:nvPr/></p:nvSpPr><p:spPr><a:xfrm><a:off x="${x}" y="0"/><a:ext cx="952500" cy="952500"/></a:xfrm><a:prstGeom prst="rect"><a:avLst/></a:prstGeom></p:spPr></p:sp>`;

const frame = { left: 0, top: 0, right: 100, bottom: 50 };

test('the picture stays where it is while its edges are pulled, and the edges while it is moved', () => {
  const picture = shape(1, 20, { rotation: 90 });
  const whole = pictureOf(picture);
  // Pulling the right edge from 100 to 60 cuts off 40 of 100, hence the crop of 0.4. The frame's
  // middle shifts by 20 along the shape's own x axis, which the rotation turns into 20 upwards on
  // the slide: from (70, 25) to (70, 5).
  const narrow = cropped(picture, pulledFrame(frame, whole, 'e', { x: 60, y: 0 }), whole);
  assert.deepEqual(narrow.imageCrop, { left: 0, top: 0, right: 0.4, bottom: 0 });
  // Turned by a quarter, its right edge is the lower one.
  assert.deepEqual([narrow.left, narrow.top, narrow.width].map(Math.round), [40, -20, 60]);
  const own = { ...frame, right: 60 };
  // The picture reaches from 0 to 100 beneath a frame of 60, so the pull of -90 is held at -40,
  // and the 5 downwards at 0 because there is no spare height. The crop changes sides while the
  // frame stays.
  const moved = cropped(narrow, own, movedPicture(own, pictureOf(narrow), { x: -90, y: 5 }));
  assert.deepEqual(moved.imageCrop, { left: 0.4, top: 0, right: 0, bottom: 0 });
  assert.deepEqual([moved.left, moved.top].map(Math.round), [40, -20]);
});

test('a picture fills its frame, fits into it, or gets a frame of other proportions within itself', () => {
  const at = (left: number, top: number, right: number, bottom: number) => ({ left, top, right, bottom });
  // The frame's proportion is 2. A square picture that covers it takes the full width of 100 and
  // stands out by 25 above and below; the one that fits within takes the height of 50.
  assert.deepEqual(fittedPicture(frame, 1, true), at(0, -25, 100, 75));
  assert.deepEqual(fittedPicture(frame, 1, false), at(25, 0, 75, 50));
  assert.deepEqual(fittedPicture(frame, 4, true), at(-50, 0, 150, 50));
  assert.deepEqual(fittedPicture(frame, 4, false), at(0, 12.5, 100, 37.5));
  const picture = at(-50, 0, 150, 50);
  assert.deepEqual(framedAt(1, frame, picture), at(25, 0, 75, 50));
  // The frame's middle is at -35, but a width of 50 within the picture needs it at -25 or further
  // right.
  assert.deepEqual(framedAt(1, at(-50, 0, -20, 50), picture), at(-50, 0, 0, 50), 'never beyond the picture');
});

test('a connector follows its shapes, and lets go of them when it is moved away alone', () => {
  const line = shape(3, 100, {
    elementTag: 'p:cxnSp',
    autoShapeType: 'line',
    top: 25,
    height: 0,
    connectorStart: { shapeId: 1, site: 3 },
    connectorEnd: { shapeId: 2, site: 1 },
  });
  // `moveOf` finds a shape at its id minus one, so the order here has to follow the ids.
  const slide = { index: 0, shapes: [shape(1, 0), shape(2, 200), line] } as unknown as Slide;
  const moveOf = (id: number) => {
    const { left: x, top: y, width, height } = slide.shapes[id - 1]!;
    const from = { x, y, width, height, rotation: 0 };
    return withMoved(slide, new Map([[id, { from, to: { ...from, x: x + 50, y: y + 100 } }]]));
  };
  const { left, top, width, height } = moveOf(2).shapes[2]!;
  // The start stays at (100, 25), and the end goes with its shape from (200, 25) to (250, 125).
  assert.deepEqual([left, top, width, height], [100, 25, 150, 100]);
  const [operation] = placeOperations(slide, moveOf(3), [3]) as { updates?: object }[];
  // The ends have to be named as null; leaving them out would not tell that the line let go.
  assert.deepEqual(operation?.updates, { left: 150, top: 125, connectorStart: null, connectorEnd: null });
});

test('shapes that are copied together stay joined', () => {
  const slide = slideFile([box(2, 0) + box(3, 4_000_000)]);
  const builder = PptxBuilder.fromBuffer(slide);
  const ends = { connectorStart: { shapeId: '2', site: 3 }, connectorEnd: { shapeId: '3', site: 1 } };
  const line = { shapeType: 'LINE', autoShapeType: 'straightConnector1', ...ends } as const;
  runBatch(builder, [{ type: 'shape.insert', slideIndex: 0, shape: line }]);
  const copies = joinedCopies(0, parsePptx(builder.parts).slides[0]!.shapes, ({ id }) => ({
    type: 'shape.clone',
    slideIndex: 0,
    sourceShapeId: String(id),
    translation: { x: 0, y: 100 },
  }));
  runBatch(builder, copies);
  // The copies come after the two boxes and the line, in the order of their originals.
  const [, , old, one, other, copy] = parsePptx(builder.parts).slides[0]!.shapes;
  assert.deepEqual([copy?.connectorStart?.shapeId, copy?.connectorEnd?.shapeId], [one?.id, other?.id]);
  assert.equal(Math.round(copy!.top - old!.top), 100);
});
