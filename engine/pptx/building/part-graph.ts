// Copies a slide's part with what belongs to it alone.
import { copyContentTypeOverride } from '#pptx/stored/links/edit-content-types.ts';
import { nextRelatedPartPath } from '#pptx/stored/links/edit-relationships.ts';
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
