// Keeps a step short that goes on and on: of edits that replace each other only the last is kept.
import type { DeckOperation } from '#pptx/edit/batch/operation-kinds.ts';

type ShapeEdit = Extract<DeckOperation, { readonly type: 'shape.textLines' | 'shape.update' }>;

const isShapeEdit = (operation: DeckOperation): operation is ShapeEdit =>
  operation.type === 'shape.textLines' || operation.type === 'shape.update';

/** Whether the later edit sets all that the earlier one did, on the same shape. */
function isReplaced(earlier: DeckOperation, later: DeckOperation): boolean {
  if (!isShapeEdit(earlier) || !isShapeEdit(later)) return false;
  if (earlier.type !== later.type || earlier.shapeId !== later.shapeId) return false;
  if (earlier.slideIndex !== later.slideIndex) return false;
  if (earlier.type === 'shape.textLines' || later.type === 'shape.textLines') return true;
  return Object.keys(earlier.updates).every(key => key in later.updates);
}

export function joinedOperations(
  earlier: readonly DeckOperation[],
  later: readonly DeckOperation[],
): readonly DeckOperation[] {
  if (!earlier.every(isShapeEdit)) return [...earlier, ...later];
  return [...earlier.filter(each => !later.some(next => isReplaced(each, next))), ...later];
}
