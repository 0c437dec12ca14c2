// Has source files read by a thread, each within a time. Where no thread comes up, they are read here.
import { readFile } from 'node:fs/promises';
import type { Worker } from 'node:worker_threads';
import { startThread } from '#main/threads/thread-file.ts';
import { extractSegments, type Segment } from './segments.ts';

/** The file couldn't be read this time; it may well be the next. */
export class TransientReadError extends Error {
  override name = 'TransientReadError';
}

export class ExtractTimeoutError extends Error {
  override name = 'ExtractTimeoutError';

  constructor(timeoutMs: number) {
    // Rounded to whole seconds: 8000 gives "8 s", 1500 gives "2 s".
    super(`reading it took longer than ${Math.round(timeoutMs / 1000)} s`);
  }
}

interface Reply {
  readonly id: number;
  readonly ready?: true;
  readonly segments?: readonly Segment[];
  readonly error?: string;
  readonly transient?: true;
}

interface Request {
  readonly path: string;
  /**
   * Takes a promise too, so that #ended can hand a waiting request over to an in-process read.
   */
  readonly done: (segments: readonly Segment[] | Promise<readonly Segment[]>) => void;
  readonly failed: (error: Error) => void;
}

const memoryMb = 1536;

async function inProcess(path: string): Promise<readonly Segment[]> {
  const bytes = await readFile(path).catch(({ message }: Error) => {
    throw new TransientReadError(message);
  });
  return extractSegments(path, bytes);
}

/**
 * Callers of segments() wait in #pending under an id that isn't given out twice. A reply, a
 * timeout or the end of the thread takes the request out of that map, and whichever comes first
 * settles it. The thread is started by the first request and again after it was replaced or ended.
 */
export class Extraction {
  readonly #start: () => Worker;
  readonly #pending = new Map<number, Request>();
  #thread: { readonly worker: Worker; isUp: boolean } | undefined;
  #isUnable = false;
  #last = 0;

  constructor(
    start = () =>
      startThread(new URL('./source-extract.thread.ts', import.meta.url), {
        resourceLimits: { maxOldGenerationSizeMb: memoryMb },
      }),
  ) {
    this.#start = start;
  }

  async segments(path: string, timeoutMs: number): Promise<readonly Segment[]> {
    const thread = this.#running();
    if (!thread) return inProcess(path);
    const id = ++this.#last;
    let timer: NodeJS.Timeout | undefined;
    try {
      return await new Promise((done, failed) => {
        this.#pending.set(id, { path, done, failed });
        timer = setTimeout(() => {
          // False when the request was answered or handed over by #ended in the meantime; then the
          // thread isn't to blame and stays.
          if (!this.#pending.delete(id)) return;
          failed(new ExtractTimeoutError(timeoutMs));
          this.#replace(thread);
        }, timeoutMs);
        thread.worker.postMessage({ id, path });
      });
    } finally {
      clearTimeout(timer);
    }
  }

  #running() {
    if (this.#isUnable) return undefined;
    this.#thread ??= this.#begin();
    return this.#thread;
  }

  #begin() {
    const thread = { worker: this.#start(), isUp: false };
    thread.worker.unref();
    thread.worker.on('message', (reply: Reply) => {
      // Tells #ended whether this thread ever worked. Paths posted before that wait in the port's
      // queue.
      if (reply.ready) thread.isUp = true;
      else this.#answered(reply);
    });
    // An uncaught error brings 'error' and then 'exit'. The first clears #thread, so the second is
    // ignored.
    thread.worker.on('error', error => this.#ended(thread, error));
    thread.worker.on('exit', code =>
      this.#ended(thread, new Error(`the source reader stopped (code ${code})`)),
    );
    return thread;
  }

  #answered({ id, segments, error = '', transient }: Reply): void {
    const request = this.#pending.get(id);
    this.#pending.delete(id);
    // An empty list counts as an answer too: a file without text isn't an error.
    if (segments) request?.done(segments);
    else request?.failed(transient ? new TransientReadError(error) : new Error(error));
  }

  /** What else it was asked goes to the next thread: those files did nothing wrong. */
  #replace(thread: { readonly worker: Worker }): void {
    if (this.#thread !== thread) return;
    // Cleared before terminate(), so that the old thread's 'exit' doesn't fail the waiting
    // requests, and so that #running() starts a new one. They keep their ids and their running
    // timers.
    this.#thread = undefined;
    void thread.worker.terminate();
    for (const [id, { path }] of this.#pending) this.#running()?.worker.postMessage({ id, path });
  }

  #ended(thread: { readonly isUp: boolean }, error: Error): void {
    if (this.#thread !== thread) return;
    this.#thread = undefined;
    const requests = [...this.#pending.values()];
    this.#pending.clear();
    // A thread that never said it was ready won't be tried again by this instance. One that did
    // fails what was waiting, and the next request starts another.
    if (!thread.isUp) {
      console.error('[source-extract] worker unavailable, reading sources in-process:', error);
      this.#isUnable = true;
      for (const { path, done } of requests) done(inProcess(path));
    } else for (const { failed } of requests) failed(error);
  }

  close(): void {
    const { worker } = this.#thread ?? {};
    // Cleared first, so that #ended takes the 'exit' to come for that of an old thread.
    this.#thread = undefined;
    void worker?.terminate();
  }
}
