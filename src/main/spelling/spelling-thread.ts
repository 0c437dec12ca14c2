// The main process's side of the spelling thread.
import type { Worker } from 'node:worker_threads';
import { startThread } from '#main/threads/thread-file.ts';
import { answerSpelling, type SpellingQuestion, type SpellingResults } from './answer-spelling.ts';

export interface SpellingRequest {
  readonly id: number;
  readonly question: SpellingQuestion;
}

export type SpellingReply =
  | { readonly ready: true }
  | { readonly id: number; readonly results: SpellingResults }
  | { readonly id: number; readonly error: string };

interface Pending {
  readonly question: SpellingQuestion;
  readonly settle: (results: SpellingResults | Promise<SpellingResults>) => void;
  readonly fail: (error: Error) => void;
}

type Thread = Pick<Worker, 'on' | 'postMessage' | 'ref' | 'unref' | 'terminate'>;

/**
 * Starts its thread with the first question. One that dies fails what it was asked, and the next question starts
 * another; one that never came up is given up for good, and the questions are answered here.
 */
export class SpellingThread {
  readonly #start: () => Thread;
  #thread: Thread | undefined;
  #isOnline = false;
  #isUnavailable = false;
  #pending = new Map<number, Pending>();
  #lastId = 0;

  constructor(start: () => Thread = () => startThread(new URL('./spelling.thread.ts', import.meta.url))) {
    this.#start = start;
  }

  ask(question: SpellingQuestion): Promise<SpellingResults> {
    const thread = this.#isUnavailable ? undefined : (this.#thread ??= this.#started());
    if (!thread) return answerSpelling(question);
    const id = ++this.#lastId;
    return new Promise((settle, fail) => {
      this.#pending.set(id, { question, settle, fail });
      thread.ref();
      thread.postMessage({ id, question } satisfies SpellingRequest);
    });
  }

  /** Ends the thread with its dictionaries, unless somebody waits for an answer; the next question starts another. */
  rest(): void {
    if (this.#pending.size > 0) return;
    const thread = this.#thread;
    this.#thread = undefined;
    this.#isOnline = false;
    void thread?.terminate();
  }

  #started(): Thread | undefined {
    try {
      const thread = this.#start();
      thread.on('message', (reply: SpellingReply) => this.#take(reply));
      thread.on('error', error => this.#ended(thread, error));
      thread.on('exit', code => this.#ended(thread, new Error(`The spelling thread stopped (code ${code})`)));
      thread.unref();
      return thread;
    } catch (error) {
      this.#giveUp(error);
      return undefined;
    }
  }

  #take(reply: SpellingReply): void {
    if ('ready' in reply) {
      this.#isOnline = true;
      return;
    }
    const asked = this.#pending.get(reply.id);
    this.#pending.delete(reply.id);
    // It keeps nobody from ending who waits for no answer.
    if (this.#pending.size === 0) this.#thread?.unref();
    if ('results' in reply) asked?.settle(reply.results);
    else asked?.fail(new Error(reply.error));
  }

  #ended(thread: Thread, error: Error): void {
    if (thread !== this.#thread) return;
    this.#thread = undefined;
    const waiting = [...this.#pending.values()];
    this.#pending = new Map();
    if (this.#isOnline) for (const { fail } of waiting) fail(error);
    else {
      this.#giveUp(error);
      for (const { question, settle } of waiting) settle(answerSpelling(question));
    }
    this.#isOnline = false;
  }

  #giveUp(error: unknown): void {
    console.error('[spelling] The thread is unavailable; words are checked without it:', error);
    this.#isUnavailable = true;
  }
}
