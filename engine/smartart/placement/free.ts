// Places shapes where the constraints on each of them say.
import { attr } from '#core/xml/node.ts';
import { type PresentationNode, withDescendants } from '#smartart/definition/walk.ts';
import { type Box, boxFrom } from './constraints.ts';
import { boundsOf, type Pass, shareOf } from './pass.ts';
import { applyOwn, byHand, contentScale, growsWithText, handsOnWidths, takesRoom } from './sizes.ts';

/** Members where their constraints say, and all of them together in the middle of the room. */
export function placeFreely(
  node: PresentationNode,
  members: readonly PresentationNode[],
  box: Box,
  pass: Pass,
): void {
  const ratio = Number(node.parameters.ar) || 0;
  const fits = ratio > 0 ? Math.min(box.w, box.h * ratio) : 0;
  const room = fits > 0 ? { w: fits, h: fits / ratio } : box;
  // The second time, members that others refer to are known.
  pass.values.apply(node, room);
  pass.values.apply(node, room);
  const growing = members.filter(growsWithText);
  for (const member of growing) {
    const { w } = boxFrom(type => pass.values.get(member, type), room);
    pass.values.set(member, 'h', applyOwn(member, { w, h: 0 }, pass).h);
    // Others may stand below it.
    pass.values.apply(node, room);
  }
  const boxes = members.map(member => boxFrom(type => pass.values.get(member, type), room));
  // Shapes that were made wider by hand count when all are brought to the middle.
  const rooms = boxes.map((each, at) => {
    const w = each.w * contentScale(members[at]!, each, pass).w;
    return { ...each, x: each.x + (each.w - w) / 2, w };
  });
  const bounds = boundsOf(rooms.filter((_, at) => takesRoom(members[at]!)));
  if (growing.length > 0 && box.h > 0) pass.overflow = Math.max(pass.overflow, bounds.h / box.h);
  const shift = (free: number, start: number, align: string | undefined) =>
    free < -0.01 ? 0 : free * shareOf(align) - start;
  const dx = shift(box.w - bounds.w, bounds.x, node.parameters.horzAlign);
  const dy = shift(box.h - bounds.h, bounds.y, node.parameters.vertAlign);
  for (const [at, member] of members.entries()) {
    const { x, y, w, h } = boxes[at]!;
    pass.place(member, byHand(member, { x: box.x + x + dx, y: box.y + y + dy, w, h }));
  }
  if (handsOnWidths(node)) centerShapes(node, box, pass);
}

/** Only once all shapes have their sizes is it known how wide they are together. */
function centerShapes(node: PresentationNode, box: Box, { placed, elbows }: Pass): void {
  const inside = [...withDescendants(node)];
  const shown = inside.filter(each => attr(each.shape, 'type') !== '');
  const bounds = boundsOf(shown.flatMap(each => placed.get(each) ?? []));
  const dx = box.x + (box.w - bounds.w) / 2 - bounds.x;
  for (const each of inside) {
    const own = placed.get(each);
    if (own && each !== node) placed.set(each, { ...own, x: own.x + dx });
    const corners = elbows.get(each);
    if (corners)
      elbows.set(
        each,
        corners.map(({ x, y }) => ({ x: x + dx, y })),
      );
  }
}

/** Levels of equal height, each wider than the one above it. */
export function placePyramid(
  node: PresentationNode,
  members: readonly PresentationNode[],
  box: Box,
  pass: Pass,
): void {
  const [height, step] = [box.h / (members.length || 1), box.w / (members.length || 1)];
  for (const [at, member] of members.entries()) {
    const w = step * (at + 1);
    const level = { x: box.x + (box.w - w) / 2, y: box.y + at * height, w, h: height };
    pass.place(member, level);
    const name = node.parameters.pyraLvlNode ?? 'level';
    for (const each of member.children) {
      // Text stays away from the slopes, except at the top, where there would be none.
      const inset = each.name === name || at === 0 ? 0 : w * 0.175;
      pass.place(each, { ...level, x: level.x + inset, w: w - 2 * inset });
    }
  }
}
