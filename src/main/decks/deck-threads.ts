// Spreads presentations over threads so that none waits for another one: a thread that is at work for one deck gets no
// question about the next.
import type { DeckQuestion, DeckThreadData } from './deck-messages.ts';
import { type AnswerTo, DeckThread, type ThreadLimits } from './deck-thread.ts';

/** A deck's key begins with the document that it is a version of. */
const documentOf = (deck: string) => deck.split('/', 1)[0]!;

export class DeckThreads {
  readonly #threads: DeckThread[] = [];
  /** The thread that knows a document's deck. */
  readonly #homes = new Map<string, DeckThread>();
  readonly #start: () => DeckThread;

  constructor(data?: DeckThreadData, youngGenerationMb?: () => number | undefined, limits?: ThreadLimits) {
    this.#start = () => new DeckThread(data, youngGenerationMb, limits);
  }

  /** As `DeckThread.ask`. */
  ask<const Question extends DeckQuestion>(
    question: Question,
    later?: (answer: AnswerTo<Question>) => void,
  ): Promise<AnswerTo<Question>> {
    const document = documentOf(question.deck);
    const home = this.#threadFor(document);
    this.#homes.set(document, home);
    return home.ask(question, later);
  }

  /** A deck of this document will be asked for soon. */
  expect(document: string): void {
    this.#threadFor(document).start();
  }

  #threadFor(document: string): DeckThread {
    const isFree = (thread: DeckThread) =>
      [...thread.decksAtWork()].every(deck => documentOf(deck) === document);
    const home = this.#homes.get(document);
    if (home && isFree(home)) return home;
    const free = this.#threads.find(isFree);
    if (free) return free;
    const started = this.#start();
    this.#threads.push(started);
    return started;
  }

  forget(deck: string): void {
    for (const thread of this.#threads) thread.forget(deck);
  }

  /** The document is closed. A thread without any ends, unless it is the last one: the next deck opens sooner with it. */
  close(document: string): void {
    const home = this.#homes.get(document);
    this.#homes.delete(document);
    if (!home || this.#threads.length === 1 || home.decksAtWork().size > 0) return;
    if ([...this.#homes.values()].includes(home)) return;
    this.#threads.splice(this.#threads.indexOf(home), 1);
    void home.stop();
  }

  /** Also the last thread ends, where nobody waits for it. */
  rest(): void {
    const resting = this.#threads.filter(thread => thread.decksAtWork().size === 0);
    for (const [document, home] of this.#homes) if (resting.includes(home)) this.#homes.delete(document);
    for (const thread of resting) {
      this.#threads.splice(this.#threads.indexOf(thread), 1);
      void thread.stop();
    }
  }

  async stop(): Promise<void> {
    this.#homes.clear();
    await Promise.all(this.#threads.splice(0).map(thread => thread.stop()));
  }
}
