// Keeps works that concern one thing from running into each other.

/** Works under one key follow each other in the order in which they were asked; other keys run beside them. */
export class Turns {
  readonly #last = new Map<string, Promise<unknown>>();

  /** Settles as `work` does. A work that failed doesn't stop the next. */
  async run<Result>(key: string, work: () => Promise<Result>): Promise<Result> {
    const turn = (this.#last.get(key) ?? Promise.resolve()).then(work);
    const settled = turn.catch(() => {});
    this.#last.set(key, settled);
    try {
      return await turn;
    } finally {
      if (this.#last.get(key) === settled) this.#last.delete(key);
    }
  }

  isBusy(key: string): boolean {
    return this.#last.has(key);
  }

  /** Waits until nothing is under way for the key, works asked meanwhile included. */
  async idle(key: string): Promise<void> {
    while (this.#last.has(key)) {
      await this.#last.get(key);
      await Promise.resolve();
    }
  }

  async allIdle(): Promise<void> {
    while (this.#last.size > 0) await Promise.all(this.#last.values());
  }
}
