// The slide that shapes on the clipboard came from, or are to come to.
import { attributeEntries } from '#core/lossless/attributes.ts';
import { elements, first } from '#core/lossless/find.ts';
import type { StagedParts } from '#core/package/staged-parts.ts';

export interface FirstSlide {
  readonly presentation: string;
  readonly slide: string;
}

/** Nothing for a package that is no presentation, or has no slides. */
export function firstSlide(parts: StagedParts): FirstSlide | undefined {
  const presentation = parts.related('', 'officeDocument');
  const list = presentation && first(first(parts.read(presentation)), 'sldIdLst');
  const [entry] = list ? elements(list) : [];
  if (!presentation || !entry) return undefined;
  const id = attributeEntries(entry).find(([name]) => name.endsWith(':id'))?.[1];
  const link = parts.relationships(presentation).find(each => each.id === id);
  return link && parts.has(link.target) ? { presentation, slide: link.target } : undefined;
}
