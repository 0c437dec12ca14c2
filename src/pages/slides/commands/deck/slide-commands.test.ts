import assert from 'node:assert/strict';
import { test } from 'node:test';
import type { SlideTools } from '#pages/slides/slide-tools.ts';
import { PptxBuilder } from '#pptx/building/pptx-builder.ts';
import type { DeckOperation } from '#pptx/edit/batch/operation-kinds.ts';
import { runBatch } from '#pptx/edit/batch/run-batch.ts';
import { parsePptx } from '#pptx/reading/parse-pptx.ts';
import { slideFile } from '#test-support/office-file.ts';
import { slideCommands } from './slide-commands.ts';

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
    edit: async (step: readonly DeckOperation[]) => void steps.push(step),
  } as unknown as SlideTools;
  const remove = slideCommands.commands(() => view).find(({ id }) => id === 'slide.deleteNotes');
  await remove!.run();
  assert.equal(steps.length, 1);
  runBatch(builder, steps[0]!);
  assert.ok(![...builder.parts.values()].some(part => Buffer.from(part).includes('For me')));
});
