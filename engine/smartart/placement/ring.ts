// Places shapes on a circle or a part of one, with another in its center where the layout asks for it.
import type { PresentationNode } from '#smartart/definition/walk.ts';
import type { Box } from './constraints.ts';
import { boundsOf, type Pass } from './pass.ts';
import { contentHeight, contentScale, moved, type Size, sizeOf } from './sizes.ts';

/** Members on a ring, as large as the room allows. */
export function placeRing(
  node: PresentationNode,
  members: readonly PresentationNode[],
  box: Box,
  pass: Pass,
): void {
  const ring = (scale: number) => {
    const own = { w: box.w * scale, h: box.h * scale };
    pass.values.apply(node, own);
    pass.values.apply(node, own);
    const sizes = members.map(member => {
      const { w } = sizeOf(member, own, pass);
      return { w, h: contentHeight(member, w, pass) };
    });
    return ringBoxes(node, sizes, pass, scale);
  };
  let [low, high] = [0, 1];
  for (let round = 0; round < 24; round++) {
    const middle = (low + high) / 2;
    const bounds = boundsOf(ring(middle));
    if (bounds.w <= box.w && bounds.h <= box.h) low = middle;
    else high = middle;
  }
  const boxes = ring(low);
  const hasCenter = node.parameters.ctrShpMap === 'fNode';
  // Members that were made larger by hand need their room on the ring; the center stays where it was.
  const rooms = boxes.map((each, at) => {
    if (hasCenter && at === 0) return each;
    const w = each.w * contentScale(members[at]!, each, pass).w;
    return { ...each, x: each.x + (each.w - w) / 2, w };
  });
  const bounds = boundsOf(rooms);
  const dx = box.x + (box.w - bounds.w) / 2 - bounds.x;
  const dy = box.y + (box.h - bounds.h) / 2 - bounds.y;
  for (const [at, member] of members.entries()) {
    const { x, y, w, h } = boxes[at]!;
    pass.place(member, moved(member, { x: x + dx, y: y + dy, w, h }));
  }
}

/** The boxes around the ring's center at (0, 0). */
function ringBoxes(node: PresentationNode, sizes: readonly Size[], { values }: Pass, scale: number): Box[] {
  const { parameters } = node;
  const center = parameters.ctrShpMap === 'fNode' ? sizes[0] : undefined;
  const around = center ? sizes.slice(1) : sizes;
  const [start, span] = [Number(parameters.stAng ?? 0), Number(parameters.spanAng ?? 360)];
  const steps = Math.abs(span) >= 360 ? around.length : around.length - 1;
  const step = ((span / Math.max(1, steps)) * Math.PI) / 180;
  const radii = around.map(size => Math.min(size.w, size.h) / 2);
  const widest = Math.max(0, ...radii);
  const gap = finite(values.get(node, 'sibSp'));
  const degrees = (start * Math.PI) / 180;
  const neighbors = steps === around.length ? around.length : around.length - 1;
  const beside = Array.from({ length: around.length > 1 ? neighbors : 0 }, (_, at) =>
    apart(around[at]!, around[(at + 1) % around.length]!, gap, degrees + step * at, step),
  );
  const outside = center
    ? Math.min(center.w, center.h) / 2 + finite(values.get(node, 'sp')) * scale + widest
    : 0;
  const stated = finite(values.get(node, 'diam')) / 2;
  const radius = Math.max(Math.abs(stated) || Math.max(0, ...beside), outside);
  const at = (size: Size, x: number, y: number) => ({ x: x - size.w / 2, y: y - size.h / 2, ...size });
  const boxes = around.map((size, index) => {
    const angle = degrees + step * index;
    return at(size, radius * Math.sin(angle), -radius * Math.cos(angle));
  });
  return center ? [at(center, 0, 0), ...boxes] : boxes;
}

/** The radius at which two neighbors stand a gap apart, beside or above each other. */
function apart(one: Size, other: Size, gap: number, angle: number, step: number): number {
  const across = Math.abs(Math.sin(angle + step) - Math.sin(angle));
  const down = Math.abs(Math.cos(angle + step) - Math.cos(angle));
  return Math.min(((one.w + other.w) / 2 + gap) / across, ((one.h + other.h) / 2 + gap) / down);
}

const finite = (value: number | undefined) => (value !== undefined && Number.isFinite(value) ? value : 0);
