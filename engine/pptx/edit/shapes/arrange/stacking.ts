// Which shape covers which.
import type { EditScope } from '#pptx/edit/batch/edit-scope.ts';
import { shapeWithId } from '#pptx/edit/shapes/edit-shape.ts';
import { spliced } from '#pptx/stored/markup/splice.ts';
import { shapeIdOf } from '#pptx/stored/shape-index/identity.ts';
import { nativeShapes, type ShapeOwner, spanOf } from '#pptx/stored/shape-index/shape-index.ts';
import { nativeShapeTree } from '#pptx/stored/shape-index/slide-root.ts';
import { containerOf, siblingsIn } from './siblings.ts';

export type StackingMove = 'front' | 'back' | 'forward' | 'backward';

/** Moves a shape among those beside it; in a group it stays in the group. */
export function restackShape(scope: EditScope, part: string, id: string, move: StackingMove): void {
  scope.rewrite(part, text => {
    const shape = shapeWithId(text, scope.shapeId(part, id));
    const siblings = siblingsIn(text, containerOf(text, shape));
    const at = siblings.findIndex(each => spanOf(each).start === spanOf(shape).start);
    const to = { front: siblings.length - 1, back: 0, forward: at + 1, backward: at - 1 }[move];
    const target = Math.min(Math.max(to, 0), siblings.length - 1);
    return inOrder(text, siblings, siblings.toSpliced(at, 1).toSpliced(target, 0, siblings[at]!));
  });
}

/**
 * Puts the named shapes into this order, back to front. Each stays on its level: only the places that named shapes
 * have there change hands.
 */
export function orderShapes(scope: EditScope, part: string, order: readonly string[]): void {
  scope.rewrite(part, text => {
    const ids = order.map(id => scope.shapeId(part, id));
    const place = new Map(ids.map((id, index) => [id, index]));
    const missing = ids.find(id => !nativeShapes(text).some(shape => shape.id === id));
    if (missing !== undefined) throw new Error(`Shape ${missing} was not found`);
    // Inner levels first: their groups are moved with what they hold then.
    const named = nativeShapes(text).filter(shape => place.has(shape.id));
    const holders = new Set(named.map(shape => shapeIdOf(containerOf(text, shape))));
    return [...holders].toReversed().reduce<string>((next, holder) => {
      const container = holder === undefined ? nativeShapeTree(next)! : shapeWithId(next, holder).frame;
      const slots = siblingsIn(next, container).filter(shape => place.has(shape.id));
      return inOrder(
        next,
        slots,
        slots.toSorted((one, other) => place.get(one.id)! - place.get(other.id)!),
      );
    }, text);
  });
}

/** Deals shapes out again over the places that they have now. */
function inOrder(text: string, slots: readonly ShapeOwner[], shapes: readonly ShapeOwner[]): string {
  return spliced(
    text,
    slots.map((slot, index) => {
      const [{ start, end }, shape] = [spanOf(slot), spanOf(shapes[index]!)];
      return { start, end, text: text.slice(shape.start, shape.end) };
    }),
  );
}
