// Takes away what names parts that aren't in the package, where the rest of the deck does without them.
import { usualTheme } from '#drawing/theme/usual-theme.ts';
import {
  elementsNamed,
  plainAttribute,
  relationshipReferences,
  removalOf,
} from '#pptx/building/find-elements.ts';
import { addLink, linksOf, removeLinks } from '#pptx/building/package-links.ts';
import type { PptxBuilder } from '#pptx/building/pptx-builder.ts';
import { slideEntries, withSlideOrder } from '#pptx/building/slide-list.ts';
import { ensureNotesMaster } from '#pptx/edit/masters/ensure-master.ts';
import {
  ensureContentTypeOverride,
  removeContentTypeOverride,
} from '#pptx/stored/links/edit-content-types.ts';
import { sourcePartPathForRelsPath } from '#pptx/stored/links/part-paths.ts';
import { type NativeElement, rootElement } from '#pptx/stored/markup/element.ts';
import { repairIfReadable } from '#pptx/stored/markup/readable-parts.ts';
import { type Splice, spliced } from '#pptx/stored/markup/splice.ts';
import { getPartXml, type PartMap, setPartXml } from '#pptx/stored/package/part-map.ts';
import { tr } from '#types/tr.ts';
import { keepAsShapes } from './diagram-shapes.ts';
import { doWithoutOlderDrawing, keepPictures } from './lost-objects.ts';
import { withoutTimingOf } from './media-timing.ts';
import { bestLayoutFor } from './missing-layouts.ts';

/** A relationship whose part is missing. */
interface MissingPartReference {
  /**
   * The path of the part that holds the link, or "/" for the package itself.
   */
  readonly owner: string;
  /**
   * Ids are told apart only within one owner, which is why the repairs go owner by owner.
   */
  readonly id: string;
  readonly kind: string;
  /**
   * An absolute path, whose leading slash is cut off for the notes to the user.
   */
  readonly target: string;
}

