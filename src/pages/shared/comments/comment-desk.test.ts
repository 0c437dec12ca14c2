import assert from 'node:assert/strict';
import { test } from 'node:test';
import { CommentDesk } from './comment-desk.ts';
import type { CommentEditor, Taken } from './comment-editor.ts';

test('a text that the document refuses, at once or later, is still there to be changed', async () => {
  let taken: Taken = false;
  const asked = { edit: (text: string) => text, post: () => taken, answer: () => taken, change: () => taken };
  const begin = () => asked;
  const editor = { ...asked, begin, edit: (...given: string[]) => given.join(' ') };
  const desk = new CommentDesk(editor as Partial<CommentEditor> as CommentEditor, () => {});
  for (const answer of [false, Promise.resolve(false)] as const) {
    taken = answer;
    desk.drafts.clear();
    desk.begin();
    desk.end('new words');
    desk.answer('7', 'an answer');
    desk.change('8', 'a change');
    await answer;
    assert.deepEqual(Object.fromEntries(desk.drafts), {
      new: 'new words',
      'answer 7': 'an answer',
      'change 8': 'a change',
    });
    assert.ok(desk.pending);
    assert.deepEqual(desk.edits, ['new words', 'answer 7 an answer', 'change 8 a change']);
  }
  taken = true;
  desk.drafts.clear();
  desk.end('new words');
  assert.deepEqual([desk.drafts.size, desk.pending], [0, undefined]);
});
