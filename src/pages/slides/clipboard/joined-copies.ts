// Shapes that are copied together stay joined: the copy of a connector leads from copy to copy.
import type { ConnectorEnd, SlideShape } from '#pptx/deck-model/shape.ts';
import type { DeckOperation } from '#pptx/edit/batch/operation-kinds.ts';

type Joined = Pick<SlideShape, 'id' | 'connectorStart' | 'connectorEnd'>;

/** The name by which later operations of the batch find a shape's copy. */
export const copyOf = (id: number) => `copy-${id}`;

/** The operations that copy shapes, one each, and those that join the copies as the shapes are joined. */
export function joinedCopies<Shape extends Joined>(
  slideIndex: number,
  shapes: readonly Shape[],
  copy: (shape: Shape) => DeckOperation,
): readonly DeckOperation[] {
  const ids = new Set(shapes.map(({ id }) => id));
  const end = (name: 'connectorStart' | 'connectorEnd', joined: ConnectorEnd | undefined) =>
    joined && ids.has(joined.shapeId) && { [name]: { shapeId: copyOf(joined.shapeId), site: joined.site } };
  const joins = shapes.flatMap(({ id, connectorStart, connectorEnd }): DeckOperation[] => {
    const updates = { ...end('connectorStart', connectorStart), ...end('connectorEnd', connectorEnd) };
    if (Object.keys(updates).length === 0) return [];
    return [{ type: 'shape.update', slideIndex, shapeId: copyOf(id), updates }];
  });
  return [...shapes.map(shape => ({ ...copy(shape), shapeId: copyOf(shape.id) }) as DeckOperation), ...joins];
}
