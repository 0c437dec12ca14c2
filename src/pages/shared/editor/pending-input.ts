// What the clipboard or a worker still has to answer is put in where it belongs: everything that a person does behind it
// waits for it, in its order.

/** Timers take no endless time. */
const sleep = (ms: number) =>
  new Promise<void>(resume => {
    if (ms < Number.POSITIVE_INFINITY) setTimeout(resume, ms);
  });

/** Who doesn't answer in this time holds nobody any longer. */
const longestWaitMs = 2000;

export class PendingInput {
  #last: Promise<unknown> | undefined;
  /** What waited is being done right now. */
  #isItsTurn = false;
  /** What it asked for meanwhile: whatever came behind it waits for that, too. */
  #asked: Promise<unknown> | undefined;
  #forgotten = 0;

  /** Settles once everything that was asked for is in the text; nothing when it is. */
  get settled(): Promise<unknown> | undefined {
    return this.#last;
  }

  /** Whether something is to come before what a person does now. */
  get isLate(): boolean {
    return this.#last !== undefined && !this.#isItsTurn;
  }

  /**
   * Puts in what is answered, behind all that came before. What comes behind it waits `mostMs` for that: for ever only where an
   * answer is sure to come.
   */
  bring<Content>(
    content: Promise<Content>,
    put: (content: Content) => unknown,
    mostMs = longestWaitMs,
  ): Promise<void> {
    const before = this.#isItsTurn ? this.#asked : this.#last;
    const taken = (async () => {
      const read = await content;
      await before;
      const { result, asked } = this.#inTurn(() => put(read));
      await result;
      return { asked };
    })();
    const brought = taken.then(() => {});
    const waiting = Promise.race([taken.then(({ asked }) => asked).catch(() => {}), sleep(mostMs)]);
    if (this.#isItsTurn) this.#asked = waiting;
    else this.#follow(waiting);
    return brought;
  }

  /** Does it now, or as soon as it is its turn. */
  after<Result>(work: () => Result | Promise<Result>): Result | Promise<Result> {
    const before = this.#last;
    if (before === undefined || this.#isItsTurn) return work();
    // What follows waits for this to begin, and not for dialogs that it opens.
    const done = before.then(() => this.#inTurn(work));
    this.#follow(done.then(({ asked }) => asked).catch(() => {}));
    return done.then(({ result }) => result);
  }

  /** Answers whether something has to wait; it is done later then. */
  holds(work: () => void): boolean {
    if (!this.isLate) return false;
    const since = this.#forgotten;
    void this.after(() => since === this.#forgotten && work());
    return true;
  }

  /** What they were typed for failed: the keys that wait would go elsewhere. */
  forgetKeys(): void {
    this.#forgotten++;
  }

  #inTurn<Result>(work: () => Result): {
    readonly result: Result;
    readonly asked: Promise<unknown> | undefined;
  } {
    this.#isItsTurn = true;
    this.#asked = undefined;
    try {
      const result = work();
      return { result, asked: this.#asked };
    } finally {
      this.#isItsTurn = false;
    }
  }

  #follow(waiting: Promise<unknown>): void {
    this.#last = waiting;
    void waiting.then(() => {
      if (this.#last === waiting) this.#last = undefined;
    });
  }
}
