// Tells what another version of a presentation changed.
import { linksOf } from '#pptx/building/package-links.ts';
import type { PptxBuilder } from '#pptx/building/pptx-builder.ts';
import { type Revision, revisionId, type ShapeRevision } from './revisions.ts';
import { shapePairs } from './same-shapes.ts';
import {
  type ComparedShape,
  type ComparedSlide,
  isRewritten,
  shapesOf,
  slidePairs,
  slidesOf,
} from './same-things.ts';
import { changedAspects, changedContent, ShapeLooks } from './shape-look.ts';
import { textOf } from './shape-text.ts';
import { changedSlideAspects, slideLook } from './slide-look.ts';

/** Slide by slide; slides that came stand at the end. */
export function comparePresentations(original: PptxBuilder, revised: PptxBuilder): Revision[] {
  const [slides, others] = [slidesOf(original), slidesOf(revised)];
  const pairs = slidePairs(slides, others);
  // Each presentation gets its own instance, because the looks cache keys by part path and the
  // same path may hold other content in the other version.
  const [before, after] = [new ShapeLooks(original), new ShapeLooks(revised)];
  // Takes the slides of the other version in the order this one has them. Original A B C D against
  // revised A D B C gives the indexes 0, 2, 3, 1, of which 0, 2, 3 stay, so only D counts as
  // moved.
  const staying = inOrder([...pairs].toSorted(([a], [b]) => a.index - b.index).map(([, other]) => other));
  // The slide's own index comes first, then those its links lead to directly; the links of these
  // are not followed. A link to no listed slide gives -1 and is dropped, and the set removes
  // repeats.
  const needsOf = ({ index, path }: ComparedSlide) => {
    const led = linksOf(revised.parts, path).filter(({ kind }) => kind === 'slide');
    const slides = led.map(({ target }) => others.findIndex(other => other.path === target));
    return [...new Set([index, ...slides.filter(each => each >= 0)])];
  };
  const originals = new Map([...pairs].map(([slide, other]) => [other, slide]));
  const placeOf = ({ index }: ComparedSlide) => {
    // Slides that came are passed over: in A X Y, with X and Y new, Y stands behind A. With no
    // paired slide before it, the lookup yields undefined and `behind` is left out.
    const behind = originals.get(others.slice(0, index).findLast(each => originals.has(each))!);
    return { index, ...(behind && { behind: behind.id }) };
  };
  const shapes = new Map(
    [...pairs].map(([slide, other]) => [
      slide,
      comparedShapes(original.getPartXml(slide.path) ?? '', revised.getPartXml(other.path) ?? ''),
    ]),
  );
  // Judged over the shape pairs of all slides at once, so every slide's shapes must be paired
  // before the first is compared.
  const isAnew = isRewritten([...shapes.values()].flatMap(({ pairs }) => [...pairs]));
  const kept = slides.flatMap((slide): Revision[] => {
    const other = pairs.get(slide);
    if (!other) {
      const gone = { kind: 'slideDeleted', sldId: slide.id, slideIndex: slide.index, needs: [] } as const;
      return [{ ...gone, id: revisionId(gone) }];
    }
    const aspectsOf = (one: ComparedShape, next: ComparedShape) => {
      const looks = [before.of(slide.path, one), after.of(other.path, next)] as const;
      // When all markup was written anew, comparing it would report nearly every shape, so only
      // text, place within rounding and chart numbers count.
      return isAnew ? changedContent(...looks, [one, next]) : changedAspects(...looks);
    };
    const needs = needsOf(other);
    const [own, next] = [slideLook(original, before, slide), slideLook(revised, after, other)];
    const aspects = [
      ...(staying.has(other) ? [] : (['order'] as const)),
      ...changedSlideAspects(own, next, isAnew),
    ];
    const changed = { kind: 'slideChanged', sldId: slide.id, slideIndex: slide.index } as const;
    return [
      ...aspects.map(aspect => ({
        ...changed,
        id: revisionId({ ...changed, aspect }),
        aspect,
        needs: aspect === 'order' ? [] : needs,
        ...(aspect === 'order' && { place: placeOf(other) }),
        ...(aspect === 'notes' && {
          notes: { here: ownLine(own.notes, next.notes), there: ownLine(next.notes, own.notes) },
        }),
      })),
      ...shapeRevisions(slide, needs, shapes.get(slide)!, aspectsOf),
    ];
  });
  // Counts in positions of this presentation: one past the counterpart of the last paired slide
  // passed, or 0 before any. For A B turned into A X Y B, both X and Y get 1, so their order has
  // to come from `place`.
  let insertIndex = 0;
  const came = others.flatMap((slide): Revision[] => {
    const own = originals.get(slide);
    if (own) {
      insertIndex = own.index + 1;
      return [];
    }
    const added = { kind: 'slideInserted', sldId: slide.id, slideIndex: slide.index } as const;
    return [{ ...added, id: revisionId(added), place: placeOf(slide), insertIndex, needs: needsOf(slide) }];
  });
  return [...kept, ...came];
}

