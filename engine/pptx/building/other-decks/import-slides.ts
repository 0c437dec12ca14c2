// Brings slides of another deck into a deck: Reuse Slides, and slides pasted from another window.
import { tagPrefix } from '#core/lossless/node.ts';
import { registerSlidePart } from '#pptx/building/add-slide.ts';
import { commentsLink, joinAuthors } from '#pptx/building/comment-authors.ts';
import { renewCommentIds } from '#pptx/building/copied-comments.ts';
import { giveIdentity, leadComments } from '#pptx/building/copy-slide.ts';
import { childNamed, elementsNamed, plainAttribute } from '#pptx/building/find-elements.ts';
import { addLink, linkedPart, linksOf, removeLinks } from '#pptx/building/package-links.ts';
import type { CatalogMaster, PptxBuilder } from '#pptx/building/pptx-builder.ts';
import { moveSlides } from '#pptx/building/slide-order.ts';
import { getSlideSize, resizeSlides } from '#pptx/building/slide-size/resize-slides.ts';
import { tableStyleList } from '#pptx/building/table-style-list.ts';
import { cloneRelatedPartGraph } from '#pptx/stored/copied-parts/copy-related.ts';
import { creationIdOf, noteCopiedSlides } from '#pptx/stored/copied-parts/slide-links.ts';
import { patchRelationshipTargets } from '#pptx/stored/links/edit-relationships.ts';
import { relativeTarget, relsPathFor } from '#pptx/stored/links/part-paths.ts';
import { appendElement } from '#pptx/stored/markup/children.ts';
import { rootElement } from '#pptx/stored/markup/element.ts';
import { spliced } from '#pptx/stored/markup/splice.ts';
import { getPartXml, setPartXml } from '#pptx/stored/package/part-map.ts';
import { scopeNativeFragment } from '#pptx/stored/shape-index/rescope.ts';
import { carryDefaultText } from './carry-default-text.ts';
import { copyMaster, layoutUnder } from './copy-design.ts';
import { matchIdenticalMaster } from './match-masters.ts';
import { flattenZooms, leadZooms } from './slide-zooms.ts';

export interface ImportOptions {
  /** The position of the first slide; the end of the deck when missing. */
  readonly at?: number;
  /** The slides keep the look of their deck; else they take on that of the deck's first master, or of this one. */
  readonly design: 'source' | { readonly master?: string };
  /** They come from this very deck, and bring comments of older programs along, too. */
  readonly isOwn?: boolean;
  /** All on them stays as large as it is; else they are fitted to the size of this deck's slides. */
  readonly keepsSize?: boolean;
}

/**
 * Copies slides, named by their parts, with their notes, comments and everything on them, and gives the copies' parts.
 * Comments of older programs stay behind: their numbers belong to the other deck. `source` is changed on the way and serves
 * for nothing else.
 */
export function importSlides(
  builder: PptxBuilder,
  source: PptxBuilder,
  paths: readonly string[],
  { at = Number.POSITIVE_INFINITY, design, isOwn = false, keepsSize = false }: ImportOptions,
): string[] {
  const [size, sourceSize] = [getSlideSize(builder), getSlideSize(source)];
  if (size && sourceSize && !keepsSize) resizeSlides(source, size);
  const slides = source.getSlides();
  if (!isOwn) bringDefaultText(builder, source, paths, design === 'source');
  const layoutOf = layoutFinder(builder, source, design);
  const known = new Set(builder.getSlidePartPaths().map(path => creationIdOf(builder.getPartXml(path))));
  const coming = new Set(slides.filter(({ path }) => paths.includes(path)).map(({ id }) => String(id)));
  const made = new Map<string, { readonly path: string; readonly id: number }>();
  const copies = paths.map(path => {
    const slide = slides.find(each => each.path === path);
    const text = source.getPartXml(path);
    if (slide === undefined || text === undefined) throw new Error(`Slide not found: ${path}`);
    if (!isOwn) leaveOlderComments(source, path);
    flattenZooms(source, path, coming);
    const copy = copySlide(builder, source, path, layoutOf(path));
    const id = registerSlidePart(builder, copy);
    if (known.has(creationIdOf(text))) giveIdentity(builder, copy, slide.id, id);
    else leadComments(builder, copy, slide.id, id);
    joinAuthors(builder, source, copy);
    renewCommentIds(builder, copy, id);
    importTableStyles(builder, source, copy);
    made.set(String(slide.id), { path: copy, id });
    return copy;
  });
  for (const copy of copies) leadZooms(builder, copy, made);
  noteCopiedSlides(builder.parts, source.parts, new Map(paths.map((path, at) => [path, copies[at]!])));
  moveSlides(builder, copies, at);
  return copies;
}

/** Text outside placeholders goes on looking as the other deck says; in another design it takes on only colors and fonts. */
function bringDefaultText(
  builder: PptxBuilder,
  source: PptxBuilder,
  slides: readonly string[],
  keepsDesign: boolean,
): void {
  const masters = keepsDesign ? source.getSlideMasterCatalog() : [];
  const designs = masters.flatMap(({ partPath, layouts }) => [
    partPath,
    ...layouts.map(each => each.partPath),
  ]);
  carryDefaultText(builder, source, [...slides, ...designs], keepsDesign);
}

