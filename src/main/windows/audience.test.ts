/*
 * Drives one slide show from start to end against a fake shell: windows are entries in a Map, and
 * requests arrive through the page of `memoryShell`. The interval is mocked, so the check for an
 * unplugged display runs only when the test moves the clock. The fake `destroy` calls the handler
 * registered through `closed`, which is how the presenter comes to be told.
 */
import assert from 'node:assert/strict';
import { test } from 'node:test';
import { audienceChannels } from '#shared/channels/audience.ts';
import type { Bounds, Display, WindowId, WindowRequest } from '#shell/shell.ts';
import { memoryShell } from '#test-support/memory-shell.ts';
import { answerAudience } from './audience.ts';

const display = (x: number, width: number): Display => {
  const bounds = { x, y: 0, width, height: 900 };
  return { bounds, workArea: bounds, scale: 1 };
};

test('the audience’s window fills the display that the presenter doesn’t use, and goes with it', async t => {
  // Only the interval is mocked; the `setImmediate` awaited below still has to run for real.
  t.mock.timers.enable({ apis: ['setInterval'] });
  const { messages, page } = memoryShell();
  const open = new Map<WindowId, Bounds | undefined>();
  let displays = [display(0, 1600), display(1600, 1280)];
  let closed = (_: WindowId) => {};
  const told: string[] = [];
  answerAudience({
    windows: {
      open: async ({ bounds, parent }: WindowRequest) => {
        assert.equal(parent, 1);
        open.set(7, bounds);
        return 7;
      },
      place: async (window, to) => void open.set(window, to.bounds),
      bounds: async () => ({ bounds: { x: 100, y: 100, width: 1000, height: 700 }, state: 'normal' }),
      exists: window => open.has(window),
      destroy: async window => {
        open.delete(window);
        closed(window);
      },
      closed(handler) {
        closed = handler;
        return () => {};
      },
    },
    displays: { all: async () => displays },
    messages,
    senders: { sendTo: (window, channel) => told.push(`${window} ${channel.name}`) },
  });
  assert.equal(await page.ask(audienceChannels.openAudience, { road: 'a' }), true);
  // The presenter spans x 100 to 1100, within the first display (0 to 1600), so the second one is
  // chosen.
  assert.deepEqual(open.get(7), displays[1]!.bounds);
  // The other display is unplugged.
  displays = displays.slice(0, 1);
  t.mock.timers.tick(2000);
  // The tick only starts the check. Its awaited steps, down to `destroy`, finish before this
  // immediate fires.
  await new Promise(done => setImmediate(done));
  assert.deepEqual([open.size, told], [0, ['1 audience:closed']]);
  assert.equal(await page.ask(audienceChannels.openAudience, { road: 'b' }), false);
});