function findMissingPartReferences(parts: PartMap): MissingPartReference[] {
  // Names are compared in lower case, so a link that differs from its part only in case doesn't
  // count as broken.
  const present = new Set([...parts.keys()].map(part => part.toLowerCase()));
  return [...parts.keys()].flatMap(rels => {
    const owner = rels === '/_rels/.rels' ? '/' : sourcePartPathForRelsPath(rels);
    // Relationship parts whose own owner is gone are passed over: there is no markup left to mend.
    if (!rels.endsWith('.rels') || owner === undefined || (owner !== '/' && !parts.has(owner))) return [];
    // External targets lie outside the package and can't be missing from it. A fragment such as
    // "#x" is cut off for the comparison only.
    return linksOf(parts, owner)
      .filter(({ external, target }) => !external && !present.has(target.replace(/#.*$/, '').toLowerCase()))
      .filter(({ target }) => target !== '/')
      .map(({ id, kind, target }) => ({ owner, id, kind, target }));
  });
}

/** Elements that mean nothing without the part they name. */
const carriers: Readonly<Record<string, readonly string[]>> = {
  slideLayout: ['sldLayoutId'],
  package: ['externalData'],
  oleObject: ['externalData'],
  video: ['videoFile', 'quickTimeFile'],
  audio: ['audioFile', 'wavAudioFile', 'snd'],
  media: ['media'],
  font: ['regular', 'bold', 'italic', 'boldItalic'],
  handoutMaster: ['handoutMasterId'],
};

/** No markup names these parts, or none that is left: their link is all there is to take away. */
const unnamed = new Set([
  'viewProps',
  'presProps',
  'tableStyles',
  'printerSettings',
  'notesSlide',
  'chartStyle',
  'chartColorStyle',
  'diagramDrawing',
  'vmlDrawing',
  'customXml',
  'customXmlProps',
  'changesInfo',
  'revisionInfo',
  'commentAuthors',
  'authors',
  'comments',
  'chart',
  'hdphoto',
]);

/** Of these, what a person looks for. */
const missed = new Set(['notesSlide', 'comments', 'chart']);

function isRepaired({ owner, kind }: MissingPartReference): boolean {
  if (kind === 'image') return !/\.vml$/i.test(owner);
  if (kind === 'slideLayout') return owner.includes('/slideMasters/');
  return kind === 'slide' || owner === '/' || unnamed.has(kind) || Object.hasOwn(carriers, kind);
}

/** Makes the deck do without its missing parts, where it can, and adds a note for what a person may miss. */
export function dropMissingParts(builder: PptxBuilder, notes: string[]): void {
  const { parts } = builder;
  // One sentence for each part, however many name it.
  const told = new Map<string, string>();
  // This runs before the search below, so links that it has already moved to the new notes master
  // are no longer found as missing.
  putNotesMaster(builder, told);
  const missing = Map.groupBy(findMissingPartReferences(parts), each => each.owner);
  // The map of notes is shared by all owners, so a part that several of them name is told of once.
  for (const [owner, references] of missing)
    repairIfReadable(owner, () => dropFrom(builder, owner, references, told));
  notes.push(...told.values());
}

function dropFrom(
  builder: PptxBuilder,
  owner: string,
  references: readonly MissingPartReference[],
  told: Map<string, string>,
): void {
  const { parts } = builder;
  for (const { target } of references) removeContentTypeOverride(parts, target);
  for (const { target } of references.filter(({ kind }) => kind === 'theme')) putTheme(parts, target, told);
  relayOut(builder, owner, references, told);
  keepDiagrams(parts, owner, references, told);
  const objects = references.filter(({ kind }) => /^(?:package|oleObject|chart)$/.test(kind));
  // A chart's own workbook is no object on a slide: its externalData element is a carrier, and the
  // cuts further down take it out.
  if (objects.length > 0 && !owner.includes('/charts/'))
    keepPictures(parts, owner, new Set(objects.map(({ id }) => id)));
  // The older drawing has no markup of its own to cut, but objects on the slide may ask for it, so
  // they change to their stored picture.
  if (references.some(({ kind }) => kind === 'vmlDrawing')) doWithoutOlderDrawing(parts, owner);
  const repaired = references.filter(isRepaired);
  if (repaired.length === 0) return;
  // Read only now, because the steps above may have rewritten the part. The package itself has
  // links but no markup.
  const text = owner === '/' ? undefined : getPartXml(parts, owner);
  const changed = text === undefined ? undefined : withoutReferences(text, repaired);
  if (changed !== undefined && changed !== text) setPartXml(parts, owner, changed);
  removeLinks(parts, owner, new Set(repaired.map(reference => reference.id)));
  for (const { target, kind } of repaired) {
    // A more exact note from an earlier step wins. Otherwise quiet kinds are dropped without a
    // word: lost printer settings give no note, while lost comments or a lost image do.
    if (!told.has(target) && (missed.has(kind) || !unnamed.has(kind)))
      told.set(target, tr('{part} was missing from this file: it was left out.', { part: target.slice(1) }));
  }
}

/** Masters can't do without colors and fonts. */
function putTheme(parts: PartMap, target: string, told: Map<string, string>): void {
  // The usual theme is stored under the missing path itself, so the links that name it hold again
  // without a change.
  setPartXml(parts, target, usualTheme);
  ensureContentTypeOverride(parts, target, themeType);
  told.set(target, plainDesign(target));
}

const plainDesign = (target: string) =>
  tr('{part} was missing from this file: a plain design stands in its place.', { part: target.slice(1) });

/** Notes can't do without their master. */
function putNotesMaster(builder: PptxBuilder, told: Map<string, string>): void {
  const { parts } = builder;
  const lost = findMissingPartReferences(parts).filter(({ kind }) => kind === 'notesMaster');
  if (lost.length === 0) return;
  // One master serves all owners that lost theirs.
  const master = ensureNotesMaster(builder);
  for (const { owner, id, target } of lost) {
    told.set(target, plainDesign(target));
    // The presentation gets its note, but its link is not exchanged here.
    if (owner === builder.presentationPartPath) continue;
    removeLinks(parts, owner, new Set([id]));
    addLink(parts, owner, 'notesMaster', master);
  }
}

/** A slide can't do without a layout. */
function relayOut(
  builder: PptxBuilder,
  slide: string,
  references: readonly MissingPartReference[],
  told: Map<string, string>,
): void {
  const lost = references.filter(({ kind }) => kind === 'slideLayout');
  // All lost links here share owner and kind, so the first one answers for all. An owner among the
  // masters is left to the cuts in withoutReferences.
  if (lost.length === 0 || isRepaired(lost[0]!)) return;
  const layout = bestLayoutFor(builder, slide);
  // With no layout left in the deck there is nothing to change to, and the slide stays as it is.
  if (layout === undefined) return;
  // The old links go before the new one comes, so that the slide is left with a single layout.
  removeLinks(builder.parts, slide, new Set(lost.map(({ id }) => id)));
  addLink(builder.parts, slide, 'slideLayout', layout);
  const { target } = lost[0]!;
  const names = { part: target.slice(1), slide: slide.slice(1), layout: layout.slice(1) };
  told.set(target, tr('{part} was missing from this file: {slide} uses {layout} now.', names));
}

const themeType = 'application/vnd.openxmlformats-officedocument.theme+xml';
const diagrams = 'http://schemas.openxmlformats.org/drawingml/2006/diagram';
const diagramType = (name: string) => `application/vnd.openxmlformats-officedocument.drawingml.${name}+xml`;

/** How a diagram looks may be lost, but it has to name something. */
const plainLooks: Readonly<Record<string, readonly [type: string, text: string]>> = {
  diagramColors: [diagramType('diagramColors'), `<dgm:colorsDef xmlns:dgm="${diagrams}" uniqueId=""/>`],
  diagramQuickStyle: [
    diagramType('diagramStyle'),
    `<dgm:styleDef xmlns:dgm="${diagrams}" uniqueId=""><dgm:styleLbl name="node1"/></dgm:styleDef>`,
  ],
  diagramLayout: [
    diagramType('diagramLayout'),
    `<dgm:layoutDef xmlns:dgm="${diagrams}" uniqueId=""><dgm:layoutNode/></dgm:layoutDef>`,
  ],
};

function keepDiagrams(
  parts: PartMap,
  owner: string,
  references: readonly MissingPartReference[],
  told: Map<string, string>,
): void {
  const lost = references.filter(({ kind }) => kind === 'diagramData' || kind === 'diagramLayout');
  const areShapes = lost.length > 0 && keepAsShapes(parts, owner, new Set(lost.map(({ id }) => id)));
  if (areShapes) {
    // Safe to remove only now: keepAsShapes reads the data's link to find the drawing that belongs
    // to it.
    removeLinks(parts, owner, new Set(lost.map(({ id }) => id)));
    for (const { target } of lost)
      told.set(
        target,
        tr('{part} was missing from this file: its SmartArt was converted to shapes as it was drawn.', {
          part: target.slice(1),
        }),
      );
  }
  for (const { kind, target } of references) {
    const plain = plainLooks[kind];
    if (plain === undefined || (areShapes && kind === 'diagramLayout')) continue;
    setPartXml(parts, target, `<?xml version="1.0" encoding="UTF-8" standalone="yes"?>${plain[1]}`);
    ensureContentTypeOverride(parts, target, plain[0]);
  }
}

/**
 * Works in three rounds: the slide list, then the references, then the timing of media that went
 * with them. Each round changes the text, so the next one has to parse it again before it uses
 * positions.
 */
function withoutReferences(text: string, references: readonly MissingPartReference[]): string {
  const slides = new Set(references.filter(({ kind }) => kind === 'slide').map(({ id }) => id));
  // Only a missing slide makes it worth reading the slide list.
  const entries = slides.size === 0 ? [] : slideEntries(text);
  const kept = entries.filter(entry => !slides.has(entry.relationshipId));
  const listed = kept.length < entries.length ? withSlideOrder(text, kept) : text;
  const kinds = new Map(references.map(({ id, kind }) => [id, kind]));
  const root = rootElement(listed);
  // Media are counted before and after the cuts. If pictures 4 and 7 had media before and only 7
  // has them after, the timing steps about 4 alone go too.
  const before = mediaShapes(root);
  const silent = spliced(listed, cuts(root, kinds));
  if (before.size === 0) return silent;
  const after = rootElement(silent);
  return spliced(silent, withoutTimingOf(after, before.difference(mediaShapes(after))));
}

/** The ids of the pictures that stand for a film or a sound. */
function mediaShapes(slide: NativeElement): ReadonlySet<string> {
  const media = ['videoFile', 'audioFile', 'wavAudioFile', 'quickTimeFile', 'media'];
  const pictures = elementsNamed(slide, 'pic').filter(each =>
    media.some(name => elementsNamed(each, name).length > 0),
  );
  return new Set(pictures.map(each => plainAttribute(elementsNamed(each, 'cNvPr')[0], 'id') ?? ''));
}

/** A carrier goes whole; everything else only loses the attribute that names the part. */
function cuts(element: NativeElement, kinds: ReadonlyMap<string, string>): Splice[] {
  // An element that is removed whole is not searched any further, so no two cuts overlap. Where
  // only attributes go, these lie in the opening tag, ahead of the children that are searched
  // next.
  return element.children.flatMap(each => {
    // The sound of a transition is an action: one without its sound is none.
    if (each.localName === 'sndAc') {
      const sounds = elementsNamed(each, 'snd').flatMap(relationshipReferences);
      return sounds.some(({ id }) => kinds.has(id)) ? [removalOf(each)] : [];
    }
    // A picture's effects go with the photo that they start from; the picture itself stays.
    if (each.localName === 'ext') {
      const layers = elementsNamed(each, 'imgLayer').flatMap(relationshipReferences);
      // An extension without such a layer goes on to the general rule below.
      if (layers.some(({ id }) => kinds.has(id))) return [removalOf(each)];
    }
    const named = relationshipReferences(each).filter(({ id }) => kinds.has(id));
    // The kind and the element have to fit together. A videoFile that names a missing video goes
    // whole, while a blip that names a missing image loses just that attribute.
    if (named.some(({ id }) => carriers[kinds.get(id)!]?.includes(each.localName))) return [removalOf(each)];
    return [...named.map(({ start, end }) => ({ start, end, text: '' })), ...cuts(each, kinds)];
  });
}

/** Comment authors whom no comment names any longer leave the lists. Comments may lie in any folder. */
export function pruneCommentAuthors({ parts, presentationPartPath }: PptxBuilder): void {
  // Follows the links of one part to parts of the wanted kinds that are really in the package.
  const leadTo = (from: string, kinds: RegExp) =>
    linksOf(parts, from)
      .filter(({ kind, external, target }) => !external && kinds.test(kind) && parts.has(target))
      .map(({ target }) => target);
  const lists = leadTo(presentationPartPath, /^(?:authors|commentAuthors)$/i);
  if (lists.length === 0) return;
  const used = new Set<string>();
  // Goes through every XML part instead of the slides alone, and collects the ids from all
  // comments before any list is touched.
  for (const part of [...parts.keys()].filter(name => name.endsWith('.xml'))) {
    for (const comments of leadTo(part, /^comments$/i)) {
      const text = getPartXml(parts, comments)!;
      // Reads the attributes wherever they stand in the text, so someone who only has a task
      // assigned stays in the list as well.
      for (const [, id] of text.matchAll(/\s(?:authorId|assignedTo)\s*=\s*["']([^"']*)["']/g)) used.add(id!);
    }
  }
  for (const part of lists) {
    const text = getPartXml(parts, part)!;
    const root = rootElement(text);
    // There are two forms of author list, and each names its entries differently; the one that a
    // list doesn't use yields nothing.
    const authors = [...elementsNamed(root, 'author'), ...elementsNamed(root, 'cmAuthor')];
    // The space before "id" in the pattern keeps longer names that end in it, such as userId, from
    // matching.
    const unused = authors.filter(
      author => !used.has(/\sid\s*=\s*["']([^"']*)["']/.exec(author.xml)?.[1] ?? ''),
    );
    if (unused.length > 0) setPartXml(parts, part, spliced(text, unused.map(removalOf)));
  }
}
