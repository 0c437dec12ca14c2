// Takes over chosen changes of another version of the presentation.
import { attribute, setAttribute } from '#core/lossless/attributes.ts';
import { elements, walk } from '#core/lossless/find.ts';
import { type LosslessNode, serialize } from '#core/lossless/node.ts';
import { parseElement } from '#core/lossless/parse.ts';
import { leadComments } from '#pptx/building/copy-slide.ts';
import { elementsNamed, plainAttribute } from '#pptx/building/find-elements.ts';
import { importSlides } from '#pptx/building/other-decks/import-slides.ts';
import type { PptxBuilder } from '#pptx/building/pptx-builder.ts';
import { removeSlides } from '#pptx/building/remove-slides.ts';
import { moveSlides } from '#pptx/building/slide-order.ts';
import { type NamedRevision, parseRevisionId, type RevisedPlace } from '#pptx/compare/revisions.ts';
import { isNear, placeOf, shapePairs } from '#pptx/compare/same-shapes.ts';
import {
  type ComparedShape,
  isRewritten,
  shapesOf,
  slidePairs,
  slidesOf,
} from '#pptx/compare/same-things.ts';
import { textOf } from '#pptx/compare/shape-text.ts';
import { copyTiming } from '#pptx/edit/animations/copy-timing.ts';
import type { EditScope } from '#pptx/edit/batch/edit-scope.ts';
import { openNativeSourcePackage } from '#pptx/edit/batch/source-package.ts';
import { dropMastersLeftUnused, mastersUsedBySlides } from '#pptx/edit/masters/unused-masters.ts';
import { deleteShape } from '#pptx/edit/shapes/delete-shapes.ts';
import { makeInsertedShapeIdAllocator } from '#pptx/edit/shapes/insert/free-ids.ts';
import { changeShapeText } from '#pptx/edit/text/write-shape-text.ts';
import { copyReferencedRelationships } from '#pptx/stored/copied-parts/copy-related.ts';
import type { NativeElement } from '#pptx/stored/markup/element.ts';
import { spliced } from '#pptx/stored/markup/splice.ts';
import { getPartXml } from '#pptx/stored/package/part-map.ts';
import { appendNativeShapeFragments } from '#pptx/stored/shape-index/append-shapes.ts';
import { scopeNativeFragment } from '#pptx/stored/shape-index/rescope.ts';
import { spanOf } from '#pptx/stored/shape-index/shape-index.ts';
import { nativeShapeTree } from '#pptx/stored/shape-index/slide-root.ts';
import { releaseDeletedShapeRelationships } from '#pptx/stored/unused-parts/release.ts';
import { type TakenAspect, takeAspect } from './slide-aspects.ts';

/**
 * Sorts accepted revisions by kind and applies them to the open presentation in a fixed order:
 * shapes, other aspects of slides, the order of slides, new slides, and deleted slides last.
 * Shapes and slides are matched with their counterparts in the other version by `shapePairs` and
 * `slidePairs`, and whatever is copied gets ids that are free here. Since each step changes the
 * slides that the next one reads, paths, pairs and texts are looked up again along the way.
 */
export interface AcceptedRevision {
  readonly id: string;
  /** Of a slide that is new or stands elsewhere there. */
  readonly place?: RevisedPlace;
}

export interface Acceptance {
  /** The other version, or as many of its slides as the changes need. */
  readonly sourcePackage?: string;
  readonly revisions: readonly AcceptedRevision[];
}

type Accepted = NamedRevision & Omit<AcceptedRevision, 'id'>;

export function acceptRevisions(scope: EditScope, { sourcePackage, revisions }: Acceptance): void {
  // The ids must have been checked before: one that doesn't parse would spread to nothing, get no
  // kind and be passed over without an error.
  const named = revisions.map(({ id, ...where }): Accepted => ({ ...parseRevisionId(id)!, ...where }));
  // Called only by the steps that copy something, so deletions and moves work without a source
  // package.
  const source = () => {
    if (sourcePackage !== undefined) return openNativeSourcePackage(sourcePackage);
    throw new Error('These changes need the presentation that they come from');
  };
  const ofKind = (...kinds: readonly Accepted['kind'][]) => named.filter(({ kind }) => kinds.includes(kind));
  for (const { sldId, shapeId } of ofKind('shapeDeleted'))
    deleteShape(scope, pathOf(scope.builder, sldId), shapeId!);
  const taken = ofKind('shapeInserted', 'shapeChanged');
  if (taken.length > 0) takeShapes(scope, source(), taken);
  // Splits the changed slides in two: those whose aspect is `order` only move, and the others go
  // through `takeAspects`.
  const [moved = [], changed = []] = [true, false].map(isOrder =>
    ofKind('slideChanged').filter(({ aspect }) => (aspect === 'order') === isOrder),
  );
  if (changed.length > 0) takeAspects(scope, source(), changed);
  takeOrder(scope.builder, moved);
  const coming = ofKind('slideInserted');
  if (coming.length > 0) takeSlides(scope.builder, source(), coming);
  // Slides go last because moved and new slides may name one of them in `behind`. All paths are
  // looked up before the first removal.
  const gone = ofKind('slideDeleted').map(({ sldId }) => pathOf(scope.builder, sldId));
  if (gone.length === 0) return;
  // Has to be read while the slides are still there; afterwards nothing would tell which masters
  // they used.
  const masters = mastersUsedBySlides(scope.builder);
  removeSlides(scope.builder, gone);
  dropMastersLeftUnused(scope.builder, masters, scope.neededMasters());
}

