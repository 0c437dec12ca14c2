// The main process's end of the thread of edited decks: starts it when it is first needed, and pairs its answers
// with their questions. A question that takes too long ends with its thread.
import type { Worker } from 'node:worker_threads';
import { retireThread } from '#main/threads/retire.ts';
import { startThread } from '#main/threads/thread-file.ts';
import { UserFacingError } from '#types/errors.ts';
import { tr } from '#types/tr.ts';
import type { DeckQuestion, DeckReply, DeckRequest, DeckThreadData } from './deck-messages.ts';

/** A presentation could not be read. */
export class DeckParseError extends Error {
  override name = 'DeckParseError';
  /** The file is at fault, not the program. */
  readonly damaged: boolean;

  constructor(message: string, damaged = true) {
    super(message);
    this.damaged = damaged;
  }
}

/** How long the thread may give no sign while it is at work, in milliseconds. */
export interface ThreadLimits {
  readonly step: number;
  /** A save is ended only when it would never end: it holds up nobody else. */
  readonly save: number;
}

const usualLimits: ThreadLimits = { step: 60_000, save: 600_000 };

type Answer = Exclude<DeckReply, { readonly error: string } | { readonly atWork: true }>;
export type AnswerTo<Question extends DeckQuestion> = Question['ask'] extends 'open'
  ? Extract<Answer, { readonly complete: boolean }>
  : Question['ask'] extends 'layouts'
    ? Extract<Answer, { readonly layouts: Uint8Array }>
    : Question['ask'] extends 'edited'
      ? Extract<Answer, { readonly file: unknown }>
      : Question['ask'] extends 'step' | 'slides' | 'counts'
        ? Extract<Answer, { readonly change: unknown }>
        : Question['ask'] extends 'part'
          ? Extract<Answer, { readonly part: unknown }>
          : Extract<Answer, { readonly picture: unknown }>;

interface Waiting {
  readonly question: DeckQuestion;
  readonly settle: (answer: never) => void;
  readonly fail: (error: Error) => void;
  /** Takes answers after the first, where more than one comes. */
  readonly later?: ((answer: never) => void) | undefined;
  /** The first answer came; another one follows. */
  isAnswered?: boolean;
  /** A thread ended before the last answer. */
  isRepeated?: boolean;
}

export class DeckThread {
  #worker: Worker | undefined;
  #nextId = 1;
  readonly #waiting = new Map<number, Waiting>();
  readonly #data: DeckThreadData;
  readonly #youngGenerationMb: () => number | undefined;
  readonly #limits: ThreadLimits;
  #tooLate: NodeJS.Timeout | undefined;

  /** The second is asked at each start of the thread; without it the platform decides. */
  constructor(
    data: DeckThreadData = {},
    youngGenerationMb: () => number | undefined = () => undefined,
    limits = usualLimits,
  ) {
    this.#data = data;
    this.#youngGenerationMb = youngGenerationMb;
    this.#limits = limits;
  }

  /** Has the thread load its code before anybody asks. */
  start(): void {
    this.#worker ??= this.#startWorker();
  }

  /** The decks about which something is still to be answered. */
  decksAtWork(): ReadonlySet<string> {
    return new Set(Array.from(this.#waiting.values(), ({ question }) => question.deck));
  }

  /**
   * The answer to a question; fails when the thread dies. `later` gets the whole of what was answered in part. For that
   * another thread is asked once more if need be.
   */
  ask<const Question extends DeckQuestion>(
    question: Question,
    later?: (answer: AnswerTo<Question>) => void,
  ): Promise<AnswerTo<Question>> {
    const id = this.#nextId++;
    return new Promise((settle, fail) => {
      this.#waiting.set(id, { question, settle, fail, later });
      this.#send({ ...question, id });
      if (this.#waiting.size === 1) this.#watch();
    });
  }

  forget(deck: string): void {
    for (const [id, { question, isAnswered }] of this.#waiting)
      if (isAnswered && question.deck === deck) this.#waiting.delete(id);
    this.#watch();
    if (this.#worker) this.#send({ ask: 'forget', deck });
  }

  /** Each answer is a sign that the thread gets on. */
  #watch(): void {
    clearTimeout(this.#tooLate);
    if (this.#waiting.size === 0) return;
    const isSaving = [...this.#waiting.values()].some(({ question }) => question.ask === 'edited');
    const limit = isSaving ? this.#limits.save : this.#limits.step;
    this.#tooLate = setTimeout(() => this.#giveUp(), limit).unref();
  }

  #giveUp(): void {
    const worker = this.#worker;
    this.#worker = undefined;
    void worker?.terminate();
    const left = [...this.#waiting.values()];
    this.#waiting.clear();
    const reason = tr('That took too long in this presentation and was stopped. Nothing was changed.');
    for (const waiting of left) this.#fail(waiting, new UserFacingError(reason));
  }

  async stop(): Promise<void> {
    const worker = this.#worker;
    this.#worker = undefined;
    if (worker) await retireThread(worker);
  }

  #send(request: DeckRequest): void {
    this.start();
    this.#worker!.postMessage(request);
  }

  #startWorker(): Worker {
    const maxYoungGenerationSizeMb = this.#youngGenerationMb();
    const worker = startThread(new URL('./edited-decks.thread.ts', import.meta.url), {
      workerData: this.#data,
      ...(maxYoungGenerationSizeMb && { resourceLimits: { maxYoungGenerationSizeMb } }),
    });
    worker.unref();
    worker.on('message', (reply: DeckReply) => this.#take(reply));
    worker.on('error', error => this.#ended(worker, error));
    worker.on('exit', () => this.#ended(worker, new Error('The presentation reader stopped.')));
    return worker;
  }

  #take(reply: DeckReply): void {
    if ('atWork' in reply) {
      this.#watch();
      return;
    }
    const waiting = this.#waiting.get(reply.id);
    if (waiting === undefined) return;
    const goesOn = 'complete' in reply && !reply.complete;
    if (!goesOn) this.#waiting.delete(reply.id);
    this.#watch();
    if ('error' in reply) this.#fail(waiting, errorOf(reply));
    else if (!waiting.isAnswered) waiting.settle(reply as never);
    else if (!goesOn) waiting.later?.(reply as never);
    waiting.isAnswered = true;
  }

  #fail({ isAnswered, fail }: Waiting, error: Error): void {
    if (isAnswered) console.error('[decks] a presentation isn’t read to its end:', error.message);
    else fail(error);
  }

  /**
   * The next question starts another thread. A save says all that it needs, and is asked there once more; what else is
   * under way fails, since nobody will answer it.
   */
  #ended(worker: Worker, error: Error): void {
    if (this.#worker !== worker) return;
    this.#worker = undefined;
    const left = [...this.#waiting];
    this.#waiting.clear();
    for (const [id, waiting] of left) {
      if ((waiting.isAnswered || waiting.question.ask === 'edited') && !waiting.isRepeated) {
        this.#waiting.set(id, { ...waiting, isRepeated: true });
        this.#send({ ...waiting.question, id });
      } else this.#fail(waiting, new DeckParseError(error.message, false));
    }
  }
}

const errorOf = ({ error, damaged, forPerson }: Extract<DeckReply, { readonly error: string }>) =>
  forPerson ? new UserFacingError(error) : new DeckParseError(error, damaged);
