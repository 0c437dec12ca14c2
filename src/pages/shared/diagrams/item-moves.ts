// Where an item of an outline can go.
import type { KnownItem } from '#smartart/model/diagram-facts.ts';

export type ItemMove = 'promote' | 'demote' | 'up' | 'down';

type Placed = Pick<KnownItem, 'id' | 'level'>;

export function canMove(items: readonly Placed[], id: string, how: ItemMove): boolean {
  const at = items.findIndex(item => item.id === id);
  const level = items[at]?.level;
  if (level === undefined) return false;
  if (how === 'promote') return level > 0;
  // The next one that isn't below a neighbor is the neighbor itself, or their parent.
  const isBeside = (item: Placed | undefined) => item?.level === level;
  return how === 'down'
    ? isBeside(items.slice(at + 1).find(item => item.level <= level))
    : isBeside(items.slice(0, at).findLast(item => item.level <= level));
}
