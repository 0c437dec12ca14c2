/*
 * Runs single slide commands, found by their ids, on small made-up views whose `edit` keeps what
 * it is given instead of changing a deck. The first test starts from a real package and applies
 * the kept step to it afterwards, so it can look at the resulting parts. The second needs only
 * bare models, as it looks no further than the operations that follow an insertion.
 */
import assert from 'node:assert/strict';
import { test } from 'node:test';
import type { ViewEdit } from '#pages/slides/slide-editor.ts';
import type { SlideTools } from '#pages/slides/slide-tools.ts';
import { PptxBuilder } from '#pptx/building/pptx-builder.ts';
import type { DeckModel } from '#pptx/deck-model/deck.ts';
import type { DeckOperation } from '#pptx/edit/batch/operation-kinds.ts';
import { runBatch } from '#pptx/edit/batch/run-batch.ts';
import { parsePptx } from '#pptx/reading/parse-pptx.ts';
import { slideFile } from '#test-support/office-file.ts';
import { slideCommands } from './slide-commands.ts';

// Slides 0 and 2 have notes and slide 1 has none, yet all three are selected.
test('the notes of all selected slides go in one step, so that a copy can be handed on without them', async () => {
  const builder = PptxBuilder.fromBuffer(slideFile(['', '', '']));
  const note = (slideIndex: number): DeckOperation => ({ type: 'slide.notes', slideIndex, text: 'For me' });
  runBatch(builder, [note(0), note(2)]);
  const steps: (readonly DeckOperation[])[] = [];
  const deck = parsePptx(builder.parts);
  const view = {
    deck,
    slide: deck.slides[0],
    slideSelection: [0, 1, 2],
    // The step is only recorded, so the builder keeps its notes until the batch below is run.
    // `void` drops the number that `push` returns.
    edit: async (step: readonly DeckOperation[]) => void steps.push(step),
  } as unknown as SlideTools;
  const remove = slideCommands.commands(() => view).find(({ id }) => id === 'slide.deleteNotes');
  await remove!.run();
  assert.equal(steps.length, 1);
  runBatch(builder, steps[0]!);
  assert.ok(![...builder.parts.values()].some(part => Buffer.from(part).includes('For me')));
});

// The slide names layout 9, which the deck doesn't list, so the command falls back to the first
// layout. That one is lazy and has no shapes yet; `read` is the same deck once its layout has been
// read.
test('a new slide on a layout that no slide had gets the number that the others have', async () => {
  const number = { id: 3, placeholderType: 'SLIDE_NUMBER', placeholderIdx: 12, textContent: '1' };
  const layout = { id: 1, partPath: '/layout', masterId: '/master', lazy: true, ownShapes: [] };
  const slide = { index: 0, layoutId: 9, shapes: [number] };
  const deck = { slides: [slide], layouts: [layout] } as unknown as DeckModel;
  const read = {
    ...deck,
    layouts: [{ ...layout, lazy: false, ownShapes: [number] }],
  } as unknown as DeckModel;
  let completed: readonly DeckOperation[] = [];
  const view = {
    ...{ deck, slide, count: 1, slideSelection: [0], repeatBy() {}, showSlide() {} },
    keepKeysFor: (work: Promise<unknown>) => work,
    edit: async (_: unknown, options: ViewEdit) => {
      // Plays the editor's part: the command gets the deck before and after the insertion, and the
      // number can be found only in the latter.
      completed = options.completedBy!(deck, read);
    },
  } as unknown as SlideTools;
  await slideCommands
    .commands(() => view)
    .find(({ id }) => id === 'slide.new')!
    .run();
  // With slide 0 selected the new slide stands at 1, so both operations have to name that index.
  assert.deepEqual(
    completed.map(({ type, slideIndex }) => `${type} ${slideIndex}`),
    ['shape.insert 1', 'text.field 1'],
  );
});
