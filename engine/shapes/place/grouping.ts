// Where the members of a group stand: together in a new one, and by themselves when it is taken apart.
import { removeChildren, setChild } from '#core/lossless/child-order.ts';
import { cloneTree } from '#core/lossless/edit.ts';
import { elements, first } from '#core/lossless/find.ts';
import { type LosslessNode, localName } from '#core/lossless/node.ts';
import { type Box, boxOf, groupTransformOf, orientationOf, outOfGroups } from './group-transform.ts';
import { setNumbers, transformOf, writeBox } from './write-box.ts';

/** Makes a group as large as the objects that it shall hold, which stand where they stood. */
export function fitGroup(group: LosslessNode, members: readonly LosslessNode[]): void {
  writeBox(group, { ...around(members.map(memberBox)), ...orientationOf(undefined) });
}

const drawn = ['sp', 'cxnSp', 'pic', 'grpSp', 'graphicFrame', 'wsp'];

/** What a group holds itself, back to front. */
export const membersOf = (group: LosslessNode): LosslessNode[] =>
  elements(group).filter(each => drawn.includes(localName(each)));

/**
 * After a member changed, groups are as large as what they hold again, and all else stays where it is seen. They come
 * outermost first.
 */
export function refitGroups(groups: readonly LosslessNode[]): void {
  for (const group of groups.toReversed()) {
    const before = groupTransformOf(group);
    const held = before && heldObjects(group);
    if (!held) continue;
    const inner = around(held.map(memberBox));
    const { x, y, cx, cy } = outOfGroups({ ...inner, ...orientationOf(undefined) }, [before]);
    const transform = transformOf(group)!;
    writeBox(group, { x, y, cx, cy, ...orientationOf(transform) });
    setNumbers(transform, 'a:chOff', { x: inner.x, y: inner.y });
    setNumbers(transform, 'a:chExt', { cx: inner.cx, cy: inner.cy });
  }
}

/** One for each member, also of those that stand in several forms; nothing where one of them doesn't say its place. */
function heldObjects(group: LosslessNode): readonly LosslessNode[] | undefined {
  const members = elements(group).filter(each => !/^(?:nvGrpSpPr|grpSpPr|extLst)$/.test(localName(each)));
  const held = members.flatMap(member => {
    const forms = localName(member) === 'AlternateContent' ? elements(member).flatMap(membersOf) : [member];
    return (
      forms.find(each => drawn.includes(localName(each)) && boxOf(transformOf(each)) !== undefined) ?? []
    );
  });
  return held.length > 0 && held.length === members.length ? held : undefined;
}

/** The room that an object takes up: one that lies on its side takes up its height across. */
function memberBox(object: LosslessNode): Box {
  const transform = transformOf(object);
  const box = boxOf(transform);
  if (box === undefined) throw new Error('A shape that takes its place from the layout can’t be grouped');
  const isOnSide = Math.round(orientationOf(transform).rotation / 90) % 2 === 1;
  if (!isOnSide) return box;
  return {
    x: Math.round(box.x + (box.cx - box.cy) / 2),
    y: Math.round(box.y + (box.cy - box.cx) / 2),
    cx: box.cy,
    cy: box.cx,
  };
}

function around(boxes: readonly Box[]): Box {
  const [x, y] = [Math.min(...boxes.map(box => box.x)), Math.min(...boxes.map(box => box.y))];
  const right = Math.max(...boxes.map(box => box.x + box.cx));
  const bottom = Math.max(...boxes.map(box => box.y + box.cy));
  return { x, y, cx: right - x, cy: bottom - y };
}

/** Has a member stand without its group where it is seen in it, filled as it is seen. */
export function leaveGroup(member: LosslessNode, group: LosslessNode): void {
  const groups = groupTransformOf(group);
  const transform = transformOf(member);
  const box = boxOf(transform);
  if (groups !== undefined && box !== undefined)
    writeBox(member, outOfGroups({ ...box, ...orientationOf(transform) }, [groups]));
  inheritFill(member, group);
}

const fills = ['noFill', 'solidFill', 'gradFill', 'blipFill', 'pattFill', 'grpFill'];

function inheritFill(member: LosslessNode, group: LosslessNode): void {
  const properties = first(member, 'spPr') ?? first(member, 'grpSpPr');
  if (properties === undefined || first(properties, 'grpFill') === undefined) return;
  const look = first(group, 'grpSpPr');
  const fill = look && elements(look).find(each => fills.includes(localName(each)));
  if (fill === undefined) removeChildren(properties, 'grpFill');
  else setChild(properties, cloneTree(fill));
}
