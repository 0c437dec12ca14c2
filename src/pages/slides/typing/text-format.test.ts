/*
 * Runs `textEdits` with a change that returns its lines untouched, so that the ids of the edited
 * shapes alone show which ones a selection reaches.
 */
import assert from 'node:assert/strict';
import { test } from 'node:test';
import type { SlideSelection } from '#pages/slides/shapes/selection.ts';
import type { SlideRooms } from '#pages/slides/slide-rooms.ts';
import type { Slide } from '#pptx/deck-model/slide.ts';
import { textEdits } from './text-format.ts';

test('a look goes to the one shape of a diagram that is selected, or to all of them with the diagram', () => {
  const text = {
    parentGroupId: 1,
    textEditable: true,
    textContent: 'Go',
    textLines: [{ text: 'Go', level: 0, runs: [] }],
  };
  const shapes = [{ id: 1, shapeType: 'DIAGRAM' }, ...[2, 3].map(id => ({ ...text, id }))];
  const slide = { index: 0, shapes } as unknown as Slide;
  // The empty session does no harm: these shapes have no `autoSize` and are no placeholders, so
  // `fittedValues` returns before it measures.
  const edited = (selection: SlideSelection) =>
    textEdits({ session: {} } as SlideRooms, lines => lines, slide, selection).map(({ shape }) => shape.id);
  assert.deepEqual(edited({ shapes: [2], isInner: true }), [2]);
  assert.deepEqual(edited({ shapes: [1] }), [2, 3]);
});
