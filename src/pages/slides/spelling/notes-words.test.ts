/*
 * Checks which words of a slide's notes are offered for spelling and in which language, and that a
 * walk through the slides finds and corrects a word there.
 */
import assert from 'node:assert/strict';
import { test } from 'node:test';
import { wordsInNotes } from './notes-words.ts';
import { slideSpelling } from './slide-spelling.ts';

test('words of notes are checked in their own language, unless nobody wants that', () => {
  const text = 'Say hello\nGrüß Gott Mistke';
  // Places count from the start of the whole notes, not of a line, so they can cut the word out of
  // the full text.
  const words = (rest: object) =>
    wordsInNotes({ partPath: '', text, ...rest }).map(
      ({ start, end, language }) => `${text.slice(start, end)} ${language}`,
    );
  // "Grüß Gott " fills 10 to 20 and "Mistke" 20 to 26; the first line has no entry and falls back
  // to en-US.
  const languages = [
    { start: 10, end: 20, lang: 'de-DE' },
    { start: 20, end: 26, lang: 'de-DE', noProof: true },
  ];
  assert.deepEqual(words({ languages }), ['Say en-US', 'hello en-US', 'Grüß de-DE', 'Gott de-DE']);
  assert.equal(words({ lang: 'de-DE' }).at(-1), 'Mistke de-DE');
  assert.deepEqual(words({ noProof: true }), []);
});

test('the check of all slides comes to their notes, too, and corrects words there', async () => {
  const notes = { partPath: '', text: 'Thank the taem' };
  const edits: object[] = [];
  const view = {
    ...{ deck: { slides: [{ index: 0, shapes: [], notes }] }, current: 0, spelling: {}, showsNotes: true },
    ...{ notes: { mark: () => undefined }, showSlide: () => undefined },
    edit: (operations: object[]) => edits.push(...operations),
  } as unknown as Parameters<typeof slideSpelling>[0];
  const walk = slideSpelling(view);
  // Picks the last word offered, as if a dictionary had rejected it.
  const found = await walk.next(async words => words.at(-1));
  assert.equal(found?.word, 'taem');
  await walk.correct(found, 'team');
  assert.deepEqual(edits, [{ type: 'slide.notes', slideIndex: 0, text: 'Thank the team', marks: [] }]);
});
