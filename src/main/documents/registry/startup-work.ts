// Keeps background duties out of the way while documents open.
import { setTimeout as sleep } from 'node:timers/promises';

export class StartupWork {
  readonly quietMs: number;
  #opening = 0;
  #quietAt = 0;

  constructor(quietMs = 3000) {
    this.quietMs = quietMs;
  }

  isIdle(): boolean {
    return this.#opening === 0 && performance.now() >= this.#quietAt;
  }

  /** Counts an open; the answer ends it and may be called again without effect. */
  beginOpen(): () => void {
    this.#opening += 1;
    let ended = false;
    return () => {
      if (ended) return;
      ended = true;
      this.#opening -= 1;
      this.#quietAt = performance.now() + this.quietMs;
    };
  }

  async whenIdle(): Promise<void> {
    // An open that is queued already goes first.
    await new Promise(turn => setImmediate(turn));
    while (!this.isIdle()) {
      await sleep(this.#opening > 0 ? 100 : Math.max(1, this.#quietAt - performance.now()), undefined, {
        ref: false,
      });
    }
  }
}
