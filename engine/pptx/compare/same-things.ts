// Which slides and shapes of two versions of a presentation are the same ones.
import type { PptxBuilder } from '#pptx/building/pptx-builder.ts';
import { creationIdOf } from '#pptx/stored/copied-parts/slide-links.ts';
import { readAttributes } from '#pptx/stored/markup/attributes.ts';
import { identityElement } from '#pptx/stored/shape-index/identity.ts';
import { nativeShapes, type ShapeOwner, spanOf } from '#pptx/stored/shape-index/shape-index.ts';

interface Identified {
  readonly id: string;
  /** What a thing got when it was made, and keeps in every copy of the file. */
  readonly creationId?: string | undefined;
}

export interface ComparedSlide extends Identified {
  readonly path: string;
  readonly index: number;
}

export interface ComparedShape extends Identified {
  readonly name: string;
  readonly owner: ShapeOwner;
}

/** Ids alone decide where one of two things doesn't say when it was made. */
const isSame = (one: Identified, other: Identified) =>
  one.creationId !== undefined && other.creationId !== undefined
    ? one.creationId === other.creationId
    : one.id === other.id;

/** Each thing of the first list with its counterpart in the second; none has two. */
export function pairsOf<Thing extends Identified>(
  ones: readonly Thing[],
  others: readonly Thing[],
): ReadonlyMap<Thing, Thing> {
  const pairs = new Map<Thing, Thing>();
  const free = new Set(others);
  const pair = (fits: (one: Thing, other: Thing) => boolean) => {
    for (const one of ones) {
      const other = pairs.has(one) ? undefined : [...free].find(each => fits(one, each));
      if (!other) continue;
      pairs.set(one, other);
      free.delete(other);
    }
  };
  // Some programs give copies the mark of what they were made from.
  pair((one, other) => one.id === other.id && isSame(one, other));
  pair(isSame);
  return pairs;
}

export function slidesOf(builder: PptxBuilder): ComparedSlide[] {
  return builder.getSlides().map(({ id, path }, index) => ({
    id: String(id),
    path,
    index,
    creationId: creationIdOf(builder.getPartXml(path)),
  }));
}

/** The shapes that stand on the slide itself, from back to front; groups count as one. */
export function shapesOf(slide: string): ComparedShape[] {
  let end = 0;
  return nativeShapes(slide).flatMap(owner => {
    const span = spanOf(owner);
    if (span.start < end) return [];
    end = span.end;
    const identity = identityElement(owner.frame)?.xml ?? '';
    const creationId = /<(?:[\w-]+:)?creationId\b[^>]*?\sid="(\{[^"]*\})"/.exec(identity)?.[1]?.toUpperCase();
    return [{ id: owner.id, name: readAttributes(identity).name ?? '', owner, creationId }];
  });
}
