/** Whole numbers from 0 up to a given one that look random and are the same for the same seed: a failure can be repeated. */
export function randomBelow(seed: number): (below: number) => number {
  let state = seed;
  return below => {
    state = (state * 1_103_515_245 + 12_345) % 2 ** 31;
    return Math.floor((state / 2 ** 31) * below);
  };
}
