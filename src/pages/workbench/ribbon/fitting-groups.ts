// How a tab finds room in a narrow window: step by step, and the ribbon is measured between the steps.

export interface FittingGroups {
  /** The room that there is. */
  readonly width: number;
  /** The steps that were taken to save room. */
  readonly taken: readonly string[];
  /** Those without which there is no room. */
  readonly settled: readonly string[];
  /** Those that save nothing: names beside small icons can take more than large ones. */
  readonly useless: readonly string[];
  /** What all took before the last step, while there is no room yet. */
  readonly before?: number;
  /** A step that was taken back, to see whether it is needed. */
  readonly undone?: string;
}

export const allOpen = (width: number): FittingGroups => ({ width, taken: [], settled: [], useless: [] });

/**
 * The next state, or the same record once all is found. `needed` is what all takes now, `steps` are in the order in which
 * they are taken. What was done before a wide group had to go is taken back where that leaves room.
 */
export function fitFurther(fit: FittingGroups, needed: number, steps: readonly string[]): FittingGroups {
  const { width, settled, undone, before } = fit;
  let { taken, useless } = fit;
  if (needed <= width) {
    const next = taken.findLast(each => !settled.includes(each));
    if (next === undefined) return fit;
    return { width, taken: taken.filter(each => each !== next), settled, useless, undone: next };
  }
  if (undone !== undefined)
    return { width, taken: [undone, ...taken], settled: [...settled, undone], useless };
  const savesNothing = before !== undefined && needed >= before;
  if (savesNothing) [taken, useless] = [taken.slice(0, -1), [...useless, taken.at(-1)!]];
  const next = steps.find(each => !taken.includes(each) && !useless.includes(each));
  if (next !== undefined)
    return {
      width,
      taken: [...taken, next],
      settled: [next],
      useless,
      before: savesNothing ? before : needed,
    };
  return savesNothing ? { width, taken, settled, useless } : fit;
}
