// What a revised copy of a presentation changed: slides and shapes that came, went or look different.
import { PptxBuilder } from '#pptx/building/pptx-builder.ts';
import type { PartMap } from '#pptx/stored/package/part-map.ts';
import { type Aspect, changeAspects, normalizedShapeXml, shapeText } from './changed-aspects.ts';
import { relationshipTargets, type SlideIds } from './part-keys.ts';
import { type RevisionKind, revisionId } from './revision-ids.ts';
import { isSameShape, type ShapeEntry, slideShapes } from './shape-entries.ts';

/**
 * A field that does not apply is left out, never set to undefined: slide revisions carry no shape
 * fields, and a shape without text has no `text`.
 */
export interface Revision {
  readonly id: string;
  readonly kind: RevisionKind;
  /** Of an inserted slide its own number, else that of the original slide. */
  readonly sldId: string;
  /** From 0: in the revised deck for an inserted slide, else in the original one. */
  readonly slideIndex: number;
  /**
   * The original deck's number for a changed or deleted shape, the revised deck's for an inserted
   * one. Shapes matched by creation id may have different numbers in the two decks.
   */
  readonly shapeId?: string;
  readonly shapeName?: string;
  /**
   * As the revised deck has it, except for a deleted shape, which shows its old text.
   */
  readonly text?: string;
  /** Of a changed shape. */
  readonly aspects?: readonly Aspect[];
}

interface ComparedSlide {
  readonly path: string;
  readonly sldId: string;
  readonly xml: string;
  readonly creationId?: string;
}

interface ComparedDeck {
  readonly parts: PartMap;
  readonly slides: readonly ComparedSlide[];
  /**
   * Lets links from slide to slide be compared by slide number, since a slide's path may differ
   * between the decks.
   */
  readonly slideIds: SlideIds;
}

function openDeck(bytes: Uint8Array): ComparedDeck {
  const builder = PptxBuilder.fromBuffer(bytes);
  const slides = builder.getSlides().map(({ id, path }) => {
    const xml = builder.getPartXml(path) ?? '';
    const creationId = /<p14:creationId\b[^>]*\sval="(\d+)"/.exec(xml)?.[1];
    return { path, sldId: String(id), xml, ...(creationId && { creationId }) };
  });
  return { parts: builder.parts, slides, slideIds: new Map(slides.map(slide => [slide.path, slide.sldId])) };
}

/** Copies keep a slide's creation id; decks of older programs have its number alone. */
function isSameSlide(a: ComparedSlide, b: ComparedSlide): boolean {
  // The creation id decides only when both slides have one. If either lacks it, the numbers are
  // compared instead.
  if (a.creationId && b.creationId) return a.creationId === b.creationId;
  return a.sldId === b.sldId;
}

/** The revisions of each original slide in the deck's order, then the slides that are new. */
export function comparePresentations(original: Uint8Array, revised: Uint8Array): readonly Revision[] {
  const [before, after] = [openDeck(original), openDeck(revised)];
  // Slides are paired by identity, not by place, so one that merely moved yields nothing here.
  const kept = before.slides.flatMap((slide, slideIndex) => {
    const same = after.slides.find(each => isSameSlide(slide, each));
    if (same) return shapeRevisions(before, slide, after, same, slideIndex);
    return [slideRevision('slideDeleted', slide, slideIndex)];
  });
  const inserted = after.slides.flatMap((slide, slideIndex) =>
    before.slides.some(each => isSameSlide(each, slide))
      ? []
      : [slideRevision('slideInserted', slide, slideIndex)],
  );
  return [...kept, ...inserted];
}

const slideRevision = (kind: RevisionKind, { sldId }: ComparedSlide, slideIndex: number): Revision => ({
  id: revisionId({ kind, sldId }),
  kind,
  sldId,
  slideIndex,
});

function shapeRevisions(
  before: ComparedDeck,
  original: ComparedSlide,
  after: ComparedDeck,
  revised: ComparedSlide,
  slideIndex: number,
): Revision[] {
  const [old, now] = [slideShapes(original.xml), slideShapes(revised.xml)];
  // Relationship ids mean something only inside their own part, so each version gets its own map
  // from id to a key of the content behind it.
  const oldTargets = relationshipTargets(before.parts, original.path, before.slideIds);
  const newTargets = relationshipTargets(after.parts, revised.path, after.slideIds);
  // Takes the slide's number and index from the original even for an inserted shape, so all
  // revisions of one slide name it alike.
  const revision = (kind: RevisionKind, shapeId: string, shape: ShapeEntry, aspects?: readonly Aspect[]) => {
    const { sldId } = original;
    const text = shapeText(shape.xml);
    return {
      id: revisionId({ kind, sldId, shapeId }),
      kind,
      sldId,
      slideIndex,
      shapeId,
      shapeName: shape.name,
      ...(text && { text }),
      ...(aspects && { aspects }),
    };
  };
  const changed = now.flatMap(shape => {
    const same = old.find(each => isSameShape(each, shape));
    if (!same) return [revision('shapeInserted', shape.id, shape)];
    // Each text is normalized with its own deck's targets: `rId5` in one and `rId8` in the other
    // become the same key when they lead to equal bytes.
    const was = normalizedShapeXml(same.xml, oldTargets);
    const is = normalizedShapeXml(shape.xml, newTargets);
    // The id comes from the original shape, while the name and text come from the revised one.
    return was === is ? [] : [revision('shapeChanged', same.id, shape, changeAspects(was, is))];
  });
  const gone = old.filter(shape => !now.some(each => isSameShape(shape, each)));
  // Deleted shapes come last because they have no place in the revised order that the others
  // follow.
  return [...changed, ...gone.map(shape => revision('shapeDeleted', shape.id, shape))];
}
