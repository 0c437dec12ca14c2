// Which parts belong to which: what a slide brings along when it is copied, and what it leaves behind when it goes.
import {
  copyContentTypeOverride,
  removeContentTypeDefaultLeftUnused,
  removeContentTypeOverride,
} from '#pptx/stored/links/edit-content-types.ts';
import { nextRelatedPartPath } from '#pptx/stored/links/edit-relationships.ts';
import { relsPathFor } from '#pptx/stored/links/part-paths.ts';
import type { PartMap } from '#pptx/stored/package/part-map.ts';
import { copyLinks, linksOf } from './package-links.ts';

/** Parts that many may use: a copy links to the same ones. All others are copied along. */
const shared = new Set([
  'slideLayout',
  'slideMaster',
  'notesMaster',
  'theme',
  'slide',
  'image',
  'hdphoto',
  'video',
  'audio',
  'media',
  'font',
]);

/** Every part that the given ones lead to, themselves included. */
export function reachableParts(parts: PartMap, from: Iterable<string>): Set<string> {
  const reached = new Set<string>();
  const waiting = [...from];
  for (let part = waiting.pop(); part !== undefined; part = waiting.pop()) {
    if (reached.has(part)) continue;
    reached.add(part);
    for (const link of linksOf(parts, part)) if (!link.external) waiting.push(link.target);
  }
  return reached;
}

/** Deletes those of the parts that nothing in the package leads to any longer. */
export function removeUnreached(parts: PartMap, candidates: Iterable<string>): void {
  const reached = reachableParts(parts, ['/']);
  const gone = new Set([...candidates].filter(part => parts.has(part) && !reached.has(part)));
  for (const part of gone) {
    parts.delete(part);
    parts.delete(relsPathFor(part));
    removeContentTypeOverride(parts, part);
    removeContentTypeDefaultLeftUnused(parts, part);
  }
}

/**
 * Copies a part with what belongs to it alone, and gives the copy's path. Relationships keep their ids, so the
 * copied markup needs no change. `copies` maps what was copied before, which the copy then links to.
 */
export function copyPart(parts: PartMap, part: string, copies = new Map<string, string>()): string {
  const copy = nextRelatedPartPath(parts, part);
  copies.set(part, copy);
  parts.set(copy, parts.get(part)!);
  copyContentTypeOverride(parts, part, copy);
  for (const { kind, external, target } of linksOf(parts, part)) {
    if (external || copies.has(target) || shared.has(kind) || !parts.has(target)) continue;
    copyPart(parts, target, copies);
  }
  copyLinks(parts, part, copy, copies);
  return copy;
}
