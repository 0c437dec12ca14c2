// The steps by which a tab saves room.
import type { RibbonGroup } from '#pages/shared/commands/ribbon.ts';
import { hasNames, hasSmallForm } from './group-rows.ts';

export const shrinking = ({ label }: RibbonGroup) => `small ${label}`;
/** Small buttons without their names. */
export const baring = ({ label }: RibbonGroup) => `bare ${label}`;
export const folding = ({ label }: RibbonGroup) => `folded ${label}`;
export const withoutNames = 'names';

/** What a narrow window does to the groups, one after the other; what is used most comes last. */
export function stepsOf(groups: readonly RibbonGroup[]): readonly string[] {
  const order = groups.toReversed().toSorted((one, other) => (one.rank ?? 0) - (other.rank ?? 0));
  const shrinkable = order.filter(({ controls }) => hasSmallForm(controls));
  // Icons alone are found sooner than what is folded.
  const named = order.filter(({ controls }) => hasNames(controls));
  return [...shrinkable.map(shrinking), withoutNames, ...named.map(baring), ...order.map(folding)];
}
