// Gives the jobs of office tools to threads: one that is free, else a new one. Without work they end.
import type { Worker } from 'node:worker_threads';
import { retireThread } from '#main/threads/retire.ts';
import { startThread } from '#main/threads/thread-file.ts';
import type { AnswerTo, FontAnswer, FontQuestion, OfficeJob, OfficeReply } from './office-jobs.ts';

const idleMs = 30_000;

export class OfficeThreads {
  /** Finds the files of families that the threads' canvases don't know. */
  findFonts: (families: readonly string[]) => Promise<FontAnswer['fonts']> = async () => [];
  /** Those that wait, each with what ends it. */
  readonly #free = new Map<Worker, NodeJS.Timeout>();

  /** Fails with the job's message, or when `signal` stops it: then its thread ends at once. */
  async run<Job extends OfficeJob>(job: Job, signal?: AbortSignal): Promise<AnswerTo<Job>> {
    signal?.throwIfAborted();
    const thread = this.#take();
    thread.ref();
    let isWell = false;
    try {
      const reply = await this.#answerOf(thread, job, signal);
      isWell = true;
      if ('error' in reply) throw new Error(reply.error);
      return reply.answer as AnswerTo<Job>;
    } finally {
      if (isWell) this.#rest(thread);
      else void thread.terminate();
    }
  }

  #take(): Worker {
    const [free] = this.#free.keys();
    if (!free) return this.#started();
    clearTimeout(this.#free.get(free));
    this.#free.delete(free);
    return free;
  }

  #started(): Worker {
    const thread = startThread(new URL('./office.thread.ts', import.meta.url));
    // One that breaks while it waits is no longer free; nobody else is concerned.
    thread.on('error', error => console.warn('[office-tools] a thread ended:', error));
    thread.on('exit', () => {
      clearTimeout(this.#free.get(thread));
      this.#free.delete(thread);
    });
    return thread;
  }

  #answerOf(thread: Worker, job: OfficeJob, signal?: AbortSignal): Promise<OfficeReply> {
    const { promise, resolve, reject } = Promise.withResolvers<OfficeReply>();
    const said = async (message: OfficeReply | FontQuestion) => {
      if (!('families' in message)) return resolve(message);
      const fonts = await this.findFonts(message.families).catch(error => {
        console.warn('[office-tools] no fonts were found for a document:', error);
        return [];
      });
      thread.postMessage({ fonts } satisfies FontAnswer);
    };
    const stopped = () => reject(signal!.reason);
    const ended = () => reject(new Error('The document could not be processed: it may be too large.'));
    signal?.addEventListener('abort', stopped);
    thread.on('message', said).on('error', reject).on('exit', ended);
    thread.postMessage(job);
    return promise.finally(() => {
      signal?.removeEventListener('abort', stopped);
      thread.off('message', said).off('error', reject).off('exit', ended);
    });
  }

  #rest(thread: Worker): void {
    thread.unref();
    const retire = () => {
      this.#free.delete(thread);
      void retireThread(thread);
    };
    this.#free.set(thread, setTimeout(retire, idleMs).unref());
  }
}

/** All turns share those that are ready. */
export const officeThreads = new OfficeThreads();
