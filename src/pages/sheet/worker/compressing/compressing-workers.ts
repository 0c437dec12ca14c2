// The workers that compress large sheets, so that the one with the open workbook goes on painting.
import type { ChunkHelper, ChunkJob, CompressedChunk } from '#core/deflate/chunk-helper.ts';

/** What is needed of a worker. */
export type CompressingWorker = Pick<Worker, 'postMessage' | 'terminate' | 'onmessage' | 'onerror'>;

/** Half of the machine is left to the window and to whatever else runs. */
const mostWorkers = Math.max(1, Math.min(4, navigator.hardwareConcurrency >> 1));
const idleMs = 10_000;

/** Workers start when there is something to compress, and end when nothing has come for a while. */
export function compressingWorkers(start: () => CompressingWorker): ChunkHelper {
  const idle: CompressingWorker[] = [];
  const waiting: (() => void)[] = [];
  let busy = 0;
  let ending: ReturnType<typeof setTimeout> | undefined;

  const leave = () => {
    busy--;
    waiting.shift()?.();
    if (busy > 0) return;
    clearTimeout(ending);
    ending = setTimeout(() => {
      for (const worker of idle.splice(0)) worker.terminate();
    }, idleMs);
  };

  return {
    lanes: mostWorkers,
    async compress(job: ChunkJob): Promise<CompressedChunk> {
      while (busy >= mostWorkers) await new Promise<void>(free => waiting.push(free));
      clearTimeout(ending);
      busy++;
      try {
        const worker = idle.pop() ?? start();
        const result = await answer(worker, job);
        idle.push(worker);
        return result;
      } finally {
        leave();
      }
    },
  };
}

/** A worker that failed is ended. */
function answer(worker: CompressingWorker, job: ChunkJob): Promise<CompressedChunk> {
  return new Promise((done, fail) => {
    worker.onmessage = ({ data }) => done(data);
    worker.onerror = event => {
      event.preventDefault();
      worker.terminate();
      fail(new Error(event.message || 'A compressing worker failed'));
    };
    worker.postMessage(job, [job.content.buffer, job.before.buffer]);
  });
}
