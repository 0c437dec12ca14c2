/*
 * Checks that a drop cap, which is a paragraph of its own, counts with the text beside it, in a
 * selection as in the whole model.
 */
import assert from 'node:assert/strict';
import { test } from 'node:test';
import { WordEditorSession } from '#docx/editor/editor-session.ts';
import { parseDocx } from '#docx/read/open-document.ts';
import { wordFile } from '#test-support/office-file.ts';
import { countsOf, documentCounts, selectedTexts } from './word-count.ts';

test('a drop cap belongs to the word beside it, in the whole text as in what is selected', () => {
  const cap = '<w:p><w:pPr><w:framePr w:dropCap="drop" w:lines="3"/></w:pPr><w:r><w:t>O</w:t></w:r></w:p>';
  const text = (said: string) => `<w:p><w:r><w:t>${said}</w:t></w:r></w:p>`;
  const session = new WordEditorSession(parseDocx(wordFile(cap + text('nce upon a time') + text('The end'))));
  const all = { anchor: { paragraph: 0, offset: 0 }, focus: { paragraph: 2, offset: 7 } };
  const counts = countsOf(selectedTexts({ session, options: {}, selection: all }));
  // The cap joins the next text, which leaves `Once upon a time` and `The end`: 4 + 2 words in 2
  // paragraphs.
  assert.deepEqual([counts.words, counts.paragraphs], [6, 2]);
  assert.deepEqual(counts, documentCounts(session.document.model));
});
