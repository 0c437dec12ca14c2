/*
 * Checks that a comment begun in one session finds its paragraph again after the view has got a
 * newly read document with other paragraphs above it.
 */
import assert from 'node:assert/strict';
import { test } from 'node:test';
import { WordEditorSession } from '#docx/editor/editor-session.ts';
import { runRecord } from '#docx/editor/run-record.ts';
import { parseDocx } from '#docx/read/open-document.ts';
import type { WordRooms } from '#pages/word/word-rooms.ts';
import { wordFile } from '#test-support/office-file.ts';
import { WordComments } from './word-comments.ts';

const opened = (...texts: readonly string[]) =>
  new WordEditorSession(
    parseDocx(wordFile(texts.map(text => `<w:p><w:r><w:t>${text}</w:t></w:r></w:p>`).join(''))),
  );

test('a comment that is being written stays with its text when the file is read anew', () => {
  const mine = opened('first', 'last');
  // Puts "mine" behind the first paragraph, so it is paragraph 1 when selected.
  runRecord(mine, { op: 'insert_markdown', after: 0, markdown: 'mine' });
  mine.select({ anchor: { paragraph: 1, offset: 0 }, focus: { paragraph: 1, offset: 4 } });
  const view = { session: mine, selection: mine.selection, textPosition: () => undefined };
  const comments = new WordComments(view as unknown as WordRooms);
  const comment = comments.begin();
  // The new session must be in the view before `follow`, which takes the old document as its
  // argument and the new one from the view.
  view.session = opened('theirs', 'theirs, too', 'first', 'mine', 'last');
  comments.follow(mine.document);
  // "mine" has moved from paragraph 1 to 3, with its offsets unchanged.
  assert.deepEqual(comment.edit('Why?')?.on, {
    anchor: { paragraph: 3, offset: 0 },
    focus: { paragraph: 3, offset: 4 },
  });
});
