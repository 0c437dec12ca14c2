// Places shapes one after the other, across or down.
import type { PresentationNode } from '#smartart/definition/walk.ts';
import type { Box } from './constraints.ts';
import { type Pass, shareOf } from './pass.ts';
import { contentScale, growsWithMembers, handScale, type Size, shiftOf, sizeOf, takesRoom } from './sizes.ts';

/** By how much a line's room is made smaller for the constraints on its members. */
interface Scale {
  readonly length: number;
  readonly breadth: number;
}

/** A member's size, and the room that it takes with what was changed by hand. */
interface LineMember extends Size {
  readonly room: Size;
  /** Its length before the line was shortened. */
  readonly given: number;
  /** What it takes across the line: one that somebody made broader may reach beyond it. */
  readonly breadth: number;
}

/** Members one after the other; where they don't fit, the sizes that follow the room's shrink. */
export function placeLine(
  node: PresentationNode,
  members: readonly PresentationNode[],
  box: Box,
  pass: Pass,
): void {
  const direction = node.parameters.linDir ?? 'fromL';
  const isAcross = direction === 'fromL' || direction === 'fromR';
  const [along, athwart] = isAcross ? (['w', 'h'] as const) : (['h', 'w'] as const);
  const measure = ({ length, breadth }: Scale, whole?: readonly LineMember[]): LineMember[] => {
    const own = isAcross
      ? { w: box.w * length, h: box.h * breadth }
      : { w: box.w * breadth, h: box.h * length };
    pass.values.apply(node, own, box);
    pass.values.apply(node, own, box);
    if (growsWithMembers(node)) {
      for (const member of members) sizeOf(member, box, pass);
      pass.values.apply(node, own, box);
    }
    return members.map((member, at) => {
      const size = sizeOf(member, box, pass);
      // What doesn't follow the room, such as a gap that was given from farther above, shrinks with the others.
      const isGiven = !pass.isMeasuredByText && size[along] > 0 && size[along] === whole?.[at]?.given;
      const own = isGiven ? { w: size.w, h: size.h, [along]: size[along] * length } : size;
      const changed = contentScale(member, own, pass);
      const room = { w: own.w * changed.w, h: own.h * changed.h };
      return {
        ...own,
        room,
        given: size[along],
        breadth: size[athwart] / Math.max(1, handScale(member)[athwart]),
      };
    });
  };
  const lengthOf = (sizes: readonly LineMember[]) => sizes.reduce((sum, size) => sum + size.room[along], 0);
  const widest = (sizes: readonly LineMember[]) => Math.max(0, ...sizes.map(size => size.breadth));
  let scale: Scale = { length: 1, breadth: 1 };
  const whole = measure(scale);
  let sizes = whole;
  for (let round = 0; round < 16; round++) {
    const tooLong = lengthOf(sizes) / box[along];
    const tooBroad = widest(sizes) / box[athwart];
    if (!(Math.max(tooLong, tooBroad) > 1.0005)) break;
    const flatter = {
      length: scale.length / Math.max(1, tooLong),
      breadth: scale.breadth / Math.max(1, tooBroad),
    };
    const smaller = measure(flatter, whole);
    // Where the breadth follows the length, only shorter members are narrower too.
    const isStuck = tooBroad > 1.0005 && widest(smaller) > widest(sizes) * 0.9999;
    const next = isStuck ? { ...scale, length: scale.length / Math.max(tooLong, tooBroad) } : flatter;
    const changed = isStuck ? measure(next, whole) : smaller;
    if (lengthOf(changed) + widest(changed) > (lengthOf(sizes) + widest(sizes)) * 0.9999) {
      sizes = measure(scale, whole);
      break;
    }
    [scale, sizes] = [next, changed];
  }
  const length = lengthOf(sizes);
  const squeeze = length > box[along] * 1.001 && box[along] > 0 ? box[along] / length : 1;
  if (node.parent === undefined) pass.overflow = Math.max(pass.overflow, 1 / squeeze);

  const isBackward = direction === 'fromR' || direction === 'fromB';
  const [lineAlign, nodeAlign] = isAcross
    ? [node.parameters.horzAlign, node.parameters.nodeVertAlign ?? node.parameters.vertAlign]
    : [node.parameters.vertAlign, node.parameters.nodeHorzAlign ?? node.parameters.horzAlign];
  const start = Math.max(0, box[along] - length) * shareOf(lineAlign);
  const order = isBackward ? [...members.keys()].reverse() : [...members.keys()];
  const spots = spotsAlong(order, sizes, start, room => room[along] * squeeze);
  const moves = members.map((member, at) => {
    const beside = [at + 1, at - 1].find(each => members[each] && takesRoom(members[each]));
    const room = beside === undefined ? undefined : sizes[beside]!.room;
    return shiftOf(member, sizes[at]!, room && { [along]: room[along] * squeeze });
  });
  for (const [index, member] of members.entries()) {
    const size = sizes[index]!;
    const own = { w: size.w, h: size.h, [along]: size[along] * squeeze };
    const ahead = spots.get(index)! + (size.room[along] * squeeze - own[along]) / 2;
    const aside = (box[athwart] - size[athwart]) * shareOf(nodeAlign);
    const shift = moves[index]!;
    const [x, y] = isAcross ? [ahead, aside] : [aside, ahead];
    pass.place(member, { x: box.x + x + shift.w, y: box.y + y + shift.h, ...own });
  }
}

/** Where each member begins when they stand in that order. */
function spotsAlong(
  order: readonly number[],
  sizes: readonly LineMember[],
  start: number,
  lengthOf: (room: Size) => number,
): Map<number, number> {
  let at = start;
  return new Map(
    order.map(index => {
      const spot = at;
      at += lengthOf(sizes[index]!.room);
      return [index, spot];
    }),
  );
}
