// On paper, the shading between the cells of a spaced table comes after the table's rules: where both meet, their edges are
// painted as other programs print them.
import type { Primitive } from '#types/scene.ts';

/** Each marked shading follows the next run of lines behind it, or ends the page. The same list where there is none. */
export function rulesBeforeShading(primitives: readonly Primitive[]): readonly Primitive[] {
  const waits = (each: Primitive) => each.kind === 'rect' && each.printAfterRules === true;
  if (!primitives.some(waits)) return primitives;
  const result: Primitive[] = [];
  let held: Primitive[] = [];
  let isAfterRule = false;
  for (const each of primitives) {
    if (each.kind === 'line') isAfterRule = held.length > 0;
    else if (isAfterRule) {
      result.push(...held);
      held = [];
      isAfterRule = false;
    }
    if (waits(each)) held.push(each);
    else result.push(each);
  }
  return [...result, ...held];
}
