/*
 * Runs `EditedDeck` over small decks made in memory and checks what `edit` answers: the slides
 * that were read again, or the refusal of a step. Its first argument is the number of steps to
 * keep, so the calls within a test build on each other and can't change places. Slides taken out
 * as a file of their own are read back from its bytes.
 */
import assert from 'node:assert/strict';
import { test } from 'node:test';
import { toBase64 } from '#core/bytes/base64.ts';
import { PptxBuilder } from '#pptx/building/pptx-builder.ts';
import type { Slide } from '#pptx/deck-model/slide.ts';
import { parsePptx } from '#pptx/reading/parse-pptx.ts';
import { packageOf, slideFile } from '#test-support/office-file.ts';
import type { DeckChange, RefusedStep } from './deck-change.ts';
import { EditedDeck } from './edited-deck.ts';

/**
 * Every box has the shape id 2, the one that `typed` aims at, so a slide index is enough to pick a
 * text.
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
  // The copy lands at index 1 as a part that the deck didn't have, so it alone is read; the old
  // second slide only moves.
  assert.deepEqual(told(deck.edit(1, [[{ type: 'deck.duplicateSlide', slideIndex: 0 }]])), [
    '-',
    'first',
    '-',
  ]);
  assert.deepEqual(
    [deck.counts(1), deck.counts(2)].map(({ Slides, Words }) => [Slides, Words]),
    [
      [2, 2],
      [3, 3],
    ],
  );
  // The second step was taken back, and so was the first one after that.
  assert.deepEqual(told(deck.edit(1, [[typed(1, 'second')]])), ['-', 'second']);
  // Going back to 0 drops the states after one and two steps. The first slide counts as unchanged
  // because the comparison is with the opened file, not with the state seen last.
  assert.deepEqual(told(deck.edit(0, [[typed(1, 'other')]])), ['-', 'other']);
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
  // A step works on a copy that is kept only once the whole step has run. The second one writes
  // “lost” and then fails on shape 99, so its copy is dropped, the third isn't tried, and one step
  // remains.
  const answer = deck.edit(0, [[typed(0, 'kept')], [typed(0, 'lost'), gone], [typed(0, 'later')]]);
  assert.partialDeepStrictEqual(answer, { refusedAfter: 1 });
  assert.match((answer as RefusedStep).reason, /99/);
  // A person hears only of what was written for people.
  const archive = toBase64(packageOf({ 'a.xml': '<a/>' }));
  const theme = deck.edit(1, [[{ type: 'deck.applyTheme', slideIndex: 0, themeArchive: archive }]]);
  assert.deepEqual(
    [answer, theme].map(each => (each as RefusedStep).isForPerson),
    [false, true],
  );
  // Hiding makes the slide differ, so its text is told again and shows that neither “lost” nor
  // “later” got in.
  assert.deepEqual(told(deck.edit(1, [[{ type: 'slide.hidden', slideIndex: 0, hidden: true }]])), ['kept']);
});

test('copied slides keep zooms into each other, and the pictures of zooms into slides that stay behind', () => {
  // 257 is the id of the second slide: the zoom can only stay where that slide is copied too.
  const frame = `<p:graphicFrame><a:graphic><a:graphicData uri="http://schemas.microsoft.com/office/powerpoint/2016/slidezoom"><z:sldZm><z:sldZmObj sldId="257"/></z:sldZm></a:graphicData></a:graphic></p:graphicFrame>`;
  const picture = `<p:pic><p:nvPicPr><p:cNvPr id="3" name="Two"/><p:cNvPicPr/><p:nvPr/></p:nvPicPr><p:blipFill/><p:spPr/></p:pic>`;
  const zoom = `<mc:AlternateContent xmlns:mc="http://schemas.openxmlformats.org/markup-compatibility/2006"><mc:Choice xmlns:z="z" Requires="z">${frame}</mc:Choice><mc:Fallback>${picture}</mc:Fallback></mc:AlternateContent>`;
  const deck = new EditedDeck(slideFile([box('one') + zoom, box('two')]));
  const copied = (...slides: number[]) => {
    const builder = PptxBuilder.fromBuffer(deck.slidesOnly(0, slides));
    return builder.getPartXml(builder.getSlidePartPaths()[0]!)!;
  };
  assert.ok(copied(0).includes(`</p:sp>${picture}</p:spTree>`));
  assert.ok(copied(0, 1).includes(zoom));
});
