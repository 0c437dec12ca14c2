// Work that may pause wherever it says how far it is, so that its caller can show that, do other things, or give it up.

/** Yields the share that is done, from 0 to 1, and ends with the result. */
export type Paced<Result> = Generator<number, Result>;

/** Goes through without a pause. */
export function finished<Result>(work: Paced<Result>): Result {
  for (;;) {
    const { done, value } = work.next();
    if (done) return value;
  }
}

/** The same work as a part of a longer one, which is at `from` before it and at `to` behind it. */
export function* portion<Result>(work: Paced<Result>, from: number, to: number): Paced<Result> {
  try {
    for (;;) {
      const { done, value } = work.next();
      if (done) return value;
      yield from + value * (to - from);
    }
  } finally {
    // Whoever gives up the whole gives up this part too.
    work.return(undefined as Result);
  }
}

/** So many small steps, such as rows of a list, lie between two pauses. */
export const pauseEvery = 2048;
