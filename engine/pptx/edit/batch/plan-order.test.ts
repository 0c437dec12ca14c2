/*
 * Checks how `inRunningOrder` holds a slide back for a later layout and how `slidesDeletedBy`
 * follows places, on bare records that never run against a package.
 */
import assert from 'node:assert/strict';
import { test } from 'node:test';
import type { PptxEditOperation } from './operation.ts';
import { inRunningOrder, slidesDeletedBy } from './plan-order.ts';

const operation = (type: string, slideIndex = 0, more: object = {}): PptxEditOperation => ({
  type,
  slideIndex,
  ...more,
});
const planned = '/ppt/slideLayouts/new.xml';
const insert = (insertIndex: number) =>
  operation('deck.insertSlide', 0, { insertIndex, layoutPath: planned });
const copy = operation('master.duplicate', 0, { copyLayoutPartPaths: [planned] });

test('a slide waits for the master that it needs, unless edits in between would meet other slides', () => {
  const typesOf = (...operations: readonly PptxEditOperation[]) =>
    inRunningOrder(operations).map(({ type, slideIndex }) => `${type.split('.')[1]}${slideIndex}`);
  const edit = (slide: number) => operation('shape.delete', slide);
  // Slide 1 lies before the insertion at 2, so its deletion meets the same slide whether it runs
  // before or after.
  assert.deepEqual(typesOf(insert(2), edit(1), copy), ['delete1', 'duplicate0', 'insertSlide0']);
  // Edits of the new slide go along.
  assert.deepEqual(typesOf(insert(2), edit(2), copy), ['duplicate0', 'insertSlide0', 'delete2']);
  // Slide 5 is counted with the new slide in place. Run before the insertion, this deletion would
  // meet another slide, so the order stays.
  assert.deepEqual(typesOf(insert(2), edit(5), copy), ['insertSlide0', 'delete5', 'duplicate0']);
  const sections = operation('deck.sections');
  // Sections block the move whatever their `slideIndex`, because their fields hold places of
  // slides.
  assert.deepEqual(typesOf(insert(0), sections, copy), ['insertSlide0', 'sections0', 'duplicate0']);
  assert.deepEqual(typesOf(copy, insert(0)), ['duplicate0', 'insertSlide0']);
});

test('deleted slides are followed through insertions until slides change places', () => {
  const gone = (...deletedSlideIndexes: readonly number[]) =>
    operation('deck.deleteSlides', 0, { deletedSlideIndexes });
  const slides = ['a', 'b', 'c'];
  // The insertion makes the places [none, a, b, c], so place 1 is “a”.
  assert.deepEqual([...slidesDeletedBy([insert(0), gone(1)], slides)], ['a']);
  // Following stops at the reordering, so the second deletion adds nothing.
  assert.deepEqual([...slidesDeletedBy([gone(0), operation('deck.reorderSlides'), gone(0)], slides)], ['a']);
});
