// Gives a slide another layout, and its placeholders the matching slots there.
import { attribute, removeAttribute, setAttribute } from '#core/lossless/attributes.ts';
import { removeChildren } from '#core/lossless/child-order.ts';
import { opened } from '#core/lossless/edit.ts';
import { elements, first, walk } from '#core/lossless/find.ts';
import { hasLocalName, type LosslessNode } from '#core/lossless/node.ts';
import { parseLossless } from '#core/lossless/parse.ts';
import { noSlot } from '#pptx/building/find-elements.ts';
import { linkedPart, linksOf } from '#pptx/building/package-links.ts';
import { getSlideSize, type SlideSize } from '#pptx/building/slide-size/resize-slides.ts';
import type { EditScope } from '#pptx/edit/batch/edit-scope.ts';
import { languageBeside } from '#pptx/edit/presentation/language.ts';
import { editPart, editShape, idOf, placeholderOf, shapeWithId } from '#pptx/edit/shapes/edit-shape.ts';
import { makeInsertedShapeIdAllocator } from '#pptx/edit/shapes/insert/free-ids.ts';
import { readShapeView } from '#pptx/edit/shapes/shape-view.ts';
import { bodyFontOf, refitDiagramTexts } from '#pptx/edit/shapes/update/resized-diagrams.ts';
import { boxOfView } from '#pptx/edit/shapes/view-box.ts';
import { type PromotionLayer, withoutSlidePromotionMarkers } from '#pptx/stored/drawing/promotion-marker.ts';
import { patchRelationshipTargets } from '#pptx/stored/links/edit-relationships.ts';
import { relativeTarget, relsPathFor } from '#pptx/stored/links/part-paths.ts';
import { getPartXml, type PartMap, setPartXml } from '#pptx/stored/package/part-map.ts';
import type { PlacedBox } from '#shapes/place/group-transform.ts';
import { isPlaced, transformOf, writeBox } from '#shapes/place/write-box.ts';
import { fitPicture, fittedPictures } from './fit-picture.ts';
import { fitTable, heldTables } from './fit-table.ts';
import { lendFooters } from './layout-footers.ts';
import {
  bareLayoutPlaceholder,
  isEmptyPlaceholder,
  type NewSlidePlaceholder,
  newSlidePlaceholders,
  slotAttributes,
} from './new-slide.ts';

const titles = new Set(['title', 'ctrTitle']);
const texts = new Set(['body', 'subTitle', 'obj']);

/** Kinds of placeholder that take each other's content. */
export function familyOf(type: string): string {
  if (titles.has(type)) return 'title';
  return texts.has(type) ? 'content' : type;
}

/**
 * Moves a slide to a layout. Filled placeholders go to the slots that suit them and, where there is none, stay where
 * they were until a layout has one; empty ones without a slot go, and free slots get empty placeholders.
 */
export function changeLayout(scope: EditScope, slide: string, layout: string): void {
  moveToLayout(scope, slide, layout, fillFreeSlots);
}

/** Moves a slide to the like layout of another design: what was deleted from it doesn't come back. */
export function changeDesign(scope: EditScope, slide: string, layout: string): void {
  moveToLayout(scope, slide, layout, () => undefined);
}

type FillSlots = typeof fillFreeSlots;

function moveToLayout(scope: EditScope, slide: string, layout: string, fill: FillSlots): void {
  const places = followerPlaces({ parts: scope.parts, slide });
  const pictures = fittedPictures(scope, slide);
  const tables = heldTables(scope, slide);
  const font = bodyFontOf(scope.parts, slide);
  editPart(scope, slide, root => fill(scope, slide, root, fitPlaceholders(scope, slide, root, layout)));
  linkLayout(scope, slide, layout);
  placeFollowers(scope, slide, places);
  lendFooters(scope, slide, layout);
  for (const picture of pictures) fitPicture(scope, slide, picture);
  for (const table of tables) fitTable(scope, slide, table);
  refitDiagramTexts(scope, slide, font);
}

/** A slide that came out of another presentation: there it had another layout. */
export interface SlideThere {
  readonly parts: PartMap;
  readonly slide: string;
}

/** Has the placeholders of a slide that came here go to the slots of its layout, or stay where they were seen. */
export function settleOnLayout(scope: EditScope, slide: string, there: SlideThere): void {
  const layout = linkedPart(scope.parts, slide, 'slideLayout');
  if (layout) editPart(scope, slide, root => void fitPlaceholders(scope, slide, root, layout, there));
  placeFollowers(scope, slide, followerPlaces(there));
  refitDiagramTexts(scope, slide, bodyFontOf(there.parts, there.slide));
}

/** Footers, dates and numbers follow the layout by their type, so they need no new slot. */
const followers: readonly string[] = ['dt', 'ftr', 'sldNum'];

