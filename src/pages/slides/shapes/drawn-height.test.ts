/*
 * Checks that a table counts with the height of its drawn cells instead of the height in the file.
 * A stub session gives the first row 40 points where the slide says 20, and both tests share that
 * session and slide.
 */
import assert from 'node:assert/strict';
import { test } from 'node:test';
import type { DeckSession } from '#pages/slides/deck/deck-session.ts';
import type { Slide } from '#pptx/deck-model/slide.ts';
import { drawnFrame, withDrawnRows } from './drawn-height.ts';
import { movedSlide, placeOperations } from './frames.ts';

const tableData = { columnWidths: [50], rowData: [{ height: 20 }, { height: 20 }] };
const slide = {
  index: 0,
  shapes: [{ id: 4, left: 0, top: 10, width: 50, height: 40, tableData }],
} as unknown as Slide;
// The text of the first row needs more than the file gives it.
const cells = () => [
  { row: 0, rowspan: 1, box: { y: 10, height: 40 } },
  { row: 1, rowspan: 1, box: { y: 50, height: 20 } },
];
const session = { cells } as unknown as DeckSession;

test('a press on the last row is inside the frame of its table', () => {
  const { y, height } = drawnFrame(session, slide, slide.shapes[0]!);
  // The cells end at 50 and 70; the lowest end less the top of 10 gives 60, not the stored 40.
  assert.deepEqual([y, height], [10, 60]);
});

test('a table that is pulled higher grows from the rows that a person sees, and one that is only moved keeps its own', () => {
  const from = { x: 0, y: 10, width: 50, height: 60, rotation: 0 };
  const operationsTo = (to: typeof from) => {
    const moves = new Map([['4', { from, to }]]);
    const before = withDrawnRows(session, slide, moves);
    return placeOperations(before, movedSlide(before, moves), [4]).map(({ type, ...rest }) =>
      'rowHeights' in rest ? rest.rowHeights : type,
    );
  };
  // Drawn rows of 40 and 20 grow by 90 / 60, to 60 and 30. A mere move scales by 1, so the table
  // object stays the same and no geometry is written.
  assert.deepEqual(operationsTo({ ...from, height: 90 }), [[60, 30], 'shape.update']);
  assert.deepEqual(operationsTo({ ...from, x: 30 }), ['shape.update']);
});
