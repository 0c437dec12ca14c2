// Removes the parts that nothing in the package leads to any more, once an edit is through.
import {
  removeContentTypeDefaultLeftUnused,
  removeContentTypeOverride,
} from '#pptx/stored/links/edit-content-types.ts';
import { relsPathFor, resolveRelationshipTarget } from '#pptx/stored/links/part-paths.ts';
import { partRelationships } from '#pptx/stored/links/relationships.ts';
import { canonicalPartPath, type PartMap } from '#pptx/stored/package/part-map.ts';

/** What an edit of a package leaves to be done at its end. */
interface Batch {
  readonly released: Set<string>;
  readonly actions: (() => void)[];
}

const batches = new WeakMap<PartMap, Batch>();

function batchOf(parts: PartMap): Batch {
  let batch = batches.get(parts);
  if (batch === undefined) batches.set(parts, (batch = { released: new Set(), actions: [] }));
  return batch;
}

/** Notes a part that an edit no longer names; it goes at the end unless something else leads to it. */
export function releasePart(parts: PartMap, part: string): void {
  batchOf(parts).released.add(canonicalPartPath(part));
}

/** Has an action run once when the edits of a package are through, before unused parts go. */
export function afterEditBatch(parts: PartMap, action: () => void): void {
  batchOf(parts).actions.push(action);
}

/**
 * Ends a batch of edits: runs what waits for it, and removes the released parts that nothing leads to, with all that
 * only they led to. Nothing is removed when a relationships part can't be read.
 */
export function pruneUnreferencedParts(parts: PartMap): void {
  const batch = batches.get(parts);
  batches.delete(parts);
  if (batch === undefined) return;
  for (const action of batch.actions) action();
  if (batch.released.size === 0) return;
  const reached = reachableParts(parts, ['/']);
  const candidates = reached && reachableParts(parts, batch.released);
  if (reached === undefined || candidates === undefined) return;
  const gone = [...parts.keys()].filter(
    part => candidates.has(part.toLowerCase()) && !reached.has(part.toLowerCase()),
  );
  for (const part of gone) {
    parts.delete(part);
    parts.delete(relsPathFor(part));
  }
  for (const part of gone) {
    removeContentTypeOverride(parts, part);
    removeContentTypeDefaultLeftUnused(parts, part);
  }
}

/**
 * The lower-case names of every part that these lead to, themselves included; "/" stands for the package. Nothing when
 * a relationships part on the way can't be read.
 */
function reachableParts(parts: PartMap, from: Iterable<string>): Set<string> | undefined {
  const stored = new Map(Array.from(parts.keys(), name => [name.toLowerCase(), name]));
  const reached = new Set<string>();
  const waiting = [...from];
  for (let part = waiting.pop(); part !== undefined; part = waiting.pop()) {
    const name = part.toLowerCase();
    if (reached.has(name)) continue;
    reached.add(name);
    const source = stored.get(name) ?? part;
    try {
      for (const { target, external } of partRelationships(parts, source)) {
        if (!external) waiting.push(canonicalPartPath(resolveRelationshipTarget(source, target)));
      }
    } catch {
      return undefined;
    }
  }
  return reached;
}
