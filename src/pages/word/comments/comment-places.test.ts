import assert from 'node:assert/strict';
import { test } from 'node:test';
import type { WordDocumentModel } from '#docx/model/document.ts';
import type { WordComment } from '#docx/model/notes.ts';
import { shownComments } from './comment-places.ts';

test('a discussion that is done is hidden with all its answers', () => {
  const comment = (id: string, more: Partial<WordComment> = {}): WordComment => ({
    id,
    author: 'Ann',
    paragraphs: [],
    ...more,
  });
  const comments = [
    comment('done', { resolved: true }),
    comment('open'),
    comment('answer', { parentId: 'done' }),
    comment('answer to it', { parentId: 'answer' }),
    comment('other', { parentId: 'open', author: 'Bob' }),
  ];
  const shown = (authors?: readonly string[]) =>
    shownComments({ comments } as unknown as WordDocumentModel, { view: 'all', ...(authors && { authors }) });
  assert.deepEqual(
    shown().map(({ id }) => id),
    ['open', 'other'],
  );
  assert.deepEqual(
    shown(['Bob']).map(({ id }) => id),
    ['other'],
  );
});