function pathOf(builder: PptxBuilder, sldId: string): string {
  const slide = builder.getSlides().find(({ id }) => String(id) === sldId);
  if (slide) return slide.path;
  throw new Error(`The presentation has no slide ${sldId}`);
}

/** From the beginning on, so that each finds the one before it in its place. */
function takeOrder(builder: PptxBuilder, moved: readonly Accepted[]): void {
  const places = moved.flatMap(({ sldId, place }) => (place ? [{ sldId, ...place }] : []));
  // With slides A, B, C and C to stand behind A, the others are A and B, A is at 0, and C moves to
  // 1. A `behind` that is absent or not found gives -1 + 1, the very front.
  for (const { sldId, behind } of places.toSorted((a, b) => a.index - b.index)) {
    const others = builder.getSlides().filter(({ id }) => String(id) !== sldId);
    moveSlides(builder, [pathOf(builder, sldId)], others.findIndex(({ id }) => String(id) === behind) + 1);
  }
}

/** Behind the slide that both versions have, and behind those that came before. The slides keep the numbers that they have in the other version, so that both know them by the same. */
function takeSlides(builder: PptxBuilder, source: PptxBuilder, coming: readonly Accepted[]): void {
  const paths = coming.map(({ sldId }) => pathOf(source, sldId));
  // For slides that come without a place: behind everything, in the order listed. It is read
  // before the import, so that it names a slide that was already here.
  const last = { index: Number.POSITIVE_INFINITY, behind: String(builder.getSlides().at(-1)?.id) };
  const copies = importSlides(builder, source, paths, { design: 'source' });
  // Copies match `coming` by position, so each gets its path before the places are sorted.
  const places = coming.map(({ sldId, place = last }, index) => ({ sldId, ...place, path: copies[index]! }));
  // The path of the slide last put behind each anchor. If X and Y both come behind A, X lands
  // after A and Y after X, giving A, X, Y; looking for A alone would give A, Y, X.
  const placed = new Map<string | undefined, string>();
  for (const { behind, path } of places.toSorted((a, b) => a.index - b.index)) {
    const others = builder.getSlides().filter(slide => slide.path !== path);
    const before = placed.get(behind);
    const at = others.findIndex(slide => (before ? slide.path === before : String(slide.id) === behind));
    moveSlides(builder, [path], at + 1);
    placed.set(behind, path);
  }
  // Only after all moves, because `behind` is compared with the numbers that slides have until
  // then.
  renumberSlides(builder, new Map(places.map(({ path, sldId }) => [path, sldId])));
}

