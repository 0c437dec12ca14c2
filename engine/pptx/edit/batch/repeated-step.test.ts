/*
 * Repeats steps on another selection, runs them on a small deck in memory and reads the result
 * back, then checks which steps may be repeated at all.
 */
import assert from 'node:assert/strict';
import { test } from 'node:test';
import { PptxBuilder } from '#pptx/building/pptx-builder.ts';
import { parsePptx } from '#pptx/reading/parse-pptx.ts';
import { slideFile } from '#test-support/office-file.ts';
import type { DeckOperation } from './operation-kinds.ts';
import { isRepeatable, repeatedStep } from './repeated-step.ts';
import { runBatch } from './run-batch.ts';

/**
 * The markup has no fill, so a solid fill found later comes from an operation.
 */
const box = (id: number) =>
  `<p:sp><p:nvSpPr><p:cNvPr id="${id}" name="Box"/><p:cNvSpPr/><p:nvPr/></p:nvSpPr><p:spPr><a:xfrm><a:off x="0" y="0"/><a:ext cx="914400" cy="914400"/></a:xfrm><a:prstGeom prst="rect"><a:avLst/></a:prstGeom></p:spPr></p:sp>`;

test('what was done to a shape or slide is done to those that are selected now', () => {
  const builder = PptxBuilder.fromBuffer(slideFile([box(2) + box(3), box(2) + box(3) + box(4)]));
  const fill: DeckOperation = {
    type: 'shape.update',
    slideIndex: 0,
    shapeId: '2',
    updates: { fill: { type: 'solid', color: '#FF0000' } },
  };
  const hide: DeckOperation = { type: 'slide.hidden', slideIndex: 0, hidden: true };
  // Box 2 of the slide in front isn't selected and has to stay unfilled.
  const targets = { slides: [1], shapes: ['3', '4'], front: 1 };
  // Two shapes were filled alike: each of the others is filled once.
  const again = repeatedStep([fill, { ...fill, shapeId: '3' }], targets);
  // The first target is slide 0, shape 2. The fill of shape 3 is dropped as another target's,
  // which leaves one fill each for shapes 3 and 4 on slide 1.
  runBatch(builder, [...again, ...repeatedStep([hide], targets)]);
  const { slides } = parsePptx(builder.parts);
  assert.deepEqual(
    slides.map(({ shapes, hidden }) => [
      hidden === true,
      ...shapes.map(shape => shape.fill?.type === 'solid'),
    ]),
    [
      [false, false, false],
      [true, false, true, true],
    ],
  );
  const moved: DeckOperation = { ...fill, updates: { left: 5, top: 5 } };
  // A new position can't be repeated, and next to a fill it spoils the whole step, since the aims
  // differ. An empty step fails by its length.
  assert.deepEqual([[fill], [hide], [moved], [fill, moved], []].map(isRepeatable), [
    true,
    true,
    false,
    false,
    false,
  ]);
});
