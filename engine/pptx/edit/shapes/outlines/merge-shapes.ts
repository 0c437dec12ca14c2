// Merges shapes of a slide into new ones, which stand where the first one stood among the others.
import { newGuid } from '#core/bytes/new-guid.ts';
import { setAttribute } from '#core/lossless/attributes.ts';
import { removeChildren, setChild } from '#core/lossless/child-order.ts';
import { create, remove } from '#core/lossless/edit.ts';
import { elements, first, walk } from '#core/lossless/find.ts';
import { hasLocalName, type LosslessNode, localName, serialize } from '#core/lossless/node.ts';
import { parseElement } from '#core/lossless/parse.ts';
import { parseXmlText } from '#core/xml/parse.ts';
import { readRelativeRect } from '#drawing/model/attribute-values.ts';
import { type EmuBox, mergedLoopsBounds } from '#drawing/outlines/bounds.ts';
import type { MergeMode } from '#drawing/outlines/merge-outlines.ts';
import { mergeShapeLoops } from '#drawing/outlines/merge-shapes.ts';
import type { OutlineLoop } from '#drawing/outlines/outline.ts';
import { buildMergedCustomGeometry } from '#drawing/outlines/write-outline.ts';
import { relativeRect } from '#drawing/write/fill.ts';
import type { EditScope } from '#pptx/edit/batch/edit-scope.ts';
import { deleteShape } from '#pptx/edit/shapes/delete-shapes.ts';
import { identityOf, placeOf, shapeWithId } from '#pptx/edit/shapes/edit-shape.ts';
import { makeInsertedShapeIdAllocator } from '#pptx/edit/shapes/insert/free-ids.ts';
import { readShapeView } from '#pptx/edit/shapes/shape-view.ts';
import { boxOfView } from '#pptx/edit/shapes/view-box.ts';
import { scopeNativeFragment } from '#pptx/stored/shape-index/rescope.ts';
import { spanOf } from '#pptx/stored/shape-index/shape-index.ts';
import { intoGroups, outOfGroups, type PlacedBox } from '#shapes/place/group-transform.ts';
import { writeBox } from '#shapes/place/write-box.ts';
import { mergeInputOf } from './shape-outline.ts';

export interface MergeOptions {
  readonly mode: MergeMode;
  /** The ids that the new shapes are asked to have. */
  readonly resultIds?: readonly string[];
}

/** The first shape lends the new ones its look, and its text where there is one of them. Nothing left is no new shape. */
export function mergeShapes(
  scope: EditScope,
  part: string,
  shapeIds: readonly string[],
  { mode, resultIds = [] }: MergeOptions,
): void {
  // The views, the groups and the span for the insertion are all taken from this one text, so
  // nothing may be written to the part until the new shapes are spliced in.
  const text = scope.text(part);
  // Each box is taken out of its own groups first, so that shapes from different groups meet in
  // the coordinates of the slide.
  const merged = shapeIds.map(id => {
    const owner = shapeWithId(text, scope.shapeId(part, id));
    const view = readShapeView(scope.parts, part, text, owner);
    const { groups } = placeOf(text, owner);
    return { owner, groups, input: mergeInputOf(view, outOfGroups(boxOfView(view), groups)) };
  });
  // Merging comes before the first write, so shapes that cannot be merged make it throw while the
  // slide is still as it was.
  const results = mergeShapeLoops(
    merged.map(({ input }) => input),
    mode,
  );
  // The cast holds only if at least one id was given; the operation's own check asks for two.
  const [{ owner, groups, input }] = merged as [(typeof merged)[number]];
  const allocate = makeInsertedShapeIdAllocator(text);
  // Results and asked ids are paired by position. With more pieces than ids, the later ones pass
  // undefined to the allocator; with no pieces, nothing is inserted and the sources are still
  // deleted.
  const made = results.map((loops, at) => {
    const id = allocate(resultIds[at]);
    scope.nameShape(part, resultIds[at], id);
    // Several pieces would each repeat the same text, so it stays only when there is a single
    // result.
    const keepsText = results.length === 1;
    // The source is parsed anew for each piece, because freeformShape changes the tree it is
    // given.
    const shape = freeformShape(parseElement(owner.frame.xml), id, loops, input.frame, keepsText);
    const bounds = mergedLoopsBounds(loops);
    // The loops already contain the turning and mirroring of the sources, so the new box has none
    // on the slide. It goes into the first shape's groups, where the markup is inserted.
    writeBox(shape, intoGroups({ ...bounds, rotation: 0, flipH: false, flipV: false }, groups));
    return scopeNativeFragment(serialize(shape), owner.frame.namespaces);
  });
  // The new shapes go directly behind the first source, inside the same parent. The sources are
  // deleted only after this write, since deleting them earlier would make the offset wrong.
  const { end } = spanOf(owner);
  scope.write(part, text, text.slice(0, end) + made.join('') + text.slice(end));
  for (const id of shapeIds) deleteShape(scope, part, id);
}

