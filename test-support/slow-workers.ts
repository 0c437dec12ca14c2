// A worker that is busy all the time, to see what becomes of what a person does meanwhile.
import type { Page } from 'playwright-core';

/** Whatever the page tells its workers reaches them this much later, in its order. */
export const slowWorkers = (page: Page, ms: number): Promise<void> =>
  page.evaluate(wait => {
    // biome-ignore lint/suspicious/noExplicitAny: the page's own object
    const slow = globalThis as any;
    slow.waitForWorkers = wait;
    if (slow.waiting) return;
    slow.waiting = [];
    const post = Worker.prototype.postMessage;
    Worker.prototype.postMessage = function (...sent: unknown[]) {
      slow.waiting.push(() => Reflect.apply(post, this, sent));
      setTimeout(() => slow.waiting.shift()(), slow.waitForWorkers);
    };
  }, ms);
