/*
 * Checks what becomes of a selection when the slide under it has changed. The first test edits a
 * real deck in memory and parses it again after each operation; one builder carries the state, so
 * the layout change needs the insert before it. The second gets by with a bare object that has
 * just the fields read for tables. Where a selection must come back untouched the tests compare
 * identity, elsewhere values.
 */
import assert from 'node:assert/strict';
import { test } from 'node:test';
import { caretAt } from '#pages/slides/typing/text-range.ts';
import { PptxBuilder } from '#pptx/building/pptx-builder.ts';
import type { Slide } from '#pptx/deck-model/slide.ts';
import type { DeckOperation } from '#pptx/edit/batch/operation-kinds.ts';
import { runBatch } from '#pptx/edit/batch/run-batch.ts';
import { parsePptx } from '#pptx/reading/parse-pptx.ts';
import { slideFile } from '#test-support/office-file.ts';
import { innerShape, innerShapes, selectedShapes, settledSelection } from './selection.ts';

test('a shape of a diagram has a frame of its own until another layout draws others; then the diagram stays selected', () => {
  const builder = PptxBuilder.fromBuffer(slideFile(['']));
  const run = (operation: DeckOperation) => {
    runBatch(builder, [operation]);
    return parsePptx(builder.parts).slides[0]!;
  };
  const at = { slideIndex: 0 };
  const [layoutId, id] = ['urn:kestro:diagrams:process', 'urn:kestro:diagrams:hub'];
  const box = { left: 0, top: 0, width: 600, height: 400 };
  const items = ['One', 'Two'].map(text => ({ level: 0, text }));
  const slide = run({ type: 'smartart.insert', ...at, frameId: '7', box, layoutId, items });
  const one = slide.shapes.find(({ textContent }) => textContent === 'One')!;
  const place = { paragraph: 0, offset: 0 };
  const written = { shapes: [one.id], text: { anchor: place, focus: place } };
  const left = { shapes: [one.id], isInner: true };
  for (const selection of [written, left]) {
    assert.equal(innerShape(slide, selection), one);
    assert.equal(settledSelection(slide, selection), selection);
  }
  // Without open text or `isInner`, a shape of the diagram gives way to the frame that holds it.
  assert.deepEqual(settledSelection(slide, { shapes: [one.id] }), { shapes: [7] });
  const two = slide.shapes.find(({ textContent }) => textContent === 'Two')!;
  const both = { shapes: [one.id, two.id], isInner: true };
  assert.deepEqual(innerShapes(slide, both), [one, two]);
  // The frame 7 lies in no diagram itself, so the two ids do not share one and the whole answer is
  // empty.
  assert.deepEqual(innerShapes(slide, { ...both, shapes: [one.id, 7] }), []);
  // The new layout draws other shapes, so the old ids are no longer on the slide and lead back to
  // 7 by the id alone.
  const next = run({ type: 'smartart.edit', ...at, shapeId: '7', edit: { do: 'layout', id } });
  for (const selection of [written, left]) {
    assert.deepEqual(settledSelection(next, selection), { shapes: [7] });
    assert.deepEqual(
      selectedShapes(next, selection).map(shape => shape.id),
      [7],
    );
  }
});

test('behind deleted rows and columns of a table, the nearest cell is open', () => {
  const cells = [{ isMerged: false }, { isMerged: false }];
  const table = { id: 4, tableData: { rowData: [{ cells }, { cells }] } };
  const slide = { shapes: [table] } as unknown as Slide;
  const text = caretAt({ paragraph: 0, offset: 0 });
  // Column 2 of two columns falls back to 1. The area's last cell is row 2, column 1, which falls
  // back to row 1.
  for (const [selected, expected] of [
    [
      { cell: { row: 0, column: 2 }, text },
      { row: 0, column: 1 },
    ],
    [{ cells: { row: 1, column: 0, rows: 2, columns: 2 } }, { row: 1, column: 1 }],
  ] as const)
    assert.deepEqual(settledSelection(slide, { shapes: [4], ...selected }), {
      ...{ shapes: [4], cell: expected, text },
    });
  const whole = { shapes: [4], cells: { row: 0, column: 0, rows: 2, columns: 2 } };
  assert.equal(settledSelection(slide, whole), whole);
});
