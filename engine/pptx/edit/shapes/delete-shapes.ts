// Takes shapes off a slide with everything that leads to them.
import { attribute } from '#core/lossless/attributes.ts';
import { serialize } from '#core/lossless/node.ts';
import { parseElement } from '#core/lossless/parse.ts';
import { dropAnimationsOf } from '#pptx/edit/animations/drop-targets.ts';
import type { EditScope } from '#pptx/edit/batch/edit-scope.ts';
import { bareLayoutPlaceholder } from '#pptx/edit/slides/new-slide.ts';
import { detachShapeConnections } from '#pptx/stored/drawing/connectors.ts';
import { spliced } from '#pptx/stored/markup/splice.ts';
import { isElement } from '#pptx/stored/markup/vocabularies.ts';
import { scopeNativeFragment } from '#pptx/stored/shape-index/rescope.ts';
import { nativeShapes, type ShapeOwner, spanOf } from '#pptx/stored/shape-index/shape-index.ts';
import { releaseDeletedShapeRelationships } from '#pptx/stored/unused-parts/release.ts';
import { fitGroups } from './arrange/fit-groups.ts';
import { groupsAround, identityOf, placeholderOf, shapeWithId } from './edit-shape.ts';

/**
 * Removes a shape with its members. A group that it leaves empty goes too. Where a placeholder is to stay, one that a
 * chart, table, picture or film filled is empty again.
 */
export function deleteShape(scope: EditScope, part: string, id: string, keepsPlaceholder = false): void {
  const text = scope.text(part);
  // The target may grow here: a shape that is the last member of its group is replaced by that
  // group, and so on outward. Everything below works on the grown target.
  const shape = outermostToRemove(text, shapeWithId(text, scope.shapeId(part, id)));
  const { start, end } = spanOf(shape);
  // Ids are gathered by span from the old text, so the set holds the target and whatever is nested
  // in it. Connectors and animations can point at an inner member just as well as at the outer
  // shape.
  const gone = new Set(
    nativeShapes(text)
      .filter(each => spanOf(each).start >= start && spanOf(each).end <= end)
      .map(each => each.id),
  );
  const emptied = keepsPlaceholder ? emptiedPlaceholder(shape) : '';
  const left = spliced(text, [{ start, end, text: emptied }]);
  const remaining = dropAnimationsOf(detachShapeConnections(left, gone), gone);
  scope.write(part, text, remaining);
  // The offsets belong to the old text, so the removed markup is cut from `text` and not from
  // `remaining`, which is passed along to show what the slide still holds.
  releaseDeletedShapeRelationships(scope.parts, part, text.slice(start, end), remaining);
  // Looked up in the old text, where the removed shape still has a span. This group has at least
  // one other member, or it would have been removed too, so its id is still there to be fitted to
  // what is left.
  const group = groupsAround(text, shape).at(-1);
  if (group) fitGroups(scope, part, group.id);
}

/**
 * Gives an empty string for a plain `sp` and for anything without a `ph`, which turns the splice
 * into a simple removal.
 */
function emptiedPlaceholder({ frame, id }: ShapeOwner): string {
  const shape = parseElement(frame.xml);
  const ph = frame.localName === 'sp' ? undefined : placeholderOf(shape);
  if (!ph) return '';
  const name = attribute(identityOf(shape), 'name') ?? '';
  const type = attribute(ph, 'type') ?? 'obj';
  // "Picture Placeholder 4" keeps its name, while "Chart 3" becomes "Content Placeholder".
  const usual = /placeholder/i.test(name) ? name : 'Content Placeholder';
  const empty = bareLayoutPlaceholder({ type, ph, name: usual }, Number(id), 'en-US');
  return scopeNativeFragment(serialize(empty), frame.namespaces);
}

function outermostToRemove(text: string, shape: ShapeOwner): ShapeOwner {
  const group = groupsAround(text, shape).at(-1);
  if (group === undefined) return shape;
  // A group's own properties and extension list are not members. If group 5 holds only shape 6 and
  // stands in group 4 beside shape 7, deleting 6 removes group 5 and stops there, since group 4
  // has two members.
  const members = group.frame.children.filter(
    each =>
      !isElement(each, 'p', 'nvGrpSpPr') &&
      !isElement(each, 'p', 'grpSpPr') &&
      !isElement(each, 'p', 'extLst'),
  );
  return members.length > 1 ? shape : outermostToRemove(text, group);
}