/** Gives new slides, by their parts, these numbers, as far as no other slide has them. */
function renumberSlides(builder: PptxBuilder, wanted: ReadonlyMap<string, string>): void {
  const slides = builder.getSlides();
  // Numbers of slides that aren't being renumbered. The new slides' present numbers don't count,
  // as they are about to be given up.
  const taken = new Set(slides.filter(({ path }) => !wanted.has(path)).map(({ id }) => String(id)));
  // Looks past the wanted numbers too, so that none of them is given to another slide. With 256
  // and 260 taken and 260 wanted, the new slide gets 261.
  const free = () => String(Math.max(...[...taken, ...wanted.values()].map(Number)) + 1);
  const numbers = new Map<string, string>();
  for (const { path, id } of slides) {
    const asked = wanted.get(path);
    if (asked === undefined) continue;
    const number = taken.has(asked) ? free() : asked;
    // Two new slides that ask for the same number must not both get it: the second one finds it
    // taken.
    taken.add(number);
    numbers.set(String(id), number);
    leadComments(builder, path, id, Number(number));
  }
  // Replaces all numbers in one pass over the text, so a number just written isn't taken for an
  // old one and replaced again.
  const renumbered = (text: string, reference: RegExp) =>
    text.replace(reference, (whole, before: string, id: string) => {
      const number = numbers.get(id);
      return number === undefined ? whole : `${before}${number}"`;
    });
  // Sections list slides by the same numbers.
  const entries = /(<(?:[\w-]+:)?sldId\b[^>]*?\sid=")(\d+)"/g;
  // The space required before `id` keeps `r:id` out of this, which names a relationship and not a
  // slide.
  builder.setPresentationXml(renumbered(builder.getPresentationXml(), entries));
  // Markup within slides can point to slides by number as well, in `sldId` attributes. Parts where
  // nothing changes aren't written.
  for (const { path } of slides) {
    const text = builder.getPartXml(path) ?? '';
    const zoomed = renumbered(text, /( sldId=")(\d+)"/g);
    if (zoomed !== text) builder.setPartXml(path, zoomed);
  }
}

function takeAspects(scope: EditScope, source: PptxBuilder, revisions: readonly Accepted[]): void {
  const pairs = slidePairs(slidesOf(scope.builder), slidesOf(source));
  for (const { sldId, aspect } of revisions) {
    const slide = pathOf(scope.builder, sldId);
    const revised = [...pairs].find(([own]) => own.path === slide)?.[1].path;
    if (!revised) throw new Error(`The other version has no slide ${sldId}`);
    // The cast holds because `acceptRevisions` has already set aside the revisions whose aspect is
    // `order`.
    takeAspect[aspect as TakenAspect](scope, slide, { builder: source, slide: revised });
  }
}

function takeShapes(scope: EditScope, source: PptxBuilder, revisions: readonly Accepted[]): void {
  const pairs = slidePairs(slidesOf(scope.builder), slidesOf(source));
  // Judged once, over the shapes of all paired slides and before the first one is taken over, so
  // that the changes made below don't sway the answer.
  const isAnew = isRewritten(
    [...pairs].flatMap(([own, other]) => [
      ...shapePairs(shapesOf(scope.text(own.path)), shapesOf(source.getPartXml(other.path)!)),
    ]),
  );
  for (const { kind, sldId, shapeId } of revisions) {
    const slide = pathOf(scope.builder, sldId);
    const revised = [...pairs].find(([own]) => own.path === slide)?.[1].path;
    if (!revised) throw new Error(`The other version has no slide ${sldId}`);
    const others = shapesOf(source.getPartXml(revised)!);
    // Paired again for each revision, since the one before may have rewritten this slide and
    // shifted the spans of its shapes.
    const counterparts = shapePairs(shapesOf(scope.text(slide)), others);
    // A changed shape goes by its id in this version, an inserted one by its id in the other
    // version.
    const [replaced, taken] =
      kind === 'shapeChanged'
        ? ([...counterparts].find(([{ id }]) => id === shapeId) ?? [])
        : [undefined, others.find(({ id }) => id === shapeId)];
    if (!taken) throw new Error(`The other version has no shape ${shapeId} on slide ${sldId}`);
    if (isAnew && replaced && saysOnlyOtherWords(replaced, taken)) takeWords(scope, slide, replaced, taken);
    else
      takeShape(scope, slide, { parts: source.parts, part: revised, shape: taken }, replaced, counterparts);
  }
}

/** Whether plain text is all that two versions of a shape say differently, at the same place. */
function saysOnlyOtherWords(own: ComparedShape, other: ComparedShape): boolean {
  const frames = [own.owner.frame, other.owner.frame] as const;
  // Line breaks, fields and formulas would be lost in `takeWords`, which writes a line as a single
  // run of text.
  const isPlain = ({ localName, xml }: NativeElement) =>
    localName === 'sp' && !/<(?:[\w-]+:)?(?:br|fld|oMath)\b/.test(xml);
  const [place, otherPlace] = frames.map(placeOf);
  // A shape without a place of its own on either side counts as not moved.
  const stays = !place || !otherPlace || place.every((value, at) => isNear(value, otherPlace[at]!));
  // If the texts are equal, the change lies elsewhere and the shape has to be taken over whole.
  return frames.every(isPlain) && stays && textOf(frames[0]) !== textOf(frames[1]);
}

/** The look stays: another program wrote its own in the place of that of the layout. */
function takeWords(scope: EditScope, slide: string, own: ComparedShape, other: ComparedShape): void {
  const texts = textOf(other.owner.frame).split('\n');
  changeShapeText(scope, slide, own.id, lines =>
    texts.map((text, at) => {
      // Lines with known text keep all their runs. Others borrow the look of the line at their
      // position, or of the last one, and of its first run: with A, B here and A, X, B there, X
      // looks like B.
      const same = lines.find(line => line.text === text);
      const line = lines[Math.min(at, lines.length - 1)]!;
      return same ?? { ...line, text, runs: [{ ...line.runs[0], text }] };
    }),
  );
}

interface TakenShape {
  readonly parts: PptxBuilder['parts'];
  readonly part: string;
  readonly shape: ComparedShape;
}

/** Puts a shape where it stands in the other version: in the place of another one, or in front of the same one as there. */
function takeShape(
  scope: EditScope,
  slide: string,
  { parts, part, shape }: TakenShape,
  replaced: ComparedShape | undefined,
  counterparts: ReadonlyMap<ComparedShape, ComparedShape>,
): void {
  const theirs = getPartXml(parts, part)!;
  const { owner } = shape;
  const span = spanOf(owner);
  const from = { sourceParts: parts, source: part, samePresentation: true };
  const route = { parts: scope.parts, destination: slide, ...from };
  // The markup refers to media and other parts by relationship ids of its own slide, which mean
  // nothing here until they are copied and rewritten.
  const copied = copyReferencedRelationships(theirs.slice(span.start, span.end), route);
  const node = parseElement(
    scopeNativeFragment(copied, {}, owner.alternate?.content.namespaces ?? owner.frame.namespaces),
  );
  const before = scope.text(slide);
  const gap = replaced && spanOf(replaced.owner);
  // The replaced shape is cut out before ids are handed out, so that its own ids are free for its
  // successor.
  const others = gap ? spliced(before, [{ ...gap, text: '' }]) : before;
  // The successor asks for the id of the shape it replaces, so that whatever refers to that shape
  // on this slide still finds it.
  const ids = numberShapes(node, others, replaced && new Map([[shape.id, replaced.id]]));
  // Ids of the other version and what they are here. The pairs come second and so win over ids
  // that merely occur on both sides.
  const known = new Map([
    ...[...counterparts].flatMap(([own, other]) => sharedIds(own, other)),
    ...[...counterparts].map(([own, other]) => [other.id, own.id] as const),
  ]);
  // Shapes that came along within this one go first, then those that were already on the slide.
  reconnect(node, id => ids.get(id) ?? known.get(id));
  const written = serialize(node);
  if (gap) {
    const text = scopeNativeFragment(written, nativeShapeTree(before)!.namespaces);
    const after = spliced(before, [{ ...gap, text }]);
    scope.write(slide, before, after);
    // After the write, because it compares the removed markup with what is left on the slide.
    releaseDeletedShapeRelationships(scope.parts, slide, before.slice(gap.start, gap.end), after);
    return;
  }
  // Shapes later in the markup are drawn in front. If the other version has A, N, B and this one
  // A, B, only A ends before N starts, so N goes right behind A's markup.
  const below = [...counterparts]
    .filter(([, other]) => spanOf(other.owner).end <= span.start)
    .map(([own]) => spanOf(own.owner).end);
  const at = Math.max(...below);
  const text = () => scopeNativeFragment(written, nativeShapeTree(before)!.namespaces);
  const after =
    below.length > 0
      ? spliced(before, [{ start: at, end: at, text: text() }])
      : appendNativeShapeFragments(before, [written]);
  scope.write(slide, before, after);
  // Only inserted shapes get here; the branch for replaced ones has returned.
  copyTiming(scope, route, ids);
}

/** Shapes keep their ids where nothing else on the slide has them. */
function numberShapes(
  node: LosslessNode,
  slide: string,
  wanted: ReadonlyMap<string, string> = new Map(),
): ReadonlyMap<string, string> {
  const allocate = makeInsertedShapeIdAllocator(slide);
  const ids = new Map<string, string>();
  for (const identity of walk(node, 'cNvPr')) {
    const old = attribute(identity, 'id') ?? '';
    // An id that occurs twice in the fragment, as in alternate content for older programs, gets
    // one new number for both places.
    if (!ids.has(old)) ids.set(old, allocate(wanted.get(old) ?? old));
    setAttribute(identity, 'id', ids.get(old)!);
  }
  return ids;
}

/** Connectors may also lead to shapes in groups. */
function sharedIds(own: ComparedShape, other: ComparedShape): (readonly [string, string])[] {
  const idsIn = ({ owner }: ComparedShape) =>
    new Set(elementsNamed(owner.frame, 'cNvPr').flatMap(each => plainAttribute(each, 'id') ?? []));
  return [...idsIn(own).intersection(idsIn(other))].map(id => [id, id]);
}

/** Connectors stay at the shapes that they join in the other version, as far as these are here. */
function reconnect(node: LosslessNode, idHere: (id: string) => string | undefined): void {
  for (const properties of walk(node, 'cNvCxnSpPr'))
    for (const end of [...elements(properties, 'stCxn'), ...elements(properties, 'endCxn')]) {
      const id = idHere(attribute(end, 'id') ?? '');
      // An end whose shape isn't here is taken off; its old number could belong to an unrelated
      // shape on this slide.
      if (id !== undefined) setAttribute(end, 'id', id);
      else properties.children = properties.children.filter(each => each !== end);
    }
}
