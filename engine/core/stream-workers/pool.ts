// A few small workers that inflate and deflate large parts beside the thread that shows the document.
import { type StreamAnswer, type StreamJob, type StreamResult, streamWorkerSource } from './worker-source.ts';

/** What the pool needs of a worker; a page's `Worker` is one. */
export interface StreamWorker {
  onmessage: ((event: { readonly data: unknown }) => void) | null;
  onerror: ((event: { preventDefault?(): void }) => void) | null;
  postMessage(message: unknown, transfer: Transferable[]): void;
  terminate(): void;
}

const mostWorkers = 4;
const idleMs = 10_000;

type Starter = (source: string) => StreamWorker;
let start: Starter | undefined = typeof Worker === 'undefined' ? undefined : startPageWorker;
let sourceUrl: string | undefined;

/** Workers without work, each with the timer that will end it. */
const idle: { readonly worker: StreamWorker; readonly timer: ReturnType<typeof setTimeout> }[] = [];
/** Wakes the jobs that wait for a worker, first come first served. */
const waiting: (() => void)[] = [];
let busy = 0;

function startPageWorker(source: string): StreamWorker {
  sourceUrl ??= URL.createObjectURL(new Blob([source], { type: 'text/javascript' }));
  return new Worker(sourceUrl) as StreamWorker;
}

/** Tells how workers are started where there is no page; nothing turns them off. */
export function setStreamWorkers(starter: Starter | undefined): void {
  start = starter;
}

/** Whether workers can be had here; without them callers do the same work on their own thread. */
export function hasStreamWorkers(): boolean {
  return start !== undefined;
}

/**
 * Has a worker do a job. The job's `data` must own its whole buffer, which is handed over. Rejects where no worker
 * runs, and when one fails; a worker that failed is never used again. `piece` takes the inflated bytes as they come.
 */
export async function runStreamJob(
  job: StreamJob,
  piece: (bytes: Uint8Array) => void = () => {},
): Promise<StreamResult> {
  const worker = await takeWorker();
  return new Promise((done, fail) => {
    worker.onmessage = ({ data }) => {
      const answer = data as StreamAnswer;
      if ('piece' in answer) return piece(answer.piece);
      release(worker);
      done(answer.result);
    };
    worker.onerror = event => {
      event.preventDefault?.();
      worker.terminate();
      leave();
      fail(new Error('A stream worker failed'));
    };
    worker.postMessage(job, [job.data.buffer as ArrayBuffer]);
  });
}

async function takeWorker(): Promise<StreamWorker> {
  while (busy >= mostWorkers) await new Promise<void>(done => waiting.push(done));
  const free = idle.pop();
  clearTimeout(free?.timer);
  const worker = free?.worker ?? start?.(streamWorkerSource);
  if (worker === undefined) throw new Error('No stream worker can run here');
  busy++;
  return worker;
}

function leave(): void {
  busy--;
  waiting.shift()?.();
}

function release(worker: StreamWorker): void {
  worker.onmessage = null;
  worker.onerror = null;
  const timer = setTimeout(() => {
    const at = idle.findIndex(each => each.worker === worker);
    idle.splice(at, 1);
    worker.terminate();
  }, idleMs);
  // In Node.js a waiting timer would keep the program alive.
  if (typeof timer === 'object') timer.unref();
  idle.push({ worker, timer });
  leave();
}
