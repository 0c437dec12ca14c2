// What one step of edits did to a deck, told by the parts that differ: nobody reads again what stayed.
import type { DeckModel } from '#pptx/deck-model/deck.ts';
import type { Slide } from '#pptx/deck-model/slide.ts';
import { DeckReader } from '#pptx/reading/deck/deck-reader.ts';
import { relsPathFor, resolveRelationshipTarget } from '#pptx/stored/links/part-paths.ts';
import { partRelationships } from '#pptx/stored/links/relationships.ts';
import { LazyPartMap } from '#pptx/stored/package/lazy-part-map.ts';
import type { PartMap } from '#pptx/stored/package/part-map.ts';

/** A deck as it differs from the one before. */
export interface DeckChange {
  /** All slides in their order: changed ones whole, all others by their part. */
  readonly slides: readonly (Slide | string)[];
  /** Everything but the slides, when some of it may have changed. */
  readonly deck?: Omit<DeckModel, 'slides' | 'media'>;
  /** Parts of pictures that are new, or hold another picture now. */
  readonly pictures: readonly string[];
}

const isSamePart = (before: PartMap, after: PartMap, name: string): boolean => {
  const isStored = (parts: PartMap) => parts instanceof LazyPartMap && parts.isUnchanged(name);
  return (isStored(before) && isStored(after)) || before.get(name) === after.get(name);
};

/** The parts that are new or different. */
function changedParts(before: PartMap, after: PartMap): string[] {
  return [...after.keys()].filter(name => !before.has(name) || !isSamePart(before, after, name));
}

/** Both sets of parts must stay as they are. */
export function changeBetween(before: PartMap, after: PartMap): DeckChange {
  const changed = new Set(changedParts(before, after));
  const reader = new DeckReader(after, { mediaBytes: true, lazyLayouts: true });
  const paths = Array.from({ length: reader.slideCount }, (_, index) => reader.stub(index).partPath);
  const own = new Set(paths.flatMap(path => [path, relsPathFor(path)]));
  // What a new part changes, it changes through the part that leads to it.
  const around = [...changed].filter(name => before.has(name) && !own.has(name) && !isList(name));
  const targets = new Map(
    around.length === 0 ? [] : paths.map(path => [path, new Set(targetsOf(after, path))]),
  );
  const isFarther = around.some(name => paths.every(path => !targets.get(path)!.has(name)));
  const isChanged = (path: string) =>
    isFarther ||
    changed.has(path) ||
    changed.has(relsPathFor(path)) ||
    around.some(name => targets.get(path)!.has(name));
  const slides = paths.map((path, index) => (isChanged(path) ? reader.slide(index) : path));
  const isOnlySlides = [...changed].every(name => paths.includes(name) && before.has(name));
  const pictures = [...changed].filter(name => reader.picture(name) !== undefined);
  if (isOnlySlides) return { slides, pictures };
  const { slides: _, media: __, ...deck } = reader.deck([]);
  return { slides, deck, pictures };
}

/** Parts that name others; what they name is compared itself. */
const isList = (name: string): boolean =>
  name === '/[Content_Types].xml' || /\/presentation\.xml$/.test(name) || /\/_rels\/[^/]*\.rels$/.test(name);

function targetsOf(parts: PartMap, path: string): string[] {
  return partRelationships(parts, path)
    .filter(({ targetMode }) => targetMode !== 'External')
    .map(({ target }) => resolveRelationshipTarget(path, target));
}
