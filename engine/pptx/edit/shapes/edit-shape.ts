// Finds a shape by its id and rewrites it alone; everything around it stays as it is stored.
import { attribute, setAttribute } from '#core/lossless/attributes.ts';
import { first } from '#core/lossless/find.ts';
import { bindingsAt } from '#core/lossless/namespaces.ts';
import { type LosslessNode, localName, serialize } from '#core/lossless/node.ts';
import { parseElement, parseLossless } from '#core/lossless/parse.ts';
import type { EditScope } from '#pptx/edit/batch/edit-scope.ts';
import { syncOlePreviewTransforms } from '#pptx/stored/drawing/ole-previews.ts';
import { isElement, namespaceOf } from '#pptx/stored/markup/vocabularies.ts';
import { patchNativeShape } from '#pptx/stored/shape-index/patch-shape.ts';
import {
  nativeShapeById,
  nativeShapes,
  type ShapeOwner,
  spanOf,
} from '#pptx/stored/shape-index/shape-index.ts';
import { type GroupTransform, groupTransformOf } from '#shapes/place/group-transform.ts';

/** Where a shape stands. */
export interface ShapePlace {
  /** The groups around it, outermost first. */
  readonly groups: readonly GroupTransform[];
}

/** The shape with an id; nothing when there is none. Fails when two have it: an edit must not guess. */
export const findShape: (text: string, id: string) => ShapeOwner | undefined = nativeShapeById;

/** As `findShape`; fails when there is none. */
export function shapeWithId(text: string, id: string): ShapeOwner {
  const owner = findShape(text, id);
  if (owner === undefined) throw new Error(`Shape ${id} was not found`);
  return owner;
}

/** The groups around a shape, outermost first. */
export function groupsAround(text: string, owner: ShapeOwner): ShapeOwner[] {
  const { start, end } = spanOf(owner);
  return nativeShapes(text).filter(({ frame }) => {
    return isElement(frame, 'p', 'grpSp') && frame.start < start && frame.end >= end;
  });
}

/** The place of a shape among groups. */
export function placeOf(text: string, owner: ShapeOwner): ShapePlace {
  const groups = groupsAround(text, owner).map(group => groupTransformOf(parseElement(group.frame.xml)));
  return { groups: groups.filter(group => group !== undefined) };
}

/**
 * Rewrites a shape of a part. The edit changes the element in place; new elements take the usual prefixes, which are
 * declared where the file binds others.
 */
export function editShape(
  scope: EditScope,
  part: string,
  id: string,
  edit: (shape: LosslessNode, place: ShapePlace) => void,
): void {
  scope.rewrite(part, text => {
    const owner = shapeWithId(text, scope.shapeId(part, id));
    return patchNativeShape(text, owner, xml =>
      syncOlePreviewTransforms(
        xml,
        rewrittenElement(xml, shape => edit(shape, placeOf(text, owner))),
      ),
    );
  });
}

/** Rewrites a whole part: `edit` changes its document element in place. */
export function editPart(scope: EditScope, part: string, edit: (root: LosslessNode) => void): void {
  scope.rewrite(part, text => {
    const document = parseLossless(text);
    const root = first(document);
    if (root === undefined) throw new Error(`${part} holds nothing`);
    edit(root);
    const written = serialize(document);
    if (written === text) return text;
    bindPrefixes(root, written);
    return serialize(document);
  });
}

/** An element's text after an edit, with the usual prefixes bound that it uses. */
export function rewrittenElement(xml: string, edit: (element: LosslessNode) => void): string {
  const element = parseElement(xml);
  edit(element);
  const written = serialize(element);
  if (written === xml) return xml;
  bindPrefixes(element, written);
  return serialize(element);
}

function bindPrefixes(element: LosslessNode, written: string): void {
  const bindings = bindingsAt(element);
  for (const prefix of ['p', 'a', 'r'] as const) {
    const isUsed = written.includes(`<${prefix}:`) || (prefix === 'r' && /\sr:\w+=/.test(written));
    if (isUsed && bindings[prefix] === undefined)
      setAttribute(element, `xmlns:${prefix}`, namespaceOf(prefix));
  }
}

/** The `spPr` of a shape; nothing for groups and frames. */
export function shapeProperties(shape: LosslessNode): LosslessNode | undefined {
  return first(shape, 'spPr');
}

/** The non-visual properties that carry a shape's id, name and texts for screen readers. */
export function identityOf(shape: LosslessNode): LosslessNode {
  const wrapper = shape.children.find(each => typeof each !== 'string' && /^nv\w+Pr$/.test(localName(each)));
  const identity = first(wrapper as LosslessNode | undefined, 'cNvPr');
  if (identity === undefined) throw new Error('Shape accessibility cNvPr is missing');
  return identity;
}

/** The placeholder element of a shape. */
export function placeholderOf(shape: LosslessNode): LosslessNode | undefined {
  const wrapper = shape.children.find(each => typeof each !== 'string' && /^nv\w+Pr$/.test(localName(each)));
  return first(first(wrapper as LosslessNode | undefined, 'nvPr'), 'ph');
}

/** A shape's id as stored. */
export function idOf(shape: LosslessNode): string {
  return attribute(identityOf(shape), 'id') ?? '';
}
