// Places shapes one after the other, across or down.
import type { PresentationNode } from '#smartart/definition/walk.ts';
import type { Box } from './constraints.ts';
import { type Pass, shareOf } from './pass.ts';
import { contentScale, growsWithMembers, moved, type Size, sizeOf } from './sizes.ts';

/** By how much a line's room is made smaller for the constraints on its members. */
interface Scale {
  /**
   * A share of the box along the line: 1 is all of it, and rounds only lower it.
   */
  readonly length: number;
  readonly breadth: number;
}

/** A member's size, and the room that it takes with what was changed by hand. */
interface LineMember extends Size {
  readonly room: Size;
}

/** Members one after the other; where they don't fit, the sizes that follow the room's shrink. */
export function placeLine(
  node: PresentationNode,
  members: readonly PresentationNode[],
  box: Box,
  pass: Pass,
): void {
  const direction = node.parameters.linDir ?? (node.algorithm === 'hierRoot' ? 'fromT' : 'fromL');
  const isAcross = direction === 'fromL' || direction === 'fromR';
  const [along, athwart] = isAcross ? (['w', 'h'] as const) : (['h', 'w'] as const);
  // Writes the scaled room into the pass's values before it sizes the members, so the last call
  // decides what these hold.
  const measure = ({ length, breadth }: Scale) => {
    const own = isAcross
      ? { w: box.w * length, h: box.h * breadth }
      : { w: box.w * breadth, h: box.h * length };
    pass.values.apply(node, own);
    pass.values.apply(node, own);
    if (growsWithMembers(node)) {
      for (const member of members) sizeOf(member, box, pass);
      pass.values.apply(node, own);
    }
    return members.map(member => {
      const size = sizeOf(member, box, pass);
      const changed = contentScale(member, size, pass);
      // A member 100 wide with a content scale of 1.2 keeps its width of 100 but takes up 120.
      return { ...size, room: { w: size.w * changed.w, h: size.h * changed.h } };
    });
  };
  const lengthOf = (sizes: readonly LineMember[]) => sizes.reduce((sum, size) => sum + size.room[along], 0);
  // The 0 keeps a line without members from yielding -Infinity.
  const widest = (sizes: readonly LineMember[]) => Math.max(0, ...sizes.map(size => size[athwart]));
  let scale: Scale = { length: 1, breadth: 1 };
  let sizes = measure(scale);
  for (let round = 0; round < 16; round++) {
    const tooLong = lengthOf(sizes) / box[along];
    const tooBroad = widest(sizes) / box[athwart];
    // Negated so that NaN, as from 0 / 0 in an empty box, ends the loop too.
    if (!(Math.max(tooLong, tooBroad) > 1.0005)) break;
    // Only the direction that overflows shrinks: 300 in a length of 200 divides that scale by 1.5,
    // while a fitting breadth keeps its own.
    const flatter = {
      length: scale.length / Math.max(1, tooLong),
      breadth: scale.breadth / Math.max(1, tooBroad),
    };
    const smaller = measure(flatter);
    // Where the breadth follows the length, only shorter members are narrower too.
    const isStuck = tooBroad > 1.0005 && widest(smaller) > widest(sizes) * 0.9999;
    const next = isStuck ? { ...scale, length: scale.length / Math.max(tooLong, tooBroad) } : flatter;
    const changed = isStuck ? measure(next) : smaller;
    // A round must shrink length plus breadth by more than 0.01 percent. Otherwise the previous
    // scale is measured again, since the failed try has overwritten the pass's values.
    if (lengthOf(changed) + widest(changed) > (lengthOf(sizes) + widest(sizes)) * 0.9999) {
      sizes = measure(scale);
      break;
    }
    [scale, sizes] = [next, changed];
  }
  const length = lengthOf(sizes);
  // What still doesn't fit is compressed along the line: 250 in 200 gives a squeeze of 0.8 and an
  // overflow of 1.25. A box without length is left at 1.
  const squeeze = length > box[along] * 1.001 && box[along] > 0 ? box[along] / length : 1;
  pass.overflow = Math.max(pass.overflow, 1 / squeeze);

  const isBackward = direction === 'fromR' || direction === 'fromB';
  const [lineAlign, nodeAlign] = isAcross
    ? [node.parameters.horzAlign, node.parameters.nodeVertAlign ?? node.parameters.vertAlign]
    : [node.parameters.vertAlign, node.parameters.nodeHorzAlign ?? node.parameters.horzAlign];
  // A line that is too long starts at the edge, whatever its alignment.
  let at = Math.max(0, box[along] - length) * shareOf(lineAlign);
  // Backward lines still fill from the left or top, but begin with the last member; the indexes
  // keep sizes and members paired.
  for (const index of isBackward ? members.keys().toArray().reverse() : members.keys()) {
    const size = sizes[index]!;
    const room = size.room[along] * squeeze;
    // The computed key replaces w or h, so the breadth isn't squeezed.
    const own = { w: size.w, h: size.h, [along]: size[along] * squeeze };
    // Centers the member in its room: 100 in 120 starts 10 further on.
    const ahead = at + (room - own[along]) / 2;
    const aside = (box[athwart] - size[athwart]) * shareOf(nodeAlign);
    const spot = isAcross ? { x: box.x + ahead, y: box.y + aside } : { x: box.x + aside, y: box.y + ahead };
    pass.place(members[index]!, moved(members[index]!, { ...spot, ...own }));
    at += room;
  }
}
