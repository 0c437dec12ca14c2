// The shapes of a diagram have no ids on their slide: they get numbers out of a range for each frame, far above others.
// The numbers follow from what the diagram calls its shapes. So a shape keeps its own when others come, go or change
// places, and whoever names it by its number never means its neighbor.
import { numberFor } from '#smartart/model/model-ids.ts';

const firstOfAll = 1_500_000_000;
/** So many that two shapes hardly ever ask for the same one. */
const perFrame = 1_000_000;

/** The ids of the shapes that a diagram calls by these names, in the same order. */
export function memberIds(frame: number, names: readonly (string | undefined)[]): readonly number[] {
  const taken = new Set<number>();
  const ids = new Map<number, number>();
  const named = names.map((name, at) => ({ name: name ?? `${at}`, at }));
  for (const { name, at } of named.toSorted((one, other) => (one.name < other.name ? -1 : 1))) {
    let slot = numberFor(name) % perFrame;
    while (taken.has(slot)) slot = (slot + 1) % perFrame;
    taken.add(slot);
    ids.set(at, firstOfAll + frame * perFrame + slot);
  }
  return names.map((_, at) => ids.get(at)!);
}

/** The frame whose shape has that id; nothing for other shapes. */
export const frameOfMember = (id: number): number | undefined =>
  id >= firstOfAll ? Math.floor((id - firstOfAll) / perFrame) : undefined;
