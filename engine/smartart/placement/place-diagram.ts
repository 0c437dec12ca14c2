// Places the shapes of a diagram: each room places its members by its algorithm and the constraints on them.
import type { PresentationNode } from '#smartart/definition/walk.ts';
import type { Box } from './constraints.ts';
import { placeFreely, placePyramid } from './free.ts';
import { placeHierarchy } from './hierarchy.ts';
import { placeLine } from './line.ts';
import type { Pass } from './pass.ts';
import { placeRing } from './ring.ts';
import { placeRows } from './rows.ts';
import { handScale } from './sizes.ts';

/** Places a node and all below it. */
export function place(node: PresentationNode, box: Box, pass: Pass): void {
  pass.placed.set(node, node.shape ? within(pass.frame, box) : box);
  const scale = handScale(node);
  pass.values.place(node, { ...box, w: box.w / scale.w, h: box.h / scale.h });
  const members = node.children.filter(each => each.algorithm !== 'conn');
  switch (node.algorithm) {
    case 'lin':
      placeLine(node, node.children, box, pass);
      break;
    case 'hierChild':
    case 'hierRoot':
      placeHierarchy(node, box, pass);
      break;
    case 'snake':
      placeRows(node, members, box, pass);
      break;
    case 'cycle':
      placeRing(node, members, box, pass);
      break;
    case 'pyra':
      placePyramid(node, members, box, pass);
      break;
    default:
      placeFreely(node, members, box, pass);
      break;
  }
}

/** Shapes can't be moved out of their diagram. */
function within(frame: Box, box: Box): Box {
  const inside = (at: number, size: number, start: number, room: number) =>
    size > room ? at : Math.min(Math.max(at, start), start + room - size);
  return {
    ...box,
    x: inside(box.x, box.w, frame.x, frame.w),
    y: inside(box.y, box.h, frame.y, frame.h),
  };
}
