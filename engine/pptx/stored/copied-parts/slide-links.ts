// Finds, for the slides of one deck, their copies in another, and points copied links at them.
import { patchRelationshipTargets } from '#pptx/stored/links/edit-relationships.ts';
import {
  relativeTarget,
  relsPathFor,
  resolveRelationshipTarget,
  sourcePartPathForRelsPath,
} from '#pptx/stored/links/part-paths.ts';
import { parseRelationshipsXml, partRelationships } from '#pptx/stored/links/relationships.ts';
import { storedAttribute } from '#pptx/stored/markup/attributes.ts';
import { getPartXml, type PartMap, setPartXml } from '#pptx/stored/package/part-map.ts';
import { findPresentationPartPathForEdit } from '#pptx/stored/registration/registration-list.ts';
import { afterEditBatch } from '#pptx/stored/unused-parts/prune.ts';
import { deactivateSlideJumps } from '#pptx/stored/unused-parts/slide-jumps.ts';

/** The slides of a deck by name, and by the id that each got when it was made. */
export interface DeckSlides {
  readonly paths: readonly string[];
  readonly byCreationId: ReadonlyMap<string, string>;
}

/** The id that a slide got when it was made and keeps in every copy of its file. */
export function creationIdOf(slide: string | undefined): string | undefined {
  return /<(?:[^\s:>]+:)?creationId\b[^>]*?\sval\s*=\s*["'](\d+)["']/.exec(slide ?? '')?.[1];
}

/** The slides that the presentation part links to, in the order of its relationships. */
function deckSlidesOf(parts: PartMap): DeckSlides {
  const paths = slideLinks(parts).map(link => link.path);
  const ids = paths.map(path => [creationIdOf(getPartXml(parts, path)), path] as const);
  return {
    paths,
    byCreationId: new Map(ids.toReversed().filter(([id]) => id !== undefined) as [string, string][]),
  };
}

function slideLinks(parts: PartMap): { readonly id: string; readonly path: string }[] {
  const presentation = findPresentationPartPathForEdit(parts);
  return partRelationships(parts, presentation)
    .filter(({ type, external }) => type.endsWith('/slide') && !external)
    .map(({ id, target }) => ({ id, path: resolveRelationshipTarget(presentation, target) }));
}

/** Slide names to the ids under which the presentation lists them. */
function presentationSlideIds(parts: PartMap): Map<string, string> {
  const text = getPartXml(parts, findPresentationPartPathForEdit(parts)) ?? '';
  const paths = new Map(slideLinks(parts).map(({ id, path }) => [id, path]));
  const entries = (text.match(/<(?:[^\s:>]+:)?sldId\s[^>]*>/g) ?? []).flatMap((tag): [string, string][] => {
    const path = paths.get(/\s[^\s:=]+:id\s*=\s*["']([^"']+)["']/.exec(tag)?.[1] ?? '');
    const id = storedAttribute(tag, 'id');
    return path === undefined || id === undefined ? [] : [[path, id]];
  });
  return new Map(entries);
}

/** A slide that a copied link reached where it came from. */
interface SourceSlide {
  readonly parts: PartMap;
  readonly path: string;
  /** Whether the source is an earlier state of the same presentation. */
  readonly samePresentation: boolean;
}

/**
 * The slide of a deck that corresponds to one of another: by the id from when it was made, else, within one
 * presentation, by its number there; else the slide of the same name and the very same text.
 */
function deckSlideOf(parts: PartMap, source: SourceSlide, deck = deckSlidesOf(parts)): string | undefined {
  const text = getPartXml(source.parts, source.path);
  const created = creationIdOf(text);
  if (created !== undefined) return deck.byCreationId.get(created);
  const id = source.samePresentation ? presentationSlideIds(source.parts).get(source.path) : undefined;
  if (id !== undefined) return [...presentationSlideIds(parts)].find(([, other]) => other === id)?.[0];
  const sameText = text !== undefined && getPartXml(parts, source.path) === text;
  return sameText && deck.paths.includes(source.path) ? source.path : undefined;
}

const marker = 'kestroPendingClonedSlideLink';
const provisional = new RegExp(`^/ppt/slides/${marker}(\\d+)\\.xml$`);

/** What a batch of edits copies: links to slides, and slides of other decks by deck and name. */
interface BatchCopies {
  readonly links: SourceSlide[];
  readonly slides: Map<PartMap, Map<string, string>>;
}

const batches = new WeakMap<PartMap, BatchCopies>();

function copiesOfBatch(parts: PartMap): BatchCopies {
  const known = batches.get(parts);
  if (known !== undefined) return known;
  const copies: BatchCopies = { links: [], slides: new Map() };
  batches.set(parts, copies);
  afterEditBatch(parts, () => {
    batches.delete(parts);
    resolveDeferredSlideLinks(parts, copies);
  });
  return copies;
}

/** Slides that were copied in one go lead to each other, also where the deck holds others like them. */
export function noteCopiedSlides(
  parts: PartMap,
  sourceParts: PartMap,
  copies: ReadonlyMap<string, string>,
): void {
  const { slides } = copiesOfBatch(parts);
  slides.set(sourceParts, new Map([...(slides.get(sourceParts) ?? []), ...copies]));
}

/**
 * The target to give a copied link to a slide while slides are still being copied. At the end of the batch it leads to
 * the slide's copy, or nowhere when there is none.
 */
export function deferSlideLink(parts: PartMap, source: SourceSlide): string {
  const { links } = copiesOfBatch(parts);
  links.push(source);
  return `/ppt/slides/${marker}${links.length - 1}.xml`;
}

function resolveDeferredSlideLinks(parts: PartMap, { links, slides }: BatchCopies): void {
  if (links.length === 0) return;
  const deck = deckSlidesOf(parts);
  for (const rels of [...parts.keys()]) {
    const part = sourcePartPathForRelsPath(rels);
    const text = part === undefined || !parts.has(part) ? undefined : getPartXml(parts, rels);
    if (part === undefined || !text?.includes(marker)) continue;
    const targets = new Map<string, string | null>();
    for (const { id, target } of parseRelationshipsXml(text)) {
      const number = provisional.exec(resolveRelationshipTarget(part, target))?.[1];
      if (number === undefined) continue;
      const source = links[Number(number)]!;
      const copied = slides.get(source.parts)?.get(source.path);
      const isThere = copied !== undefined && deck.paths.includes(copied);
      const copy = isThere ? copied : deckSlideOf(parts, source, deck);
      targets.set(id, copy === undefined ? null : relativeTarget(part, copy));
    }
    setPartXml(parts, relsPathFor(part), patchRelationshipTargets(text, targets));
    const dropped = new Set([...targets].filter(([, target]) => target === null).map(([id]) => id));
    if (dropped.size > 0) setPartXml(parts, part, deactivateSlideJumps(getPartXml(parts, part)!, dropped));
  }
}