/** Where those stand whose place only the layout tells, by their ids. */
function followerPlaces({ parts, slide }: SlideThere): ReadonlyMap<string, PlacedBox> {
  const text = getPartXml(parts, slide)!;
  const shapes = walk(parseLossless(text), 'sp').filter(
    shape => followers.includes(attribute(placeholderOf(shape), 'type') ?? '') && !isPlaced(shape),
  );
  return new Map(shapes.map(shape => [idOf(shape), placeIn(parts, slide, text, idOf(shape))]));
}

const placeIn = (parts: PartMap, slide: string, text: string, id: string) =>
  boxOfView(readShapeView(parts, slide, text, shapeWithId(text, id)));

/** They stay there when the new layout has no place for them. */
function placeFollowers(scope: EditScope, slide: string, places: ReadonlyMap<string, PlacedBox>): void {
  for (const [id, place] of places) {
    const now = placeIn(scope.parts, slide, scope.text(slide), id);
    if (now.cx + now.cy === 0 && place.cx + place.cy > 0)
      editShape(scope, slide, id, shape => writeBox(shape, place));
  }
}

const shapeTreeOf = (slide: string, root: LosslessNode): LosslessNode => {
  const tree = first(first(root, 'cSld'), 'spTree');
  if (tree === undefined) throw new Error(`Slide ${slide} has no shapes`);
  return tree;
};

/** Gives the slots of the layout that stay free. */
function fitPlaceholders(
  scope: EditScope,
  slide: string,
  root: LosslessNode,
  layout: string,
  there?: SlideThere,
): readonly NewSlidePlaceholder[] {
  const seen = there ?? { parts: scope.parts, slide };
  const seenText = getPartXml(seen.parts, seen.slide)!;
  const placeOf = (shape: LosslessNode) => placeIn(seen.parts, seen.slide, seenText, idOf(shape));
  // Whoever brings a slide may want all that is on it.
  const isLeft = (shape: LosslessNode) => !there && isEmptyPlaceholder(shape);
  const tree = shapeTreeOf(slide, root);
  const free = newSlidePlaceholders(scope.text(layout));
  const holders = elements(tree).filter(shape => isContent(shape) && !hasNoSlot(shape));
  const slots = matchSlots(holders, free);
  const places = new Map(
    holders
      .filter(shape => !slots.has(shape) && !isLeft(shape) && !isPlaced(shape))
      .map(shape => [shape, placeOf(shape)]),
  );
  for (const shape of holders) {
    const slot = slots.get(shape);
    if (slot !== undefined) fillSlot(placeholderOf(shape)!, slot.ph);
    else if (isLeft(shape)) tree.children = tree.children.filter(each => each !== shape);
    else leaveSlots(shape, places.get(shape), getSlideSize(scope.builder));
  }
  const taken = new Set(slots.values());
  return free.filter(slot => !taken.has(slot));
}

/** What an earlier layout had no slot for comes first. */
function fillFreeSlots(
  scope: EditScope,
  slide: string,
  root: LosslessNode,
  slots: readonly NewSlidePlaceholder[],
): void {
  const left = elements(shapeTreeOf(slide, root)).filter(
    shape => isContent(shape) && hasNoSlot(shape) && !isEmptyPlaceholder(shape),
  );
  const found = matchSlots(left, slots);
  for (const [shape, slot] of found) {
    fillSlot(placeholderOf(shape)!, slot.ph);
    if (hasLocalName(shape, 'sp')) removeChildren(first(shape, 'spPr')!, 'xfrm');
  }
  const taken = new Set(found.values());
  addEmptyPlaceholders(
    scope,
    slide,
    root,
    slots.filter(slot => !taken.has(slot)),
  );
}

function addEmptyPlaceholders(
  scope: EditScope,
  slide: string,
  root: LosslessNode,
  slots: readonly NewSlidePlaceholder[],
): void {
  const text = scope.text(slide);
  const tree = shapeTreeOf(slide, root);
  const allocate = makeInsertedShapeIdAllocator(text);
  const lang = languageBeside(scope.builder, text);
  const added = slots.map(slot => bareLayoutPlaceholder(slot, Number(allocate()), lang));
  const end = tree.children.findIndex(each => typeof each !== 'string' && hasLocalName(each, 'extLst'));
  opened(tree).children.splice(end < 0 ? tree.children.length : end, 0, ...added);
}

/** Whether a shape is a placeholder for what a person puts on the slide. */
function isContent(shape: LosslessNode): boolean {
  const ph = /^(?:p:)?(?:sp|pic|graphicFrame)$/.test(shape.name) ? placeholderOf(shape) : undefined;
  return ph !== undefined && !followers.includes(attribute(ph, 'type') ?? 'obj');
}

const hasNoSlot = (shape: LosslessNode) => attribute(placeholderOf(shape), 'idx') === noSlot;

/**
 * The slot of each placeholder: the same one first, then one of its family, then any that takes content. Layouts number
 * their slots as they like: the numbers count only where all of a type are there again, and else the order does.
 */
