/*
 * Compares the marks for small decks parsed from memory, with a stub of the bridge answering for
 * the dictionary. The stub is put in place before storedMarks is first called, because the words
 * are judged through it.
 */
import assert from 'node:assert/strict';
import { test } from 'node:test';
import { type Kestro, useKestro } from '#bridge/kestro.ts';
import type { DeckModel } from '#pptx/deck-model/deck.ts';
import { parsePptx } from '#pptx/reading/parse-pptx.ts';
import type { WordsInLanguage } from '#shared/channels/spelling.ts';
import { slideFile } from '#test-support/office-file.ts';
import { storedMarks } from './stored-marks.ts';

const deckOf = (...paragraphs: readonly string[]): DeckModel => {
  const lines = paragraphs.map(text => {
    const language = text.startsWith('Une') ? 'fr-FR' : 'en-US';
    return `<a:p><a:r><a:rPr lang="${language}"/><a:t>${text}</a:t></a:r></a:p>`;
  });
  const shape = `<p:sp><p:nvSpPr><p:cNvPr id="2" name="T"/><p:cNvSpPr/><p:nvPr/></p:nvSpPr><p:spPr/><p:txBody><a:bodyPr/><a:lstStyle/>${lines.join('')}</p:txBody></p:sp>`;
  return parsePptx(slideFile([shape]));
};

test('a save marks what was written here, and leaves other paragraphs and languages to other programs', async () => {
  useKestro({
    on: () => () => {},
    request: async ({ name }: { readonly name: string }, { language, words }: WordsInLanguage) => {
      if (name !== 'spelling:check') return 'unavailable';
      // One answer for each word, true where it is right. The null for French leaves its words
      // without a verdict.
      return language === 'en-US' ? words.map(word => word !== 'Mistke') : null;
    },
  } as unknown as Kestro);
  const opened = deckOf('Mistke of others', 'House');
  const deck = deckOf('Mistke of others', '😀 Mistke', 'Une maizon');
  const marked = (place: number, start: number) => ({
    paragraph: place,
    misspelt: [{ start, end: start + 6 }],
  });
  const texts = (paragraphs: readonly object[]) => [
    { type: 'text.misspelt', slideIndex: 0, texts: [{ shapeId: '2', paragraphs }] },
  ];
  // The emoji is two UTF-16 units but one character, so the word starts at 2 and not at 3.
  // Paragraph 0 was there at opening, and paragraph 2 has no verdict.
  assert.deepEqual(await storedMarks(deck, opened), texts([marked(1, 2)]));
  // With nothing to compare to, paragraph 0 counts as changed, too.
  assert.deepEqual(await storedMarks(deck, undefined), texts([marked(0, 0), marked(1, 2)]));
  // The very same slide objects are passed over.
  assert.deepEqual(await storedMarks(opened, opened), []);
});
