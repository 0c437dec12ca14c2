/*
 * Replaces text throughout small decks and reads the result back with the parser, so that what
 * counts is the text a reader gets and not the XML. The cases cover matches that span several
 * runs, the search options, typeset signs, single replacements and diagrams. Most go through one
 * helper that builds a deck from shapes, runs one operation and returns a string for each slide.
 */
import assert from 'node:assert/strict';
import { test } from 'node:test';
import { PptxBuilder } from '#pptx/building/pptx-builder.ts';
import { runBatch } from '#pptx/edit/batch/run-batch.ts';
import { parsePptx } from '#pptx/reading/parse-pptx.ts';
import { slideFile } from '#test-support/office-file.ts';
import type { TextReplacement } from './find-and-replace.ts';

const run = (text: string, look = '') => `<a:r><a:rPr lang="en-US"${look} err="1"/><a:t>${text}</a:t></a:r>`;
const box = (...runs: string[]) =>
  `<p:sp><p:nvSpPr><p:cNvPr id="2" name="A"/><p:cNvSpPr/><p:nvPr/></p:nvSpPr><p:spPr/><p:txBody><a:bodyPr/><a:p>${runs.join('')}</a:p></p:txBody></p:sp>`;

/** The texts of the slides after a replacement; bold ones stand between stars. */
function replaced(slides: readonly string[], replacement: TextReplacement, slideIndex = 0): string[] {
  const builder = PptxBuilder.fromBuffer(slideFile(slides));
  runBatch(builder, [{ type: 'deck.replaceText', slideIndex, ...replacement }]);
  // Looks only at the first line of the first shape on each slide, which is all that `box` makes.
  return parsePptx(builder.parts).slides.map(({ shapes }) =>
    shapes[0]!.textLines![0]!.runs.map(({ text, bold }) => (bold ? `*${text}*` : text)).join(''),
  );
}

test('a text is found across looks, and what takes its place has the first one', () => {
  // On the first slide "Great" begins in a plain run and ends in a bold one, and "great" begins in
  // the bold run and ends in a plain one.
  const slides = [
    box(run('The Gr'), run('eat gre', ' b="1"'), run('at')),
    box(run('greatest')),
    box(run('a&amp;b')),
  ];
  // "The X* X*" shows both: the first X is plain like "Gr", the second bold like "gre". Case is
  // ignored unless asked for, an empty search changes nothing, whole words spare "greatest", and
  // "&" is found as the one character it stands for, not as its escaped form.
  const cases: readonly [Partial<TextReplacement> & { find: string }, string[]][] = [
    [{ find: '' }, ['The Gr*eat gre*at', 'greatest', 'a&b']],
    [{ find: 'great' }, ['The X* X*', 'Xest', 'a&b']],
    [{ find: 'great', matchCase: true }, ['The Gr*eat X*', 'Xest', 'a&b']],
    [{ find: 'GREAT', wholeWords: true }, ['The X* X*', 'greatest', 'a&b']],
    [{ find: 'great', slideIndexes: [1, 2] }, ['The Gr*eat gre*at', 'Xest', 'a&b']],
    [{ find: '&' }, ['The Gr*eat gre*at', 'greatest', 'aXb']],
  ];
  for (const [sought, expected] of cases)
    assert.deepEqual(replaced(slides, { replacement: 'X', ...sought }), expected, JSON.stringify(sought));
});

test('a text that only stands with typeset signs is found as it is typed, and keeps them', () => {
  const slides = ['We don’t know – “yet”', "don't"].map(text => box(run(text)));
  // The dash and quotes typed plainly match the typeset ones, and the new words take over the
  // signs found there. In the second case slide two has the straight apostrophe exactly as sought,
  // so the curly one on slide one is left alone.
  const cases: readonly [string, string, string[]][] = [
    ['know - "yet"', 'say - "now"', ['We don’t say – “now”', "don't"]],
    // One that stands as it is written is meant alone.
    ["don't", "can't", ['We don’t know – “yet”', "can't"]],
  ];
  for (const [find, replacement, expected] of cases)
    assert.deepEqual(replaced(slides, { find, replacement }), expected);
});

test('a single replacement begins at its slide and goes on at the first one', () => {
  const slides = ['one', 'one one', 'two'].map(text => box(run(text)));
  const once = { find: 'one', replacement: 'X', all: false };
  // Starting at the second slide, only the first of its two matches changes, and the earlier slide
  // stays.
  assert.deepEqual(replaced(slides, once, 1), ['one', 'X one', 'two']);
  // The last slide has no match, so the search wraps round to the first.
  assert.deepEqual(replaced(slides, once, 2), ['X', 'one one', 'two']);
  // The deck has three slides; an index beyond them is an error, not an empty search.
  assert.throws(() => replaced(slides, { ...once, slideIndexes: [7] }), /Slide 7 does not exist/);
});

test('a text is replaced in diagrams, too', () => {
  const builder = PptxBuilder.fromBuffer(slideFile([box(run('Chief'))]));
  const place = { left: 60, top: 60, width: 300, height: 200 };
  const items = ['Chief', 'Staff', 'Chief of staff'].map(text => ({ level: 0, text }));
  // Both operations share one batch, so the replacement has to find text in a diagram that was
  // inserted just before it.
  runBatch(builder, [
    {
      type: 'smartart.insert',
      slideIndex: 0,
      frameId: 'team',
      box: place,
      layoutId: 'urn:kestro:diagrams:chart',
      items,
    },
    { type: 'deck.replaceText', slideIndex: 0, find: 'Chief', replacement: 'Head' },
  ]);
  const texts = parsePptx(builder.parts).slides[0]!.shapes.map(({ textContent }) => textContent);
  // The first "Head" is the text box, the other three texts are the diagram's items. Shapes
  // without text are left out of the comparison.
  assert.deepEqual(
    texts.filter(text => text !== ''),
    ['Head', 'Head', 'Staff', 'Head of staff'],
  );
});
