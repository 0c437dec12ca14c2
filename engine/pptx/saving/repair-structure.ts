// Mends the lists that hold a presentation together, before anything is changed in it.
import { attributeSplice, childNamed } from '#pptx/building/find-elements.ts';
import { addLink, linkedPart, linksOf, removeLinks } from '#pptx/building/package-links.ts';
import { PptxBuilder } from '#pptx/building/pptx-builder.ts';
import { slideEntries } from '#pptx/building/slide-list.ts';
import { rootElement } from '#pptx/stored/markup/element.ts';
import { readableRoot, repairIfReadable } from '#pptx/stored/markup/readable-parts.ts';
import { type Splice, spliced } from '#pptx/stored/markup/splice.ts';
import { wellNested } from '#pptx/stored/markup/well-nested.ts';
import type { PartMap } from '#pptx/stored/package/part-map.ts';
import { writeMissingRegistrationIds } from '#pptx/stored/registration/registration-list.ts';
import { tr } from '#types/tr.ts';
import { bestLayoutFor } from './missing-layouts.ts';
import { repairContentTypes } from './repair-content-types.ts';
import { repairRelationshipParts } from './repair-relationships.ts';
import { repairSlideParts } from './repair-slides.ts';

/** Mends the package in place, and tells in a line each what was mended; a sound one stays as it is. */
export function repairPackageStructure(parts: PartMap): string[] {
  const notes: string[] = [];
  // Both steps go first because the later ones find the presentation, its slides and their layouts
  // by following relationships.
  repairContentTypes(parts, notes);
  repairRelationshipParts(parts, notes);
  // Without a main document there is no slide list to mend, but what the two steps above noted is
  // still told.
  if (linkedPart(parts, '/', 'officeDocument') === undefined) return notes;
  const builder = new PptxBuilder(parts);
  // This has to come before the slide numbers are mended, since `rootElement` throws on text that
  // is not well-formed.
  repairPresentation(builder, notes);
  // A slide that is listed twice is mended and told once, and a listed slide whose part is absent
  // is left out here.
  const slides = [...new Set(builder.getSlidePartPaths())].filter(path => parts.has(path));
  repairIfReadable('a slide’s layout', () => repairSlideLayouts(builder, slides, notes));
  repairSlideIds(builder, notes);
  repairSlideParts(parts, slides, notes);
  repairIfReadable('the list of masters', () => writeRegistrationIds(builder));
  return notes;
}

/** Nothing can be changed in a deck whose own part can't be read. */
function repairPresentation(builder: PptxBuilder, notes: string[]): void {
  const text = builder.getPresentationXml();
  if (readableRoot(text)) return;
  builder.setPresentationXml(wellNested(text));
  const part = builder.presentationPartPath.slice(1);
  notes.push(tr('Repaired {part}: its text was broken or cut off.', { part }));
}

/** A slide without a layout stands on the one that fits what it holds. */
function repairSlideLayouts(builder: PptxBuilder, slides: readonly string[], notes: string[]): void {
  const { parts } = builder;
  for (const path of slides) {
    const link = linksOf(parts, path).find(each => each.kind === 'slideLayout' && !each.external);
    // A layout that is listed but missing is the business of the missing parts.
    if (link && !parts.has(link.target)) continue;
    // A link that leads to some other kind of part counts as no layout and is replaced below.
    if (link && isLayout(builder, link.target)) continue;
    const layout = bestLayoutFor(builder, path);
    if (layout === undefined) return;
    // The wrong link goes first, because the search above takes the first layout link it finds and
    // would meet the old one again.
    if (link) removeLinks(parts, path, new Set([link.id]));
    addLink(parts, path, 'slideLayout', layout);
    const names = { part: path.slice(1), layout: layout.slice(1) };
    notes.push(tr('Repaired {part}: it had no slide layout; it uses {layout} now.', names));
  }
}

function isLayout(builder: PptxBuilder, path: string): boolean {
  // The name must end in a space or `>`, so the `sldLayoutIdLst` of a master doesn't pass for a
  // layout. Only the first 4000 characters are searched, and a part without text is no layout.
  return /<(?:[\w.-]+:)?sldLayout[\s>]/.test(builder.getPartXml(path)?.slice(0, 4000) ?? '');
}

/**
 * Both ends belong to the range.
 */
const slideIdRange = { first: 256, last: 2_147_483_647 };

function repairSlideIds(builder: PptxBuilder, notes: string[]): void {
  const text = builder.getPresentationXml();
  const entries = slideEntries(text);
  const used = new Set<number>();
  // Numbering goes on after the highest valid number, or starts at 256 if there is none. Invalid
  // ones are filtered out, as a number above the range would push the new ones out of it too.
  let next = Math.max(slideIdRange.first - 1, ...entries.map(({ id }) => id).filter(isValidSlideId)) + 1;
  const list = childNamed(rootElement(text), 'sldIdLst');
  // List children and entries are paired by position; a child without an entry counts as 0, which
  // is invalid. The first holder of a number keeps it: 256, 256, 7 become 256, 257, 258. New
  // numbers needn't go into `used`, since they lie above each valid one.
  const splices = (list?.children ?? []).flatMap((element, index): Splice[] => {
    const id = entries[index]?.id ?? 0;
    const sound = isValidSlideId(id) && !used.has(id);
    used.add(id);
    return sound ? [] : [attributeSplice(element, 'id', String(next++))];
  });
  if (splices.length === 0) return;
  builder.setPresentationXml(spliced(text, splices));
  const count = splices.length;
  notes.push(tr('Repaired the slide list: {count} slide(s) had no number of their own.', { count }));
}

const isValidSlideId = (id: number) =>
  Number.isInteger(id) && id >= slideIdRange.first && id <= slideIdRange.last;

/** Masters and layouts share one row of numbers; entries without one get the next. */
function writeRegistrationIds(builder: PptxBuilder): void {
  const links = linksOf(builder.parts, builder.presentationPartPath).filter(
    each => each.kind === 'slideMaster',
  );
  // The presentation names its masters by relationship id only, so this map leads from the id to
  // the part.
  const paths = new Map(links.map(link => [link.id, link.target]));
  const presentation = builder.getPresentationXml();
  const { presentationXml, masters } = writeMissingRegistrationIds(presentation, rId =>
    builder.getPartXml(paths.get(rId) ?? ''),
  );
  builder.setPresentationXml(presentationXml);
  // New numbers may stand in the presentation and in its masters, so both are written back.
  for (const [rId, text] of masters) builder.setPartXml(paths.get(rId)!, text);
}
