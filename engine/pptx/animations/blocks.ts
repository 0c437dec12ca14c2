// Effects that play as one: those with which one text or chart comes part by part.
import type { AnimationEffect } from '#pptx/deck-model/animations.ts';

type Grouped = Pick<AnimationEffect, 'shapeId' | 'group' | 'trigger'>;

/** The effects around a place that move, and change their direction, together: from the first to behind the last. */
export function blockAt(effects: readonly Grouped[], place: number): readonly [from: number, to: number] {
  const own = effects[place];
  const belongs = (each: Grouped | undefined) =>
    own?.group !== undefined &&
    each?.group === own.group &&
    each.shapeId === own.shapeId &&
    each.trigger === own.trigger;
  let [from, to] = [place, place + 1];
  while (belongs(effects[from - 1])) from--;
  while (belongs(effects[to])) to++;
  return [from, to];
}
