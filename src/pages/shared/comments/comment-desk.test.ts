import assert from 'node:assert/strict';
import { test } from 'node:test';
import { CommentDesk } from './comment-desk.ts';
import type { CommentEditor, Taken } from './comment-editor.ts';

test('a text that the document refuses, at once or later, is still there to be changed', async () => {
  let taken: Taken = false;
  // The functions read `taken` when they are called, so each assignment below changes the answer
  // of the same editor.
  const asked = { edit: (text: string) => text, post: () => taken, answer: () => taken, change: () => taken };
  const begin = () => asked;
  // The editor's `edit` joins its arguments, while that of the new comment returns the bare text.
  // The expected edits thus show which of the two was asked.
  const editor = { ...asked, begin, edit: (...given: string[]) => given.join(' ') };
  const desk = new CommentDesk(editor as Partial<CommentEditor> as CommentEditor, () => {});
  for (const answer of [false, Promise.resolve(false)] as const) {
    taken = answer;
    desk.drafts.clear();
    desk.begin();
    desk.end('new words');
    desk.answer('7', 'an answer');
    desk.change('8', 'a change');
    // For the promise, the desk's own `then` was attached earlier and so has run once this goes
    // on.
    await answer;
    assert.deepEqual(Object.fromEntries(desk.drafts), {
      new: 'new words',
      'answer 7': 'an answer',
      'change 8': 'a change',
    });
    assert.ok(desk.pending);
    assert.deepEqual(desk.edits, ['new words', 'answer 7 an answer', 'change 8 a change']);
  }
  // The refusal before has put the pending comment back, so `end` can post it without another
  // `begin`.
  taken = true;
  desk.drafts.clear();
  desk.end('new words');
  assert.deepEqual([desk.drafts.size, desk.pending], [0, undefined]);
});

test('what is being written stays with its comment when another program numbered them anew', () => {
  const remark = (id: string, text: string) => ({ id, text, author: 'Ana', date: '2026-05-04' });
  const discussion = (id: string, text: string) => ({ remarks: [remark(id, text)] as const, done: false });
  const before = [discussion('0', 'first'), discussion('1', 'second')];
  // A new comment in front moves the others from 0 and 1 to 1 and 2. Author and date are the same
  // everywhere, so only the text tells them apart.
  const now = [discussion('0', 'new'), discussion('1', 'first'), discussion('2', 'second')];
  const editor: Partial<CommentEditor> = { discussions: () => now };
  const desk = new CommentDesk(editor as CommentEditor, () => {});
  desk.write('answer 0', 'to the first');
  desk.write('change 1', 'the second, changed');
  desk.begun.add('answer 0');
  desk.follow(before);
  assert.deepEqual(
    [[...desk.drafts], [...desk.begun]],
    [
      [
        ['answer 1', 'to the first'],
        ['change 2', 'the second, changed'],
      ],
      ['answer 1'],
    ],
  );
});
