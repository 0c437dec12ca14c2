import assert from 'node:assert/strict';
import { test } from 'node:test';
import type { SlidesView } from '#pages/slides/slides-view.ts';
import type { Slide } from '#pptx/deck-model/slide.ts';
import { fittedShapes } from './text-target.ts';

test('texts fit shapes that change their size, but for those of a diagram, which is drawn anew', () => {
  const text = { textContent: 'Go', autoSize: 'SHAPE_TO_FIT_TEXT', left: 0, top: 0, height: 50 };
  const slide = (width: number) =>
    ({
      index: 0,
      shapes: [
        { id: 1, shapeType: 'DIAGRAM', width },
        { ...text, id: 2, width, parentGroupId: 1 },
        { ...text, id: 3, width },
      ],
    }) as unknown as Slide;
  const view = { session: { text: () => ({ fittedHeight: 80 }) } } as unknown as SlidesView;
  const { operations } = fittedShapes(view, slide(100), slide(60));
  assert.deepEqual(
    operations.map(operation => 'shapeId' in operation && operation.shapeId),
    ['3'],
  );
});
