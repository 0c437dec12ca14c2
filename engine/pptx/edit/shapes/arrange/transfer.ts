// Moves a shape into another group, or out of all groups.
import type { EditScope } from '#pptx/edit/batch/edit-scope.ts';
import type { LengthUnit } from '#pptx/edit/batch/operation.ts';
import { groupsAround, shapeWithId } from '#pptx/edit/shapes/edit-shape.ts';
import type { GeometryChange } from '#pptx/edit/shapes/transform.ts';
import { updateShape } from '#pptx/edit/shapes/update-shape.ts';
import { appendElement } from '#pptx/stored/markup/children.ts';
import { childIn, isElement } from '#pptx/stored/markup/vocabularies.ts';
import { scopeNativeFragment } from '#pptx/stored/shape-index/rescope.ts';
import { spanOf } from '#pptx/stored/shape-index/shape-index.ts';
import { nativeShapeTree } from '#pptx/stored/shape-index/slide-root.ts';
import { fitGroups } from './fit-groups.ts';

/** Puts a shape in front of a group's members (null: of the whole slide), at a place of the slide. */
export function transferShape(
  scope: EditScope,
  part: string,
  id: string,
  groupId: string | null,
  geometry: Required<GeometryChange>,
  unit: LengthUnit | undefined,
): void {
  const before = scope.text(part);
  // The innermost group around the shape, noted now because after the move nothing in the text
  // tells where the shape came from.
  const left = groupsAround(before, shapeWithId(before, scope.shapeId(part, id))).at(-1);
  scope.rewrite(part, text => {
    const shape = shapeWithId(text, scope.shapeId(part, id));
    const group = groupId === null ? undefined : shapeWithId(text, scope.shapeId(part, groupId));
    if (group && !isElement(group.frame, 'p', 'grpSp')) throw new Error(`Shape ${groupId} is not a group`);
    const { start, end } = spanOf(shape);
    // Holds for the shape itself as well as for any group inside it: either would be cut out
    // together with the shape.
    if (group && group.frame.start >= start && group.frame.end <= end)
      throw new Error('A group can’t be moved into itself');
    const own = shape.alternate?.content.namespaces ?? shape.frame.namespaces;
    const xml = text.slice(start, end);
    const without = text.slice(0, start) + text.slice(end);
    // Cutting the shape out shifts the offsets behind it, so the target is looked up again in the
    // shortened text.
    const target = group ? shapeWithId(without, group.id).frame : nativeShapeTree(without)!;
    const fragment = scopeNativeFragment(xml, target.namespaces, own);
    // An extension list has to stay the last child, so the shape goes right before it; otherwise
    // it is appended, which puts it in front of the others.
    const extensions = childIn(target, 'p', 'extLst');
    return extensions === undefined
      ? appendElement(without, target, fragment)
      : without.slice(0, extensions.start) + fragment + without.slice(extensions.start);
  });
  // Comes after the move, so that the place on the slide is worked out for the new surroundings.
  updateShape(scope, part, id, geometry, unit);
  // The group that was left has lost a member and is fitted to those that remain.
  if (left) fitGroups(scope, part, left.id);
}
