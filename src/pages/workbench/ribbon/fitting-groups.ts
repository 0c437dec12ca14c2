// Which groups of a tab show as one button each, found step by step: the ribbon is measured between them.

export interface FittingGroups {
  /** The room that there is. */
  readonly width: number;
  /** Whether controls still have their names beside them. */
  readonly isRoomy: boolean;
  /** The names of the groups that are folded, the least important one first. */
  readonly folded: readonly string[];
  /** Folded groups for which there is no room. */
  readonly settled: readonly string[];
  /** One that was opened again, to see whether it fits. */
  readonly opened?: string;
}

export const allOpen = (width: number): FittingGroups => ({
  width,
  isRoomy: true,
  folded: [],
  settled: [],
});

/**
 * The next step, or the same record once all is found. `order` names the groups, those that fold first in front. What was
 * folded before a wide group had to go opens again where it finds room.
 */
export function fitFurther(fit: FittingGroups, isTight: boolean, order: readonly string[]): FittingGroups {
  const { width, isRoomy, folded, settled, opened } = fit;
  if (!isTight) {
    const next = folded.findLast(each => !settled.includes(each));
    if (next === undefined) return fit;
    return { width, isRoomy, folded: folded.filter(each => each !== next), settled, opened: next };
  }
  if (isRoomy) return { ...allOpen(width), isRoomy: false };
  if (opened !== undefined)
    return { width, isRoomy, folded: [opened, ...folded], settled: [...settled, opened] };
  const next = order.find(each => !folded.includes(each));
  return next === undefined ? fit : { width, isRoomy, folded: [...folded, next], settled: [next] };
}
