// A stable sort that may pause.
import { type Paced, pauseEvery } from '#core/bytes/paced.ts';

/** Yields the share that is done; the result is a new list. `compare` tells all items apart. */
export function* sortInSteps(
  items: readonly number[],
  compare: (one: number, other: number) => number,
): Paced<readonly number[]> {
  let runs: number[][] = [];
  for (let at = 0; at < items.length; at += pauseEvery) {
    // Sorting a slice costs one uninterrupted stretch of at most `pauseEvery` items, and this
    // phase counts for the first half of the progress.
    runs.push(items.slice(at, at + pauseEvery).sort(compare));
    yield (at / items.length) * 0.5;
  }
  // Computed once, since `runs` shrinks: 5 runs need 3 rounds, 5 to 3 to 2 to 1. An empty list
  // gives minus infinity here, but the loop never starts.
  for (let rounds = Math.ceil(Math.log2(runs.length)), round = 0; runs.length > 1; round++) {
    const merged: number[][] = [];
    for (let at = 0; at < runs.length; at += 2) {
      const [one, other] = [runs[at], runs[at + 1]];
      // The last run of an odd number has no partner and goes on unchanged.
      merged.push(other ? yield* merge(one, other, compare, 0.5 + (0.5 * round) / rounds) : one);
    }
    runs = merged;
  }
  return runs[0] ?? [];
}

function* merge(
  one: readonly number[],
  other: readonly number[],
  compare: (one: number, other: number) => number,
  share: number,
): Paced<number[]> {
  const result: number[] = [];
  let [a, b] = [0, 0];
  while (a < one.length && b < other.length) {
    // On a tie the earlier run goes first, which keeps the sort stable.
    result.push(compare(one[a], other[b]) <= 0 ? one[a++] : other[b++]);
    if (result.length % pauseEvery === 0) yield share;
  }
  for (; a < one.length; a++) result.push(one[a]);
  for (; b < other.length; b++) result.push(other[b]);
  return result;
}
