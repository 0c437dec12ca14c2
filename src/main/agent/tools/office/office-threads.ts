// Gives the jobs of office tools to threads: one that is free, else a new one. Without work they end.
import type { Worker } from 'node:worker_threads';
import { retireThread } from '#main/threads/retire.ts';
import { startThread } from '#main/threads/thread-file.ts';
import type { AnswerTo, OfficeJob, OfficeReply } from './office-jobs.ts';

const idleMs = 30_000;

export class OfficeThreads {
  readonly #free: { readonly thread: Worker; readonly retires: NodeJS.Timeout }[] = [];

  /** Fails with the job's message, or when `signal` stops it: then its thread ends at once. */
  async run<Job extends OfficeJob>(job: Job, signal?: AbortSignal): Promise<AnswerTo<Job>> {
    signal?.throwIfAborted();
    const free = this.#free.pop();
    clearTimeout(free?.retires);
    const thread = free?.thread ?? startThread(new URL('./office.thread.ts', import.meta.url));
    thread.ref();
    let isWell = false;
    try {
      const reply = await answerOf(thread, job, signal);
      isWell = true;
      if ('error' in reply) throw new Error(reply.error);
      return reply.answer as AnswerTo<Job>;
    } finally {
      if (isWell) this.#rest(thread);
      else void thread.terminate();
    }
  }

  #rest(thread: Worker): void {
    thread.unref();
    const retires = setTimeout(() => {
      this.#free.splice(
        this.#free.findIndex(each => each.thread === thread),
        1,
      );
      void retireThread(thread);
    }, idleMs).unref();
    this.#free.push({ thread, retires });
  }
}

function answerOf(thread: Worker, job: OfficeJob, signal?: AbortSignal): Promise<OfficeReply> {
  return new Promise((answered, failed) => {
    const settle = (end: () => void) => {
      // Not all: some belong to the thread itself, and without them it hears nothing more.
      for (const event of ['message', 'error', 'exit']) thread.removeAllListeners(event);
      signal?.removeEventListener('abort', stopped);
      end();
    };
    const stopped = () => settle(() => failed(signal!.reason));
    signal?.addEventListener('abort', stopped);
    thread.on('message', (reply: OfficeReply) => settle(() => answered(reply)));
    thread.on('error', error => settle(() => failed(error)));
    thread.on('exit', () =>
      settle(() => failed(new Error('The document could not be processed: it may be too large.'))),
    );
    thread.postMessage(job);
  });
}
