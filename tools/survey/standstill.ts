// How long a window's threads answer nothing while documents open in it and are typed into.
import type { Page } from 'playwright-core';

/** The longest silence of each, in milliseconds. */
export interface Standstill {
  /** The page itself: nothing that is pressed or clicked does anything. */
  readonly window: number;
  /** The worker that holds a workbook. */
  readonly workbook: number;
  /** The main process: no window opens, saves or closes anything. */
  readonly application: number;
}

interface Watch {
  begin(): void;
  take(): Standstill;
  /** For how many milliseconds all have answered at once. */
  quiet(): number;
}

/** Watches from now on. */
export async function watchThreads(page: Page): Promise<void> {
  await page.evaluate(watch);
}

/** Settles once all threads have answered at once for so long from now on, and after `most` milliseconds anyway. */
export async function calm(page: Page, ms: number, most: number): Promise<void> {
  await page.evaluate(() => (globalThis as { threads?: Watch }).threads!.begin());
  const isCalm = (least: number) => (globalThis as { threads?: Watch }).threads!.quiet() >= least;
  await page.waitForFunction(isCalm, ms, { timeout: most, polling: 100 }).catch(() => {});
}

/** What was noticed since the last call. */
export function noticed(page: Page): Promise<Standstill> {
  return page.evaluate(() => (globalThis as { threads?: Watch }).threads!.take());
}

/** Runs in the page, and sees nothing of this file. */
function watch(): void {
  const every = 10;
  /** Less is no standstill. */
  const least = 300;
  const longest = { window: 0, workbook: 0, application: 0 };
  const open = new Map<keyof typeof longest, number>();
  let lastSlow = performance.now();
  const note = (who: keyof typeof longest, ms: number) => {
    longest[who] = Math.max(longest[who], Math.round(ms));
    if (ms > least) lastSlow = performance.now();
  };
  let last = performance.now();
  setInterval(() => {
    const now = performance.now();
    note('window', now - last - every);
    last = now;
  }, every);
  const ended = new WeakSet<Worker>();
  /** Asks again and again as soon as there is an answer. */
  const ask = async (
    who: 'workbook' | 'application',
    question: () => Promise<unknown>,
    isOver = () => false,
  ) => {
    while (!isOver()) {
      const since = performance.now();
      open.set(who, since);
      await question().catch(() => {});
      open.delete(who);
      note(who, performance.now() - since);
      await new Promise(done => setTimeout(done, every));
    }
  };
  // biome-ignore lint/suspicious/noExplicitAny: the page's own object, typed on the other side
  const { kestro } = globalThis as any;
  void ask('application', () => kestro.request({ kind: 'request', name: 'test:menu' }));
  const { postMessage, terminate } = Worker.prototype;
  Worker.prototype.postMessage = function (this: Worker, ...sent: Parameters<typeof postMessage>) {
    postMessage.apply(this, sent);
    if (sent[0]?.host !== 'open') return;
    // No request of the workbook's own has such a number.
    let id = 1e12;
    const isAnswered = (answer: (value: unknown) => void) => {
      const hear = ({ data }: MessageEvent) => {
        if (data?.id !== id) return;
        this.removeEventListener('message', hear);
        answer(undefined);
      };
      this.addEventListener('message', hear);
    };
    const question = () => {
      postMessage.call(this, { id: ++id, host: 'addFaces', args: [[]] });
      return new Promise(isAnswered);
    };
    void ask('workbook', question, () => ended.has(this));
  } as typeof postMessage;
  Worker.prototype.terminate = function (this: Worker) {
    ended.add(this);
    open.delete('workbook');
    terminate.call(this);
  };
  const threads: Watch = {
    begin() {
      lastSlow = performance.now();
    },
    take() {
      const now = performance.now();
      for (const [who, since] of open) note(who, now - since);
      const taken = { ...longest };
      longest.window = longest.workbook = longest.application = 0;
      return taken;
    },
    quiet() {
      const now = performance.now();
      const waits = [...open.values()].some(since => now - since > least);
      return waits ? 0 : now - lastSlow;
    },
  };
  Object.assign(globalThis, { threads });
}
