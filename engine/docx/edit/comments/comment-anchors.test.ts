/*
 * Reads one small paragraph through the whole path from a packed document to `commentMarkers` and
 * checks the order and offsets of the marks.
 */
import assert from 'node:assert/strict';
import { test } from 'node:test';
import { WordEditingDocument } from '#docx/edit/document/editing-document.ts';
import { parseDocx } from '#docx/read/open-document.ts';
import { wordFile } from '#test-support/office-file.ts';
import { commentMarkers } from './comment-anchors.ts';

test('a comment’s range and mark stand where its text does', () => {
  const t = (text: string) => `<w:r><w:t>${text}</w:t></w:r>`;
  // Marks have no width: the range starts behind `ab` at 2 and ends behind `cd` at 4, where the
  // reference stands too; the bookmark yields nothing.
  const body = `<w:p><w:bookmarkStart w:id="9" w:name="x"/>${t('ab')}<w:commentRangeStart w:id="3"/>${t('cd')}<w:commentRangeEnd w:id="3"/><w:r><w:commentReference w:id="3"/></w:r>${t('e')}</w:p>`;
  const { paragraphs } = new WordEditingDocument(parseDocx(wordFile(body)));
  assert.deepEqual(
    commentMarkers(paragraphs[0]!.node).map(({ id, kind, offset }) => `${id} ${kind} ${offset}`),
    ['3 commentRangeStart 2', '3 commentRangeEnd 4', '3 reference 4'],
  );
});
