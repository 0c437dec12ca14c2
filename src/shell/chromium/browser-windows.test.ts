/*
 * Checks how requests to close one window join or ask anew, with a stub browser whose windows end
 * as soon as they are destroyed. Two promises hold the question's handler at chosen points, so the
 * third request falls between the question's end and the handler's answer.
 */
import assert from 'node:assert/strict';
import { test } from 'node:test';
import type { WindowId } from '#shell/shell.ts';
import { Signal } from '#shell/signal.ts';
import { BrowserWindows } from './browser-windows.ts';

/** Windows without a browser behind them. */
function emptyWindows(): BrowserWindows {
  const closed = new Signal<WindowId>();
  const browser = {
    closed: closed.subscribe,
    crashed: () => () => undefined,
    open: async (id: WindowId) => ({ enter: async () => undefined, destroy: async () => closed.emit(id) }),
  };
  const server = { admit: () => ({ secret: '' }), dismiss: () => undefined };
  return new BrowserWindows(browser as never, server as never, { bridge: () => '', uiLocale: () => 'en' });
}

test('a window is closed by who asks again right after Cancel, and asks once while its question stands', async () => {
  const windows = emptyWindows();
  const address = 'app://page/';
  const window = await windows.open({ address });
  const cancel = Promise.withResolvers<void>();
  const goOn = Promise.withResolvers<void>();
  let questions = 0;
  windows.holdClose(async parent => {
    if (++questions === 2) return true;
    const question = await windows.openDialog({ address, parent });
    await cancel.promise;
    await windows.destroy(question);
    // The window behind takes its input back.
    await goOn.promise;
    return false;
  });
  const asked = [windows.close(window), windows.close(window)];
  cancel.resolve();
  // Lets pending promise callbacks run, so the question is gone and marked as answered before the
  // third request.
  await new Promise(setImmediate);
  asked.push(windows.close(window));
  goOn.resolve();
  await Promise.all(asked);
  // Three requests, two questions: the second joined the first, the third waited for its refusal
  // and asked again.
  assert.deepEqual([questions, windows.exists(window)], [2, false]);
});
