// The small picture of a deck's first slide that file managers show.
import { linksOf, removeLinks } from '#pptx/building/package-links.ts';
import type { PptxBuilder } from '#pptx/building/pptx-builder.ts';
import type { PartMap } from '#pptx/stored/package/part-map.ts';
import { releasePart } from '#pptx/stored/unused-parts/prune.ts';

/** What a deck begins with, to be compared after an edit. */
export function firstSlideOf(builder: PptxBuilder): Uint8Array | undefined {
  const [first] = builder.getSlidePartPaths();
  return first === undefined ? undefined : builder.parts.get(first);
}

/** Takes the picture away: it would go on showing what somebody may have removed from the slide. */
export function dropThumbnails(parts: PartMap): void {
  const thumbnails = linksOf(parts, '/').filter(link => link.kind === 'thumbnail' && !link.external);
  if (thumbnails.length === 0) return;
  removeLinks(parts, '/', new Set(thumbnails.map(link => link.id)));
  for (const { target } of thumbnails) releasePart(parts, target);
}
