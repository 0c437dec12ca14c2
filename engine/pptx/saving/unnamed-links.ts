// Takes addresses and pictures out of the file that an edit took off a slide: nobody should find them there later.
import { type Link, linksOf, removeLinks } from '#pptx/building/package-links.ts';
import { relsPathFor } from '#pptx/stored/links/part-paths.ts';
import { repairIfReadable } from '#pptx/stored/markup/readable-parts.ts';
import type { LazyPartMap } from '#pptx/stored/package/lazy-part-map.ts';
import { getPartXml } from '#pptx/stored/package/part-map.ts';
import { releasePart } from '#pptx/stored/unused-parts/prune.ts';

/** Relationships that mean nothing unless the markup of their part names them. */
const namedKinds = new Set(['hyperlink', 'image', 'hdphoto']);

/** `opened` are the parts before they were edited. What they didn't name either stays: another program may know why. */
export function dropUnnamedLinks(opened: LazyPartMap, parts: LazyPartMap): void {
  for (const part of [...parts.keys()]) {
    if (!part.endsWith('.xml') || parts.isUnchanged(part) || !parts.has(relsPathFor(part))) continue;
    repairIfReadable(part, () => {
      const gone = unnamedLinks(opened, parts, part);
      removeLinks(parts, part, new Set(gone.map(({ id }) => id)));
      for (const { external, target } of gone) if (!external) releasePart(parts, target);
    });
  }
}

function unnamedLinks(opened: LazyPartMap, parts: LazyPartMap, part: string): readonly Link[] {
  const [before = '', after = ''] = [getPartXml(opened, part), getPartXml(parts, part)];
  const names = (text: string, id: string) => text.includes(`"${id}"`) || text.includes(`'${id}'`);
  const known = new Set(linksOf(opened, part).map(({ id }) => id));
  return linksOf(parts, part).filter(
    ({ id, kind }) => namedKinds.has(kind) && !names(after, id) && (!known.has(id) || names(before, id)),
  );
}
