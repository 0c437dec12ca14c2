// Takes shapes off a slide with everything that leads to them.
import { dropAnimationsOf } from '#pptx/edit/animations/drop-targets.ts';
import type { EditScope } from '#pptx/edit/batch/edit-scope.ts';
import { detachShapeConnections } from '#pptx/stored/drawing/connectors.ts';
import { spliced } from '#pptx/stored/markup/splice.ts';
import { isElement } from '#pptx/stored/markup/vocabularies.ts';
import { nativeShapes, type ShapeOwner, spanOf } from '#pptx/stored/shape-index/shape-index.ts';
import { releaseDeletedShapeRelationships } from '#pptx/stored/unused-parts/release.ts';
import { groupsAround, shapeWithId } from './edit-shape.ts';

/** Removes a shape with its members. A group that it leaves empty goes too. */
export function deleteShape(scope: EditScope, part: string, id: string): void {
  const text = scope.text(part);
  const shape = outermostToRemove(text, shapeWithId(text, scope.shapeId(part, id)));
  const { start, end } = spanOf(shape);
  const gone = new Set(
    nativeShapes(text)
      .filter(each => spanOf(each).start >= start && spanOf(each).end <= end)
      .map(each => each.id),
  );
  const left = spliced(text, [{ start, end, text: '' }]);
  const remaining = dropAnimationsOf(detachShapeConnections(left, gone), gone);
  scope.write(part, text, remaining);
  releaseDeletedShapeRelationships(scope.parts, part, text.slice(start, end), remaining);
}

function outermostToRemove(text: string, shape: ShapeOwner): ShapeOwner {
  const group = groupsAround(text, shape).at(-1);
  if (group === undefined) return shape;
  const members = group.frame.children.filter(
    each =>
      !isElement(each, 'p', 'nvGrpSpPr') &&
      !isElement(each, 'p', 'grpSpPr') &&
      !isElement(each, 'p', 'extLst'),
  );
  return members.length > 1 ? shape : outermostToRemove(text, group);
}
