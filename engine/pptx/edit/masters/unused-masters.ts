// Masters that lose their last slide go, unless somebody wants them kept.
import { linkedPart, linksOf, removeLinks } from '#pptx/building/package-links.ts';
import type { PptxBuilder } from '#pptx/building/pptx-builder.ts';
import { patchXmlAttribute, storedAttribute } from '#pptx/stored/markup/attributes.ts';
import { rootElement } from '#pptx/stored/markup/element.ts';
import { spliced } from '#pptx/stored/markup/splice.ts';
import { removeNativeSourceRegistration } from '#pptx/stored/registration/registration-list.ts';
import { releasePart } from '#pptx/stored/unused-parts/prune.ts';

/** The masters behind the deck's slides. */
export function mastersUsedBySlides(builder: PptxBuilder): Set<string> {
  const { parts } = builder;
  const layouts = new Set(builder.getSlidePartPaths().map(slide => linkedPart(parts, slide, 'slideLayout')));
  const masters = [...layouts].flatMap(layout => (layout && linkedPart(parts, layout, 'slideMaster')) || []);
  return new Set(masters);
}

/**
 * Drops the masters that were in use before and are no longer. A deck always keeps one, and once its last slide is gone
 * the one that the next slide will look like.
 */
export function dropMastersLeftUnused(
  builder: PptxBuilder,
  before: ReadonlySet<string>,
  needed: ReadonlySet<string> = new Set(),
): void {
  const used = mastersUsedBySlides(builder);
  if (used.size === 0) return;
  const unused = [...before].filter(master => !used.has(master) && !needed.has(master));
  for (const master of unused) {
    if (builder.getSlideMasterCatalog().length < 2) return;
    if (!isPreserved(builder, master)) removeMaster(builder, master);
  }
}

function isPreserved(builder: PptxBuilder, master: string): boolean {
  const preserve = storedAttribute(rootElement(builder.getPartXml(master) ?? '<a/>').xml, 'preserve');
  return preserve === '1' || preserve === 'true';
}

/** Has all masters go with their last slide, also those that somebody wanted kept. */
export function keepNoMasters(builder: PptxBuilder): void {
  for (const { partPath } of builder.getSlideMasterCatalog()) {
    const text = builder.getPartXml(partPath)!;
    const { start, end, xml } = rootElement(text);
    const changed = patchXmlAttribute(xml, 'preserve', null);
    if (changed !== xml) builder.setPartXml(partPath, spliced(text, [{ start, end, text: changed }]));
  }
}

/** Takes a master out of the deck; its parts go at the end of the batch. */
export function removeMaster(builder: PptxBuilder, master: string): void {
  const { parts, presentationPartPath } = builder;
  const links = linksOf(parts, presentationPartPath).filter(link => link.target === master);
  for (const { id } of links) {
    builder.setPresentationXml(removeNativeSourceRegistration(builder.getPresentationXml(), 'master', id));
  }
  removeLinks(parts, presentationPartPath, new Set(links.map(link => link.id)));
  releasePart(parts, master);
}
