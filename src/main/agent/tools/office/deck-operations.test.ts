import assert from 'node:assert/strict';
import { test } from 'node:test';
import { blankDocumentBytes } from '#main/documents/blanks/blank-document.ts';
import { editDeck } from '#pptx/generate/edit-deck.ts';
import { parsePptx } from '#pptx/reading/parse-pptx.ts';
import { toldOperations } from './deck-operations.ts';

test('what a model is told of presentations works as it stands, one after the other', async () => {
  const blank = blankDocumentBytes('pptx', { languageTag: 'en-US' });
  const second = { type: 'deck.duplicateSlide', slideIndex: 0 };
  const told = toldOperations.map(({ example }) => ({ ...example }));
  const deck = parsePptx(await editDeck(blank, [second, ...told], 'Agent'));
  assert.equal(deck.slides.length, 3);
});
