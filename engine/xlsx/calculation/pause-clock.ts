// Tells a long calculation when to pause, so that others get their turn.

/** Evaluations between two pauses; fewer where they take long. */
const pauseEvery = 256;
const longestMs = 50;

/** Evaluations between two looks at the clock, which takes as long as a plain formula: more of them while they are quick. */
const [fewest, most] = [8, 64];
const quickMs = 1;

export class PauseClock {
  #stride = fewest;
  #left = fewest;
  #evaluated = 0;
  #pausedAfter = 0;
  #looked = performance.now();
  #paused = this.#looked;

  /** All evaluations up to the last pause. */
  get evaluated(): number {
    return this.#pausedAfter;
  }

  /** Other formulas come next, which may take long. */
  beginSpan(): void {
    this.#evaluated += this.#stride - this.#left;
    this.#stride = this.#left = fewest;
  }

  /** Asked after each evaluation. */
  isDue(): boolean {
    if (--this.#left > 0) return false;
    const now = performance.now();
    this.#evaluated += this.#stride;
    this.#stride = now - this.#looked < quickMs ? Math.min(2 * this.#stride, most) : fewest;
    this.#left = this.#stride;
    this.#looked = now;
    if (this.#evaluated - this.#pausedAfter < pauseEvery && now - this.#paused < longestMs) return false;
    this.#pausedAfter = this.#evaluated;
    this.#paused = now;
    return true;
  }
}