/** The source as a shape with another outline. */
function freeformShape(
  shape: LosslessNode,
  id: string,
  loops: readonly OutlineLoop[],
  before: PlacedBox,
  keepsText: boolean,
): LosslessNode {
  const identity = identityOf(shape);
  setAttribute(identity, 'id', id);
  setAttribute(identity, 'name', `Freeform ${Number(id) - 1}`);
  // A copied creation id would be shared by the source's copies, so each piece gets a fresh one.
  const [mark] = walk(identity, 'creationId');
  if (mark) setAttribute(mark, 'id', newGuid());
  const bounds = mergedLoopsBounds(loops);
  const properties = first(shape, 'spPr')!;
  removeChildren(properties, 'xfrm');
  setChild(properties, buildMergedCustomGeometry(loops, bounds));
  if (localName(shape) === 'pic') keepPicture(shape, before, bounds);
  const body = first(shape, 'txBody');
  if (!body) return shape;
  // This is asked before the text is emptied, so that pieces losing their text are held to their
  // size too. An empty text element does not count, but a line break does.
  const hasText = walk(body, 't').some(each => each.children.length > 0) || walk(body, 'br').length > 0;
  if (!keepsText) emptyText(body);
  if (hasText) holdShape(body);
  return shape;
}

/** What a picture showed at a place, it still shows there. */
function keepPicture(shape: LosslessNode, before: EmuBox, after: EmuBox): void {
  const fill = first(shape, 'blipFill')!;
  const stored = first(fill, 'srcRect');
  const crop = stored
    ? readRelativeRect(parseXmlText(serialize(stored)))
    : { left: 0, top: 0, right: 0, bottom: 0 };
  // These are the shares of the whole picture that one EMU of the old box shows. With crops of 0.1
  // left and right and a width of 1,000,000, a new box from 250,000 that is 500,000 wide gets 0.1
  // + 250,000 × 0.0000008 = 0.3 on both sides. A box reaching beyond the old one can get negative
  // crops.
  const across = (1 - crop.left - crop.right) / before.cx;
  const down = (1 - crop.top - crop.bottom) / before.cy;
  const next = {
    left: crop.left + (after.x - before.x) * across,
    top: crop.top + (after.y - before.y) * down,
    right: crop.right + (before.x + before.cx - after.x - after.cx) * across,
    bottom: crop.bottom + (before.y + before.cy - after.y - after.cy) * down,
  };
  setChild(fill, relativeRect('a:srcRect', next));
}

/** Leaves one empty paragraph with the look of the first. */
function emptyText(body: LosslessNode): void {
  // A body without paragraphs gets a new one, which is why the kept paragraph is set into the body
  // again at the end.
  const [kept = create('a:p'), ...others] = elements(body, 'p');
  for (const paragraph of others) remove(body, paragraph);
  const isText = (each: LosslessNode | string) =>
    typeof each !== 'string' && ['r', 'br', 'fld'].some(name => hasLocalName(each, name));
  // Only runs, breaks and fields go; the paragraph's properties and end mark stay and carry the
  // look for text typed later.
  kept.children = kept.children.filter(each => !isText(each));
  setChild(body, kept);
}

/** The text wraps in the new outline, which keeps its size. */
function holdShape(body: LosslessNode): void {
  const properties = first(body, 'bodyPr');
  if (!properties) return;
  setAttribute(properties, 'wrap', 'square');
  setChild(properties, create('a:noAutofit'));
}
