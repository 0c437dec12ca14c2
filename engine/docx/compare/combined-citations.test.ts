/*
 * Checks that combining two copies of a document, each with a citation of its own, numbers the
 * citations and the bibliography anew. The common original is built first, with its style and a
 * paragraph for the bibliography. Then `citing` edits one copy for each reviewer in a separate
 * session, and the combined text is matched against one pattern.
 */
import assert from 'node:assert/strict';
import { test } from 'node:test';
import { caretAt } from '#docx/edit/document/positions.ts';
import { insertCitation } from '#docx/edit/references/citations/citations.ts';
import { emptySource } from '#docx/edit/references/citations/source.ts';
import { putSource, setCitationStyle } from '#docx/edit/references/citations/source-list.ts';
import { insertBibliography } from '#docx/edit/references/contents/contents-block.ts';
import { updateBibliographies } from '#docx/edit/references/contents/update-contents.ts';
import { WordEditorSession } from '#docx/editor/editor-session.ts';
import { parseDocx } from '#docx/read/open-document.ts';
import { wordFile } from '#test-support/office-file.ts';
import { combineDocuments } from './compare-documents.ts';

const line = (text: string) => `<w:p><w:r><w:t>${text}</w:t></w:r></w:p>`;

/** The file once a sentence cites a book of that title, which the bibliography names. */
function citing(file: Uint8Array, paragraph: number, title: string, author = ''): Uint8Array {
  const session = new WordEditorSession(parseDocx(file));
  const options = author ? { track: { author, date: '2026-01-01T00:00:00Z' } } : {};
  // Both copies use this one tag for different books, so the tag alone can't tell them apart once
  // they are combined.
  session.run('', putSource({ ...emptySource, tag: 'Roe08', title, author: 'Roe, Ann', year: '2008' }));
  // Offset 3 is the end of `one` or `two`. The caret has to be set first, as the insertion is
  // given no place.
  session.select(caretAt(paragraph, 3));
  const asked = { pages: '', prefix: '', suffix: '', omitAuthor: false, omitYear: false, omitTitle: false };
  session.run('', insertCitation({ ...asked, tags: ['Roe08'] }), options);
  session.run('', updateBibliographies);
  return session.document.package.toBytesView();
}

test('what two reviewers cite has a number each, and its line in the bibliography', () => {
  const session = new WordEditorSession(parseDocx(wordFile(line('one') + line('two') + line(''))));
  session.run('', setCitationStyle('IEEE'));
  session.select(caretAt(2, 0));
  session.run('', insertBibliography('BIBLIOGRAPHY'));
  const original = session.document.package.toBytesView();
  const [ann, ben] = [citing(original, 0, 'Trees', 'Ann'), citing(original, 1, 'Rivers', 'Ben')];
  const combined = parseDocx(combineDocuments(ann, ben, { author: 'Eve', date: '2026-01-02T00:00:00Z' })!);
  const texts = new WordEditorSession(combined).document.paragraphs.map(({ text }) => text);
  // Ben's copy cites a single book, yet its number has to be 2 here, since his sentence follows
  // Ann's.
  assert.match(texts.join('|'), /^one ?\[1\]\|two ?\[2\]\|.*\[1\].*Trees.*\|\[2\].*Rivers/);
});