/** The first line that only one of two texts has. */
function ownLine(text: string, other: string): string {
  // Lines are compared as a set, so notes whose lines were only reordered or repeated give an
  // empty result on both sides.
  const known = new Set(other.split('\n'));
  return text.split('\n').find(line => line.trim() !== '' && !known.has(line)) ?? '';
}

/** As many slides as stand one behind the other: all others changed their places. */
function inOrder(slides: readonly ComparedSlide[]): ReadonlySet<ComparedSlide> {
  // Holds one chain per slide seen so far: the longest with rising indexes that ends in that
  // slide. No chain is ever empty, which `at(-1)!` relies on.
  const chains: (readonly ComparedSlide[])[] = [];
  for (const slide of slides) {
    const before = chains.filter(chain => chain.at(-1)!.index < slide.index);
    const longest = before.reduce<readonly ComparedSlide[]>(
      (most, chain) => (chain.length > most.length ? chain : most),
      [],
    );
    chains.push([...longest, slide]);
  }
  // Of equally long chains the first wins: two swapped slides give 1, 0, and the one at 1 stays
  // while the other counts as moved.
  return new Set(chains.reduce((most, chain) => (chain.length > most.length ? chain : most), []));
}

interface ComparedShapes {
  readonly shapes: readonly ComparedShape[];
  readonly others: readonly ComparedShape[];
  readonly pairs: ReadonlyMap<ComparedShape, ComparedShape>;
}

function comparedShapes(before: string, after: string): ComparedShapes {
  const [shapes, others] = [shapesOf(before), shapesOf(after)];
  return { shapes, others, pairs: shapePairs(shapes, others) };
}

function shapeRevisions(
  { id: sldId, index: slideIndex }: ComparedSlide,
  needs: readonly number[],
  { shapes, others, pairs }: ComparedShapes,
  aspectsOf: (one: ComparedShape, next: ComparedShape) => ShapeRevision['aspects'] & {},
): ShapeRevision[] {
  const originals = new Map([...pairs].map(([shape, other]) => [other, shape]));
  const revision = (
    kind: ShapeRevision['kind'],
    shapeId: string,
    seen: ComparedShape,
    shapeName = seen.name,
  ): ShapeRevision => {
    // The text comes from the revised shape, except for a deleted one, which only the original
    // has.
    const text = textOf(seen.owner.frame);
    return {
      id: revisionId({ kind, sldId, shapeId }),
      kind,
      sldId,
      slideIndex,
      needs: kind === 'shapeDeleted' ? [] : needs,
      shapeId,
      shapeName,
      ...(text !== '' && { text }),
    };
  };
  // A changed shape keeps the id and name of the original, so that its revision id names a shape
  // of this presentation, while its text is the new one. Pairs without differing aspects yield
  // nothing.
  const newer = others.flatMap(other => {
    const own = originals.get(other);
    if (!own) return [revision('shapeInserted', other.id, other)];
    const aspects = aspectsOf(own, other);
    return aspects.length > 0 ? [{ ...revision('shapeChanged', own.id, other, own.name), aspects }] : [];
  });
  const gone = shapes.filter(shape => !pairs.has(shape));
  return [...newer, ...gone.map(shape => revision('shapeDeleted', shape.id, shape))];
}