function matchSlots(
  shapes: readonly LosslessNode[],
  slots: readonly NewSlidePlaceholder[],
): Map<LosslessNode, NewSlidePlaceholder> {
  const matches = new Map<LosslessNode, NewSlidePlaceholder>();
  const match = (fits: (shape: LosslessNode, slot: NewSlidePlaceholder) => boolean) => {
    for (const shape of shapes) {
      if (matches.has(shape)) continue;
      const taken = new Set(matches.values());
      const slot = slots.find(each => !taken.has(each) && fits(shape, each));
      if (slot !== undefined) matches.set(shape, slot);
    }
  };
  const typeOf = (shape: LosslessNode) => attribute(placeholderOf(shape), 'type') ?? 'obj';
  const indexOf = (ph: LosslessNode | undefined) => attribute(ph, 'idx') ?? '0';
  const isSame = (shape: LosslessNode, slot: NewSlidePlaceholder) =>
    typeOf(shape) === slot.type && indexOf(placeholderOf(shape)) === indexOf(slot.ph);
  const alike = (shape: LosslessNode) => shapes.filter(each => typeOf(each) === typeOf(shape));
  const areThere = (shape: LosslessNode) =>
    alike(shape).every(each => slots.some(slot => isSame(each, slot)));
  const inOrder = (shape: LosslessNode, slot: NewSlidePlaceholder) => {
    const [own, there] = [alike(shape), slots.filter(({ type }) => type === typeOf(shape))];
    return own.length <= there.length && there[own.indexOf(shape)] === slot;
  };
  match((shape, slot) => isSame(shape, slot) && areThere(shape));
  // What holds something comes before what is empty.
  for (const filled of [true, false]) {
    const isMeant = (shape: LosslessNode) => isEmptyPlaceholder(shape) !== filled;
    match((shape, slot) => isMeant(shape) && inOrder(shape, slot));
    match((shape, slot) => isMeant(shape) && typeOf(shape) === slot.type);
    match((shape, slot) => isMeant(shape) && familyOf(typeOf(shape)) === familyOf(slot.type));
    match((shape, slot) => isMeant(shape) && hasLocalName(shape, 'pic') && slot.type === 'pic');
    match((shape, slot) => isMeant(shape) && slot.type === 'obj' && familyOf(typeOf(shape)) !== 'title');
  }
  return matches;
}

/** Has a placeholder name a slot of its layout. */
export function fillSlot(ph: LosslessNode, slot: LosslessNode): void {
  const wanted = slotAttributes(slot);
  for (const name of ['type', 'orient', 'sz', 'idx']) {
    const value = wanted[name];
    if (value === undefined) removeAttribute(ph, name);
    else if (attribute(ph, name) !== value) setAttribute(ph, name, value);
  }
}

/** Content that no slot takes stays where it was seen, as far as the slide reaches. */
function leaveSlots(shape: LosslessNode, place: PlacedBox | undefined, slide: SlideSize | undefined): void {
  if (place !== undefined && place.cx + place.cy > 0) writeBox(shape, place);
  const [offset, extent] = ['off', 'ext'].map(name => first(transformOf(shape), name));
  for (const [at, size, reach] of [
    ['x', 'cx', slide?.widthEmu],
    ['y', 'cy', slide?.heightEmu],
  ] as const) {
    const [from, long] = [Number(attribute(offset, at)), Number(attribute(extent, size))];
    if (offset && reach !== undefined && from + long > reach)
      setAttribute(offset, at, String(Math.max(0, reach - long)));
  }
  setAttribute(placeholderOf(shape)!, 'idx', noSlot);
}

/** Has a slide stand on another layout, with its placeholders as they are. */
export function linkLayout(scope: EditScope, slide: string, layout: string): void {
  const link = linksOf(scope.parts, slide).find(each => each.kind === 'slideLayout' && !each.external);
  if (link === undefined) throw new Error(`Slide ${slide} has no layout`);
  const rels = relsPathFor(slide);
  const targets = new Map([[link.id, relativeTarget(slide, layout)]]);
  setPartXml(scope.parts, rels, patchRelationshipTargets(scope.text(rels), targets));
  if (link.target !== layout) forgetPromotions(scope, slide, link.target, layout);
}

/** Shapes that were taken over from the old layout stand for nothing in the new one, and hide nothing there. */
function forgetPromotions(scope: EditScope, slide: string, before: string, after: string): void {
  const masterOf = (layout: string) => linkedPart(scope.parts, layout, 'slideMaster');
  const layers = new Set<PromotionLayer>(['layout']);
  if (masterOf(before) !== masterOf(after)) layers.add('master');
  const text = scope.text(slide);
  const cleared = withoutSlidePromotionMarkers(text, layers);
  if (cleared !== text) setPartXml(scope.parts, slide, cleared);
}
