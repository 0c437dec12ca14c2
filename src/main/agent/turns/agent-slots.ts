// How many turns run at once: the others wait in a queue.

export class AgentSlots {
  /** Read at every check, since the person may change it. */
  readonly #limit: () => number;
  readonly #waiting: (() => void)[] = [];
  #active = 0;

  constructor(limit: () => number) {
    this.#limit = limit;
  }

  /** A turn that asks now would wait. */
  get full(): boolean {
    return this.#active >= this.#limit();
  }

  /** True with a slot, false when the turn was stopped while it waited. `first`: ahead of all others. */
  async acquire(signal: AbortSignal, first = false): Promise<boolean> {
    for (let isFirst = first; this.full; isFirst = true) {
      if (signal.aborted) return false;
      const isWoken = await this.#wait(signal, isFirst);
      if (signal.aborted) {
        // It was woken for a slot that it doesn't take: the next one may.
        if (isWoken) this.#waiting.shift()?.();
        return false;
      }
    }
    this.#active += 1;
    return true;
  }

  release(): void {
    this.#active = Math.max(0, this.#active - 1);
    this.#waiting.shift()?.();
  }

  /** The limit rose. */
  wake(): void {
    const free = Math.max(0, this.#limit() - this.#active);
    for (const woken of this.#waiting.splice(0, free)) woken();
  }

  /** True when woken, false when the signal ended the wait. */
  #wait(signal: AbortSignal, first: boolean): Promise<boolean> {
    return new Promise(resolve => {
      const wake = () => {
        signal.removeEventListener('abort', leave);
        resolve(true);
      };
      const leave = () => {
        const at = this.#waiting.indexOf(wake);
        if (at < 0) return;
        this.#waiting.splice(at, 1);
        resolve(false);
      };
      if (first) this.#waiting.unshift(wake);
      else this.#waiting.push(wake);
      signal.addEventListener('abort', leave, { once: true });
    });
  }
}
