// A machine that is busy all the time, to see what becomes of what a person does meanwhile.
import type { Page } from 'playwright-core';

/** Whatever the page tells its workers and the main process reaches them this much later, in its order. */
export const slowWorkers = (page: Page, ms: number): Promise<void> =>
  page.evaluate(wait => {
    // biome-ignore lint/suspicious/noExplicitAny: the page's own object
    const slow = globalThis as any;
    slow.waitForWorkers = wait;
    if (slow.waiting) return;
    slow.waiting = [];
    const later = (send: () => void) => {
      slow.waiting.push(send);
      setTimeout(() => slow.waiting.shift()(), slow.waitForWorkers);
    };
    const { postMessage } = Worker.prototype;
    Worker.prototype.postMessage = function (...sent: unknown[]) {
      later(() => Reflect.apply(postMessage, this, sent));
    };
    const { send } = WebSocket.prototype;
    WebSocket.prototype.send = function (sent) {
      later(() => this.readyState === WebSocket.OPEN && send.call(this, sent));
    };
  }, ms);
