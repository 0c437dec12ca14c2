// When the window's frame hears of changes: typing never waits for menus and ribbon.

/** Tells at a pause, and after `longestMs` at the latest while changes go on. */
export class LateNews {
  readonly #tell: () => void;
  readonly #longestMs: number;
  #timer: ReturnType<typeof setTimeout> | undefined;
  #since = 0;

  constructor(tell: () => void, longestMs: number) {
    this.#tell = tell;
    this.#longestMs = longestMs;
  }

  /** The frame still shows what was true before the last change. */
  get isWaiting(): boolean {
    return this.#timer !== undefined;
  }

  /** Something changed; what changes again within the pause is told with it. */
  later(pauseMs: number): void {
    const now = performance.now();
    if (!this.isWaiting) this.#since = now;
    clearTimeout(this.#timer);
    const wait = Math.min(pauseMs, Math.max(0, this.#since + this.#longestMs - now));
    this.#timer = setTimeout(() => this.now(), wait);
  }

  /** Tells at once: what opens now takes the next key. */
  now(): void {
    this.stop();
    this.#tell();
  }

  stop(): void {
    clearTimeout(this.#timer);
    this.#timer = undefined;
  }
}
