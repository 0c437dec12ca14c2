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

/**
 * Whether another program wrote the whole version anew: then its markup tells nothing about what a person changed. Such
 * programs drop what things got when they were made, and number all of them in their own way.
 */
export function isRewritten(pairs: readonly (readonly [one: Identified, other: Identified])[]): boolean {
  const isMarked = ({ creationId }: Identified) => creationId !== undefined;
  if (pairs.some(([one]) => isMarked(one))) return !pairs.some(([, other]) => isMarked(other));
  const renumbered = pairs.filter(([one, other]) => one.id !== other.id);
  return renumbered.length > pairs.length / 2;
}

/** Finds for each thing of one list its counterpart in another; none has two. */
export class Pairs<Thing extends Identified> {
  readonly found = new Map<Thing, Thing>();
  readonly #ones: readonly Thing[];
  readonly #free: Set<Thing>;

  constructor(ones: readonly Thing[], others: readonly Thing[]) {
    this.#ones = ones;
    this.#free = new Set(others);
  }

  /** Among those that have none yet. */
  find(fits: (one: Thing, other: Thing) => boolean): void {
    for (const one of this.#ones) {
      const other = this.found.has(one) ? undefined : [...this.#free].find(each => fits(one, each));
      if (!other) continue;
      this.found.set(one, other);
      this.#free.delete(other);
    }
  }

  /** By what they got when they were made. */
  findMarked(): void {
    const isSame = ({ creationId }: Thing, other: Thing) =>
      creationId !== undefined && creationId === other.creationId;
    // Some programs give copies the mark of what they were made from.
    this.find((one, other) => one.id === other.id && isSame(one, other));
    this.find(isSame);
  }
}

/** Ids decide where one of two slides doesn't say when it was made. */
export function slidePairs(
  ones: readonly ComparedSlide[],
  others: readonly ComparedSlide[],
): ReadonlyMap<ComparedSlide, ComparedSlide> {
  const pairs = new Pairs(ones, others);
  pairs.findMarked();
  pairs.find(
    (one, other) => (one.creationId === undefined || other.creationId === undefined) && one.id === other.id,
  );
  return pairs.found;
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
