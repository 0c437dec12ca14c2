// Work on long lists that may pause: it changes nothing until it is through, so that it can be given up at any time.

/** Yields the share that is done, from 0 to 1, and ends with the change itself, which is made at once. */
export type Steps = Generator<number, () => void>;

/** Goes through without a pause. */
export function finish(steps: Steps): void {
  for (;;) {
    const { done, value } = steps.next();
    if (!done) continue;
    value();
    return;
  }
}

/** Rows between two pauses. */
export const pauseEvery = 2048;
