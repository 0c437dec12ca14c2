// How a tab finds room in a narrow window: step by step, and the ribbon is measured between the steps.

export interface FittingGroups {
  /** The room that there is. */
  readonly width: number;
  /** The steps that were taken to save room. */
  readonly taken: readonly string[];
  /** Those without which there is no room. */
  readonly settled: readonly string[];
  /** One that was taken back, to see whether it is needed. */
  readonly undone?: string;
}

export const allOpen = (width: number): FittingGroups => ({ width, taken: [], settled: [] });

/**
 * The next state, or the same record once all is found. `steps` are in the order in which they are taken. What was done
 * before a wide group had to go is taken back where that leaves room.
 */
export function fitFurther(fit: FittingGroups, isTight: boolean, steps: readonly string[]): FittingGroups {
  const { width, taken, settled, undone } = fit;
  if (!isTight) {
    const next = taken.findLast(each => !settled.includes(each));
    if (next === undefined) return fit;
    return { width, taken: taken.filter(each => each !== next), settled, undone: next };
  }
  if (undone !== undefined) return { width, taken: [undone, ...taken], settled: [...settled, undone] };
  const next = steps.find(each => !taken.includes(each));
  return next === undefined ? fit : { width, taken: [...taken, next], settled: [next] };
}
