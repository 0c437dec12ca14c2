// Copies a slide's part with what belongs to it alone.
import { copyPart } from '#core/package/copy-part.ts';
import { nextRelatedPartPath } from '#pptx/stored/links/edit-relationships.ts';
import { changeDeckParts } from '#pptx/stored/package/deck-store.ts';
import type { PartMap } from '#pptx/stored/package/part-map.ts';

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
 * copied markup needs no change.
 */
export function copyOwnParts(parts: PartMap, part: string): string {
  const copy = changeDeckParts(parts, staged => {
    const taken = {
      keys: () => staged.partNames().map(name => `/${name}`),
      has: (path: string) => staged.has(path.slice(1)),
    };
    return copyPart(staged, staged, part.slice(1), {
      nameOf: name => nextRelatedPartPath(taken, `/${name}`).slice(1),
      standIn: ({ type, target }) =>
        shared.has(type.slice(type.lastIndexOf('/') + 1)) || !staged.has(target) ? target : undefined,
    });
  });
  return `/${copy}`;
}
