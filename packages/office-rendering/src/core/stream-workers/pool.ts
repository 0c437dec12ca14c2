// A few small workers that inflate and deflate large parts beside the thread that shows the document.
import { type StreamJob, type StreamResult, streamWorkerSource } from './worker-source.ts';

/** What the pool needs of a worker; a page's `Worker` is one. */
export interface StreamWorker {
  onmessage: ((event: { readonly data: unknown }) => void) | null;
  onerror: ((event: { preventDefault?(): void }) => void) | null;
  postMessage(message: unknown, transfer: Transferable[]): void;
  terminate(): void;
}

const mostIdle = 4;
const idleMs = 10_000;
const idle: { readonly worker: StreamWorker; readonly timer: ReturnType<typeof setTimeout> }[] = [];

let start: ((source: string) => StreamWorker) | undefined =
  typeof Worker === 'undefined' ? undefined : startPageWorker;
let sourceUrl: string | undefined;

function startPageWorker(source: string): StreamWorker {
  sourceUrl ??= URL.createObjectURL(new Blob([source], { type: 'text/javascript' }));
  return new Worker(sourceUrl) as StreamWorker;
}

/** Tells how workers are started where there is no page. Nothing turns them off. */
export function useStreamWorkers(starter: ((source: string) => StreamWorker) | undefined): void {
  start = starter;
}

/** Whether workers can be had here; without them callers do the same work on their own thread. */
export function hasStreamWorkers(): boolean {
  return start !== undefined;
}

/**
 * Has a worker do a job. The job's `data` must own its whole buffer, which is handed over. Rejects where no worker
 * runs, and when one fails; a worker that failed is never used again.
 */
export function runStreamJob(job: StreamJob): Promise<StreamResult> {
  return new Promise((done, fail) => {
    const worker = takeWorker();
    worker.onmessage = ({ data }) => {
      release(worker);
      done(data as StreamResult);
    };
    worker.onerror = event => {
      event.preventDefault?.();
      worker.terminate();
      fail(new Error('A stream worker failed'));
    };
    worker.postMessage(job, [job.data.buffer as ArrayBuffer]);
  });
}

function takeWorker(): StreamWorker {
  const free = idle.pop();
  if (free !== undefined) {
    clearTimeout(free.timer);
    return free.worker;
  }
  if (start === undefined) throw new Error('No stream worker can run here');
  return start(streamWorkerSource);
}

function release(worker: StreamWorker): void {
  worker.onmessage = null;
  worker.onerror = null;
  if (idle.length >= mostIdle) {
    worker.terminate();
    return;
  }
  const timer = setTimeout(() => {
    idle.splice(
      idle.findIndex(each => each.worker === worker),
      1,
    );
    worker.terminate();
  }, idleMs);
  // In Node.js a waiting timer would keep the program alive.
  if (typeof timer === 'object') timer.unref();
  idle.push({ worker, timer });
}
