// Places the shapes of a diagram: each room places its members by its algorithm and the constraints on them.
import type { PresentationNode } from '#smartart/definition/walk.ts';
import type { Box } from './constraints.ts';
import { placeFreely, placePyramid } from './free.ts';
import { placeLine } from './line.ts';
import type { Pass } from './pass.ts';
import { placeRing } from './ring.ts';
import { placeRows } from './rows.ts';

/** Places a node and all below it. */
export function place(node: PresentationNode, box: Box, pass: Pass): void {
  pass.placed.set(node, box);
  pass.values.place(node, box);
  const members = node.children.filter(each => each.algorithm !== 'conn');
  switch (node.algorithm) {
    case 'lin':
    case 'hierChild':
    case 'hierRoot':
      placeLine(node, node.algorithm === 'lin' ? node.children : members, box, pass);
      break;
    case 'snake':
      placeRows(node, members, box, pass);
      break;
    case 'cycle':
      placeRing(node, members, box, pass);
      break;
    case 'pyra':
      placePyramid(members, box, pass);
      break;
    default:
      placeFreely(node, members, box, pass);
      break;
  }
}
