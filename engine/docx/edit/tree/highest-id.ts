// The highest id in use, so that new tracked changes and bookmarks get numbers of their own.
import { type LosslessNode, localName } from '#core/lossless/node.ts';

const highestIds = new WeakMap<LosslessNode, number>();

/** Blocks that versions of a document share are read once for all of them. */
const SHARED = new Set(['p', 'tr', 'tbl', 'sdt']);

/** The highest number that any id attribute of the node or below it has; -1 when there is none. */
export function highestId(node: LosslessNode): number {
  const last = highestIds.get(node);
  if (last !== undefined) return last;
  let highest = -1;
  for (const [, id] of node.open.matchAll(/\bid=["'](\d{1,15})["']/g))
    highest = Math.max(highest, Number(id));
  for (const each of node.children)
    if (typeof each !== 'string') highest = Math.max(highest, highestId(each));
  if (Object.isFrozen(node) && SHARED.has(localName(node))) highestIds.set(node, highest);
  return highest;
}
