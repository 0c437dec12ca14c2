// Puts frames of tables and charts on slides: in front of all others, or in the place of an empty placeholder.
import { attribute } from '#core/lossless/attributes.ts';
import { type LosslessNode, serialize } from '#core/lossless/node.ts';
import { parseElement } from '#core/lossless/parse.ts';
import type { EditScope } from '#pptx/edit/batch/edit-scope.ts';
import { identityOf, placeholderOf, shapeWithId } from '#pptx/edit/shapes/edit-shape.ts';
import { isEmptyPlaceholder } from '#pptx/edit/slides/new-slide.ts';
import { appendNativeShapeFragments } from '#pptx/stored/shape-index/append-shapes.ts';
import { scopeNativeFragment } from '#pptx/stored/shape-index/rescope.ts';
import { spanOf } from '#pptx/stored/shape-index/shape-index.ts';
import { tr } from '#types/tr.ts';
import { makeInsertedShapeIdAllocator } from './free-ids.ts';

export interface FramePlace {
  readonly asked: string | null | undefined;
  readonly name?: string | null | undefined;
  /** What it is called where nobody gave a name; its number comes behind it. */
  readonly usualName: string;
  readonly placeholderShapeId?: string | null | undefined;
  /** Ids that it must not take, as if they were in use. */
  readonly retired?: readonly string[];
}

/** Gives the id of the frame that `build` makes. */
export function insertFrame(
  scope: EditScope,
  part: string,
  { asked, name, usualName, placeholderShapeId, retired }: FramePlace,
  build: (id: string, name: string, placeholder: LosslessNode | undefined) => LosslessNode,
): string {
  const text = scope.text(part);
  const slot = placeholderShapeId ? emptySlot(scope, part, text, placeholderShapeId) : undefined;
  const rest = slot ? text.slice(0, slot.start) + text.slice(slot.end) : text;
  const id = makeInsertedShapeIdAllocator(rest, retired)(asked);
  scope.nameShape(part, asked, id);
  const frame = serialize(build(id, name ?? `${slot?.kind ?? usualName} ${Number(id) - 1}`, slot?.ph));
  const next = slot
    ? text.slice(0, slot.start) + scopeNativeFragment(frame, slot.namespaces) + text.slice(slot.end)
    : appendNativeShapeFragments(text, [frame]);
  scope.write(part, text, next);
  return id;
}

function emptySlot(scope: EditScope, part: string, text: string, id: string) {
  const owner = shapeWithId(text, scope.shapeId(part, id));
  const shape = parseElement(owner.frame.xml);
  const ph = placeholderOf(shape);
  if (ph === undefined) throw new Error(`Shape ${id} is not a placeholder`);
  if (!isEmptyPlaceholder(shape)) throw new Error(`Placeholder ${id} is not empty`);
  const kind = (attribute(identityOf(shape), 'name') ?? '').replace(/\s*\d+$/, '');
  return {
    ...spanOf(owner),
    ph,
    kind: kind || tr('Content Placeholder'),
    namespaces: owner.frame.namespaces,
  };
}