/** For a slide of the other deck, the layout in this one. */
function layoutFinder(
  builder: PptxBuilder,
  source: PptxBuilder,
  design: ImportOptions['design'],
): (slide: string) => string {
  const sourceMasters = source.getSlideMasterCatalog();
  const found = new Map<string, string>();
  const bring = (master: CatalogMaster) => {
    const layouts = matchIdenticalMaster(builder, source, master) ?? copyMaster(builder, source, master);
    for (const [from, to] of layouts) found.set(from, to);
  };
  return slide => {
    const layout = linkedPart(source.parts, slide, 'slideLayout');
    if (layout === undefined) throw new Error(`Slide without a layout: ${slide}`);
    const own = sourceMasters.find(each => each.layouts.some(({ partPath }) => partPath === layout));
    if (found.has(layout)) return found.get(layout)!;
    if (design === 'source' && own !== undefined) bring(own);
    else {
      const masters = builder.getSlideMasterCatalog();
      const wanted = design === 'source' ? undefined : design.master;
      const master = masters.find(each => each.partPath === wanted) ?? masters[0];
      if (master === undefined) throw new Error('No layouts found in presentation');
      found.set(layout, layoutUnder(builder, master, source, layout));
    }
    return found.get(layout)!;
  };
}

function leaveOlderComments(source: PptxBuilder, path: string): void {
  const comments = linksOf(source.parts, path).filter(
    ({ kind, type }) => kind === 'comments' && type !== commentsLink,
  );
  if (comments.length > 0) removeLinks(source.parts, path, new Set(comments.map(link => link.id)));
}

function copySlide(builder: PptxBuilder, source: PptxBuilder, path: string, layout: string): string {
  const copies = new Map([[linkedPart(source.parts, path, 'slideLayout')!, layout]]);
  const notesMaster = linkedPart(source.parts, source.presentationPartPath, 'notesMaster');
  const ownNotesMaster = linkedPart(builder.parts, builder.presentationPartPath, 'notesMaster');
  if (notesMaster && ownNotesMaster) copies.set(notesMaster, ownNotesMaster);
  const route = { parts: builder.parts, sourceParts: source.parts };
  const copy = cloneRelatedPartGraph(route, path, copies);
  const notes = linkedPart(builder.parts, copy, 'notesSlide');
  if (notes !== undefined) linkNotes(builder, notes, copy);
  const brought = notesMaster && !ownNotesMaster ? copies.get(notesMaster) : undefined;
  if (brought !== undefined) registerNotesMaster(builder, brought);
  return copy;
}

/** Notes know their slide. */
function linkNotes({ parts }: PptxBuilder, notes: string, slide: string): void {
  const back = linksOf(parts, notes).filter(link => link.kind === 'slide');
  const targets = new Map(back.map(link => [link.id, relativeTarget(notes, slide)]));
  const rels = relsPathFor(notes);
  setPartXml(parts, rels, patchRelationshipTargets(getPartXml(parts, rels)!, targets));
}

function registerNotesMaster(builder: PptxBuilder, path: string): void {
  const id = addLink(builder.parts, builder.presentationPartPath, 'notesMaster', path);
  const text = builder.getPresentationXml();
  const root = rootElement(text);
  const place = childNamed(root, 'sldMasterIdLst')?.end ?? root.openingEnd;
  const prefix = tagPrefix(root);
  const r = 'xmlns:r="http://schemas.openxmlformats.org/officeDocument/2006/relationships"';
  const list = `<${prefix}notesMasterIdLst><${prefix}notesMasterId ${r} r:id="${id}"/></${prefix}notesMasterIdLst>`;
  builder.setPresentationXml(spliced(text, [{ start: place, end: place, text: list }]));
}

/** Tables name their style by its id; a style that the deck lacks comes along. */
function importTableStyles(builder: PptxBuilder, source: PptxBuilder, slide: string): void {
  const ids = elementsNamed(rootElement(builder.getPartXml(slide)!), 'tableStyleId').map(each =>
    each.xml.replace(/<[^>]*>/g, '').trim(),
  );
  const sourcePath = linkedPart(source.parts, source.presentationPartPath, 'tableStyles');
  if (ids.length === 0 || sourcePath === undefined) return;
  const path = tableStyleList(builder);
  const text = builder.getPartXml(path)!;
  const root = rootElement(text);
  const own = new Set(root.children.map(each => plainAttribute(each, 'styleId')));
  const missing = rootElement(source.getPartXml(sourcePath)!).children.filter(each => {
    const id = plainAttribute(each, 'styleId') ?? '';
    return ids.includes(id) && !own.has(id);
  });
  if (missing.length === 0) return;
  const added = missing.map(each => scopeNativeFragment(each.xml, root.namespaces, each.namespaces));
  builder.setPartXml(path, appendElement(text, root, added.join('')));
}
