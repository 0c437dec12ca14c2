/*
 * Edits a deck step by step and checks which slides each answer brings back. The first argument of
 * `edit` is the number of earlier steps to build on; later ones are dropped. Both tests keep one
 * `EditedDeck` throughout, so their calls depend on order.
 */
import assert from 'node:assert/strict';
import { test } from 'node:test';
import type { Slide } from '#pptx/deck-model/slide.ts';
import { parsePptx } from '#pptx/reading/parse-pptx.ts';
import { slideFile } from '#test-support/office-file.ts';
import type { DeckChange, RefusedStep } from './deck-change.ts';
import { EditedDeck } from './edited-deck.ts';

/**
 * Each slide's box has the id 2, which is the one that `typed` writes to.
 */
const box = (text: string) =>
  `<p:sp><p:nvSpPr><p:cNvPr id="2" name="S"/><p:cNvSpPr/><p:nvPr/></p:nvSpPr><p:spPr/><p:txBody><a:bodyPr/><a:p><a:r><a:t>${text}</a:t></a:r></a:p></p:txBody></p:sp>`;
const typed = (slideIndex: number, text: string) => ({
  type: 'shape.textLines',
  slideIndex,
  shapeId: '2',
  lines: [{ text }],
});
/** The texts of the slides that were read again; `-` for each that wasn't. */
const told = (change: DeckChange | RefusedStep) =>
  (change as DeckChange).slides.map(slide =>
    typeof slide === 'string' ? '-' : (slide as Slide).shapes[0]?.textContent,
  );

test('each step tells the slides that it changed, and steps follow on any state that is left', () => {
  const deck = new EditedDeck(slideFile([box('one'), box('two')]));
  assert.deepEqual(told(deck.edit(0, [[typed(0, 'first')]])), ['first', '-']);
  // The copy is the one slide that had to be read; its neighbors merely moved or stayed.
  assert.deepEqual(told(deck.edit(1, [[{ type: 'deck.duplicateSlide', slideIndex: 0 }]])), [
    '-',
    'first',
    '-',
  ]);
  // The second step was taken back, and so was the first one after that.
  assert.deepEqual(told(deck.edit(1, [[typed(1, 'second')]])), ['-', 'second']);
  assert.deepEqual(told(deck.edit(0, [[typed(1, 'other')]])), ['-', 'other']);
  // The edit from state 0 left a single step, so there is no state 2.
  assert.equal(deck.holds(2), false);
  const copied = parsePptx(deck.slidesOnly(1, [1]));
  assert.deepEqual(
    copied.slides.map(slide => slide.shapes[0]?.textContent),
    ['other'],
  );
});

test('a step that fails leaves the deck as it was before it, and the steps before it in force', () => {
  const deck = new EditedDeck(slideFile([box('one')]));
  const gone = { type: 'shape.delete', slideIndex: 0, shapeId: '99' };
  // The second step changes the text before its deletion fails, so a half-applied step would show
  // as "lost".
  const answer = deck.edit(0, [[typed(0, 'kept')], [typed(0, 'lost'), gone], [typed(0, 'later')]]);
  assert.partialDeepStrictEqual(answer, { refusedAfter: 1 });
  assert.match((answer as RefusedStep).reason, /99/);
  // "kept" shows that neither the failed step nor the one after it took effect.
  assert.deepEqual(told(deck.edit(1, [[{ type: 'slide.hidden', slideIndex: 0, hidden: true }]])), ['kept']);
});
