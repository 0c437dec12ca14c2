// Makes groups of shapes, and takes them apart.
import { serialize } from '#core/lossless/node.ts';
import { parseElement } from '#core/lossless/parse.ts';
import { dropAnimationsOf, dropEffectsOf } from '#pptx/edit/animations/drop-targets.ts';
import type { EditScope } from '#pptx/edit/batch/edit-scope.ts';
import { rewrittenElement, shapeWithId } from '#pptx/edit/shapes/edit-shape.ts';
import { makeInsertedShapeIdAllocator } from '#pptx/edit/shapes/insert/free-ids.ts';
import { newGroup } from '#pptx/edit/shapes/insert/new-shape.ts';
import { patchCloneObject } from '#pptx/stored/drawing/clone.ts';
import { detachShapeConnections } from '#pptx/stored/drawing/connectors.ts';
import { spliced } from '#pptx/stored/markup/splice.ts';
import { isElement } from '#pptx/stored/markup/vocabularies.ts';
import { shapeLocks } from '#pptx/stored/shape-index/lock-flags.ts';
import { scopeNativeFragment } from '#pptx/stored/shape-index/rescope.ts';
import { spanOf } from '#pptx/stored/shape-index/shape-index.ts';
import { fitGroup, leaveGroup } from '#shapes/place/grouping.ts';
import { containerOf, siblingsIn } from './siblings.ts';

/** Groups shapes that stand side by side; the group takes the place of the foremost. Gives its id. */
export function groupShapes(
  scope: EditScope,
  part: string,
  ids: readonly string[],
  asked?: string | null,
): string {
  const text = scope.text(part);
  // Names given earlier in the batch become the ids of the file here; two names for one shape fall
  // together in the set.
  const wanted = new Set(ids.map(id => shapeWithId(text, scope.shapeId(part, id)).id));
  const container = containerOf(text, shapeWithId(text, [...wanted][0]!));
  // The members come in stacking order, not in the order asked for. Shapes from another container
  // than the first one's are missing here, which the next check notices.
  const members = siblingsIn(text, container).filter(shape => wanted.has(shape.id));
  if (members.length !== wanted.size) throw new Error('Only shapes that stand side by side can be grouped');
  const locked = members.find(({ frame }) => shapeLocks(frame)?.flags.has('noGrp'));
  if (locked !== undefined) throw new Error(`Shape ${locked.id} can't be part of a group`);
  const id = makeInsertedShapeIdAllocator(text)(asked);
  // From here on, later operations of the batch can use the asked name for the new group.
  scope.nameShape(part, asked, id);
  const group = newGroup(id, `Group ${Number(id) - 1}`, []);
  fitGroup(
    group,
    members.map(({ frame }) => parseElement(frame.xml)),
  );
  // Copied from the text as it stands, so the members' own markup isn't written anew.
  const xml = members.map(member => text.slice(spanOf(member).start, spanOf(member).end)).join('');
  // The empty group loses its closing tag, so that the members can be put in before it is closed
  // again.
  const written = scopeNativeFragment(serialize(group), container.namespaces).replace(/<\/p:grpSp>$/, '');
  // For 2 and 4 out of 2, 3, 4, 5, the span of 2 becomes empty and that of 4 becomes the group
  // with both, which gives 3, group, 5.
  const splices = members.map((member, index) => {
    const { start, end } = spanOf(member);
    return { start, end, text: index === members.length - 1 ? `${written}${xml}</p:grpSp>` : '' };
  });
  // What is in a group moves with it alone; its films and sounds still play.
  scope.write(part, text, dropEffectsOf(spliced(text, splices), wanted));
  return id;
}

/** Takes a group apart: its members stay where they are seen. */
export function ungroupShapes(scope: EditScope, part: string, id: string): void {
  scope.rewrite(part, text => {
    const owner = shapeWithId(text, scope.shapeId(part, id));
    const { frame } = owner;
    if (!isElement(frame, 'p', 'grpSp')) throw new Error(`Shape ${id} is not a group`);
    const group = parseElement(frame.xml);
    const container = containerOf(text, owner);
    const members = siblingsIn(text, frame).map(member => {
      const { start, end } = spanOf(member);
      // Prefixes that were declared on the group would be lost with its tag, so each member is
      // fitted to the container's namespaces.
      const scoped = scopeNativeFragment(
        text.slice(start, end),
        container.namespaces,
        member.alternate?.content.namespaces ?? member.frame.namespaces,
      );
      // The members' numbers count in the group's own space; `leaveGroup` needs the group to turn
      // them into places outside it.
      return patchCloneObject(scoped, xml => rewrittenElement(xml, shape => leaveGroup(shape, group)));
    });
    const { start, end } = spanOf(owner);
    // Only the group's id disappears. Connectors and animations that refer to it are cleaned up,
    // while the members keep their ids.
    const gone = new Set([owner.id]);
    const left = spliced(text, [{ start, end, text: members.join('') }]);
    return dropAnimationsOf(detachShapeConnections(left, gone), gone);
  });
}
