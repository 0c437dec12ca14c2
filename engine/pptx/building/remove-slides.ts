// Takes slides out of a deck, with everything that only they used and every way that led to them.
import { sourcePartPathForRelsPath } from '#pptx/stored/links/part-paths.ts';
import { type NativeElement, rootElement } from '#pptx/stored/markup/element.ts';
import { type Splice, spliced } from '#pptx/stored/markup/splice.ts';
import { getPartXml } from '#pptx/stored/package/part-map.ts';
import { releasePart } from '#pptx/stored/unused-parts/prune.ts';
import { elementsNamed, plainAttribute, relationshipReferences, removalOf } from './find-elements.ts';
import { linkedPart, linksOf, removeLinks } from './package-links.ts';
import type { PptxBuilder } from './pptx-builder.ts';
import { slideEntries, withSlideOrder } from './slide-list.ts';

/**
 * Removes slides, named by their parts; parts that are no slides of the deck are passed over. What only they used goes
 * when the batch of edits ends (`pruneUnreferencedParts`).
 */
export function removeSlides(builder: PptxBuilder, paths: readonly string[]): void {
  const { parts, presentationPartPath } = builder;
  const wanted = new Set(paths);
  const leaving = builder.getSlides().filter(slide => wanted.has(slide.path));
  if (leaving.length === 0) return;
  const presentation = builder.getPresentationXml();
  const gone = new Set(leaving.map(slide => slide.relationshipId));
  const staying = slideEntries(presentation).filter(entry => !gone.has(entry.relationshipId));
  builder.setPresentationXml(withSlideOrder(presentation, staying));
  removeLinks(parts, presentationPartPath, gone);
  const ids = new Set(leaving.map(slide => String(slide.id)));
  for (const path of partsThatMayLeadTo(builder, leaving)) cutWays(builder, path, wanted, ids);
  for (const { path } of leaving) releasePart(parts, path);
}

/** The slides that stay, and all else with links to one that goes, such as buttons on layouts; not its own notes. */
function partsThatMayLeadTo(builder: PptxBuilder, leaving: readonly { readonly path: string }[]): string[] {
  const { parts } = builder;
  const slides = builder.getSlidePartPaths().filter(path => parts.has(path));
  const names = leaving.map(({ path }) => path.slice(path.lastIndexOf('/') + 1));
  const passed = new Set([
    ...slides,
    ...leaving.flatMap(({ path }) => [path, linkedPart(parts, path, 'notesSlide')]),
  ]);
  const others = [...parts.keys()].flatMap(rels => {
    const part = sourcePartPathForRelsPath(rels);
    if (part === undefined || passed.has(part) || !parts.has(part) || !part.endsWith('.xml')) return [];
    const text = getPartXml(parts, rels) ?? '';
    return names.some(name => text.includes(name)) ? [part] : [];
  });
  return [...slides, ...others];
}

/** Links and zooms of a part that lead to removed slides go; what carried a link stays. */
function cutWays(
  builder: PptxBuilder,
  path: string,
  removed: ReadonlySet<string>,
  removedIds: ReadonlySet<string>,
): void {
  const links = linksOf(builder.parts, path).filter(
    link => link.kind === 'slide' && removed.has(link.target),
  );
  const text = builder.getPartXml(path)!;
  const zooms = /Zm(?:Obj)?\b/.test(text);
  if (links.length === 0 && !zooms) return;
  const ids = new Set(links.map(link => link.id));
  const splices = wayOut(rootElement(text), ids, removedIds);
  if (splices.length > 0) builder.setPartXml(path, spliced(text, splices));
  removeLinks(builder.parts, path, ids);
}

/** `sld` names a slide in the settings of the outline. */
const linkNames = new Set(['hlinkClick', 'hlinkMouseOver', 'hlinkHover', 'sld']);

function wayOut(
  element: NativeElement,
  relationshipIds: ReadonlySet<string>,
  slideIds: ReadonlySet<string>,
): Splice[] {
  return element.children.flatMap(each => {
    const leads = linkNames.has(each.localName) && namesOne(each, relationshipIds);
    if (leads || isZoomTo(each, slideIds)) return [removalOf(each)];
    return wayOut(each, relationshipIds, slideIds);
  });
}

function namesOne(element: NativeElement, relationshipIds: ReadonlySet<string>): boolean {
  return relationshipReferences(element).some(({ id }) => relationshipIds.has(id));
}

/** A zoom stands in a frame of its own, mostly beside a picture for older programs. */
function isZoomTo(element: NativeElement, slideIds: ReadonlySet<string>): boolean {
  if (element.localName !== 'graphicFrame' && element.localName !== 'AlternateContent') return false;
  if (element.localName === 'AlternateContent' && holdsGroup(element)) return false;
  const [zoom] = elementsNamed(element, 'sldZmObj');
  return slideIds.has(plainAttribute(zoom, 'sldId') ?? '');
}

function holdsGroup(element: NativeElement): boolean {
  return element.children.some(choice => choice.children.some(each => each.localName === 'grpSp'));
}
