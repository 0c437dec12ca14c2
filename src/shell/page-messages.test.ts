/*
 * Exercises messaging from both ends: handlers are registered on the shell's side, and pages ask,
 * tell and close against them. Each test starts with a shell of its own. The expected values are
 * chosen so that an answer, event or close on the wrong line shows.
 */
import assert from 'node:assert/strict';
import { test } from 'node:test';
import { event, message, request } from '#shared/channels/channel.ts';
import { memoryShell } from '#test-support/memory-shell.ts';
import { UserFacingError } from '#types/errors.ts';

const double = request<{ value: number }, { value: number }>('test:double');
const tell = message<string>('test:tell');
const news = event<string>('test:news');

test('requests are answered on their own line, and failures arrive as they were thrown', async () => {
  const { messages, page, openPage } = memoryShell();
  const other = openPage(2);
  messages.answer(double, async ({ value }, sender) => {
    if (value < 0) throw new UserFacingError('Not below nothing.');
    // The window goes into the sum, so a crossed answer shows: 1 from window 1 gives 2 + 100, and
    // 2 from window 2 gives 4 + 200.
    return { value: value * 2 + sender.window * 100 };
  });
  assert.deepEqual(await Promise.all([page.ask(double, { value: 1 }), other.ask(double, { value: 2 })]), [
    { value: 102 },
    { value: 204 },
  ]);
  await assert.rejects(page.ask(double, { value: -1 }), UserFacingError);
  await assert.rejects(page.ask(request('test:nobody'), 1), /Nobody answers/);
  // A second handler throws at the call itself, not through a promise.
  assert.throws(() => messages.answer(double, question => question), /is taken/);
});

test('a page that loaded again gets the messages, and the line it left closes nothing', () => {
  const { messages, page, openPage } = memoryShell();
  const heard: string[] = [];
  messages.listen(tell, text => {
    heard.push(text);
  });
  const port = messages.openPort(1, 'deck');
  let closed = 0;
  port.closed(() => closed++);
  const again = openPage(1);
  // The old line closes only after its successor stands, and the window's port has to outlive
  // that.
  page.close();
  messages.send(1, news, 'hello');
  again.tell(tell, 'hi');
  assert.deepEqual([page.events(news), again.events(news), heard, closed], [[], ['hello'], ['hi'], 0]);
  again.close();
  assert.equal(closed, 1);
});

test('a synchronous read always gets a text', async () => {
  const { messages } = memoryShell();
  const sender = { window: 1, isMainFrame: true, frameAddress: '' };
  messages.answerRead('a', () => 'text');
  messages.answerRead('b', () => {
    // A handler that throws and a channel without one, `c`, both settle with the fallback text
    // instead of rejecting.
    throw new Error('no');
  });
  assert.deepEqual(await Promise.all(['a', 'b', 'c'].map(channel => messages.read(channel, sender))), [
    'text',
    '',
    '',
  ]);
});
