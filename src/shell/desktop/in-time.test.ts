/*
 * Uses waits of 10 ms and promises settled by hand to check that a silent folder is not asked
 * again until its answer comes.
 */
import assert from 'node:assert/strict';
import { test } from 'node:test';
import { inTime, orTimedOut } from './in-time.ts';

test('a drive that never answers is asked once, and waited for only a moment', async () => {
  let asked = 0;
  const { promise: answer, resolve: comesBack } = Promise.withResolvers<string>();
  const ask = () => {
    asked++;
    return answer;
  };
  assert.equal(await inTime('/gone/a.docx', ask, 'late', 10), 'late');
  // Another file of the same folder: it gets 'late' without a second question.
  assert.equal(await inTime('/gone/b.docx', ask, 'late', 10), 'late');
  assert.equal(asked, 1);
  assert.equal(await inTime('/here/a.docx', async () => 'there', 'late', 10), 'there');
  comesBack('there');
  // Lets the late answer arrive, which frees the folder for questions again.
  await answer;
  assert.equal(await inTime('/gone/b.docx', ask, 'late', 10), 'there');
});

test('a drive that never answers fails as one that the system gave up', async () => {
  await assert.rejects(orTimedOut(new Promise(() => {}), 10), { code: 'ETIMEDOUT' });
  assert.equal(await orTimedOut(Promise.resolve('there')), 'there');
});
