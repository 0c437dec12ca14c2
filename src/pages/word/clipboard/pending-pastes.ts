// Pastes wait for the clipboard, and everything that a person does behind them waits for them, in its order.

/** A clipboard that doesn't answer holds nobody. */
const longestWaitMs = 2000;
const sleep = (ms: number) => new Promise<void>(resume => setTimeout(resume, ms));

export class PendingPastes {
  #last: Promise<unknown> | undefined;
  /** What waited is being done right now. */
  #isItsTurn = false;

  /** Settles once everything that was pasted is in the text; nothing when it is. */
  get settled(): Promise<unknown> | undefined {
    return this.#last;
  }

  /** Puts in what the clipboard answers, behind all that came before. */
  paste<Content>(content: Promise<Content>, put: (content: Content) => unknown): Promise<void> {
    const before = this.#last;
    const pasted = (async () => {
      const read = await content;
      await before;
      await put(read);
    })();
    this.#follow(Promise.race([pasted.catch(() => {}), sleep(longestWaitMs)]));
    return pasted;
  }

  /** Does it now, or as soon as it is its turn. */
  after(work: () => void | Promise<void>): void | Promise<void> {
    const before = this.#last;
    if (before === undefined || this.#isItsTurn) return work();
    const done = before.then(() => {
      this.#isItsTurn = true;
      try {
        // What follows waits for this to begin, and not for dialogs that it opens.
        return { result: work() };
      } finally {
        this.#isItsTurn = false;
      }
    });
    this.#follow(done.catch(() => {}));
    return done.then(({ result }) => result);
  }

  /** Answers whether something has to wait; it is done later then. */
  holds(work: () => void): boolean {
    if (this.#last === undefined || this.#isItsTurn) return false;
    void this.after(work);
    return true;
  }

  #follow(waiting: Promise<unknown>): void {
    this.#last = waiting;
    void waiting.then(() => {
      if (this.#last === waiting) this.#last = undefined;
    });
  }
}
