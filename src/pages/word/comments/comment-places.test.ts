/*
 * Checks that `shownComments` drops finished discussions with answers at any depth, drops comments
 * without a reference in the text, and then filters by author.
 */
import assert from 'node:assert/strict';
import { test } from 'node:test';
import type { WordComment } from '#docx/model/notes.ts';
import { parseDocx } from '#docx/read/open-document.ts';
import { wordFile } from '#test-support/office-file.ts';
import { shownComments } from './comment-places.ts';

test('a discussion that is done is hidden with all its answers', () => {
  const comment = (id: string, more: Partial<WordComment> = {}): WordComment => ({
    id,
    author: 'Ann',
    paragraphs: [],
    ...more,
  });
  const mark = (id: string) => `<w:r><w:commentReference w:id="${id}"/></w:r>`;
  // Only two comments get a reference in the text. "gone with its text" has none, so it and its
  // answer must not appear.
  const read = parseDocx(wordFile(`<w:p>${mark('done')}${mark('open')}</w:p>`));
  const comments = [
    comment('done', { resolved: true }),
    comment('open'),
    comment('answer', { parentId: 'done' }),
    comment('answer to it', { parentId: 'answer' }),
    comment('other', { parentId: 'open', author: 'Bob' }),
    comment('gone with its text'),
    comment('answer to that', { parentId: 'gone with its text' }),
  ];
  const shown = (authors?: readonly string[]) =>
    shownComments({ ...read, comments }, { view: 'all', ...(authors && { authors }) });
  assert.deepEqual(
    shown().map(({ id }) => id),
    ['open', 'other'],
  );
  // Authors are judged comment by comment: Bob's answer stays although Ann's comment above it is
  // filtered out.
  assert.deepEqual(
    shown(['Bob']).map(({ id }) => id),
    ['other'],
  );
});
