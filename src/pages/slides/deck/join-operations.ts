// Keeps a step short that goes on and on: of edits that replace each other only the last is kept.
import type { DeckOperation } from '#pptx/edit/batch/operation-kinds.ts';

type Kind = 'shape.textLines' | 'shape.update' | 'smartart.edit';
type ShapeEdit = Extract<DeckOperation, { readonly type: Kind }>;

const isShapeEdit = (operation: DeckOperation): operation is ShapeEdit =>
  operation.type === 'shape.textLines' ||
  operation.type === 'shape.update' ||
  operation.type === 'smartart.edit';

/** Whether the later edit sets all that the earlier one did, on the same shape. */
function isReplaced(earlier: DeckOperation, later: DeckOperation): boolean {
  if (!isShapeEdit(earlier) || !isShapeEdit(later)) return false;
  if (earlier.shapeId !== later.shapeId || earlier.slideIndex !== later.slideIndex) return false;
  // On a master or layout, which has shapes of the same ids.
  if (JSON.stringify(earlier.target) !== JSON.stringify(later.target)) return false;
  if (earlier.type === 'shape.update')
    return later.type === 'shape.update' && Object.keys(earlier.updates).every(key => key in later.updates);
  if (earlier.type === 'shape.textLines') return later.type === 'shape.textLines';
  const [before, after] = [earlier.edit, later.type === 'smartart.edit' ? later.edit : undefined];
  return before.do === 'text' && after?.do === 'text' && before.item === after.item;
}

export function joinedOperations(
  earlier: readonly DeckOperation[],
  later: readonly DeckOperation[],
): readonly DeckOperation[] {
  if (!earlier.every(isShapeEdit)) return [...earlier, ...later];
  return [...earlier.filter(each => !later.some(next => isReplaced(each, next))), ...later];
}
