// Raised edges that somebody sees in perspective from the front: their foot lies deeper than the face, and is seen smaller.
import type { ThreeD } from '#drawing/model/effects.ts';
import type { Box } from '#types/scene.ts';
import { cameraOf, seenAt } from './camera.ts';

/** Where the outer edge of an object is seen, whose line reaches `rim` points beyond its box. */
export function seenFoot({ x, y, width, height }: Box, rim: number, threeD: ThreeD | undefined): Box {
  const { widthPt = 0, heightPt = 0 } = threeD?.bevelTop ?? {};
  const camera = threeD && cameraOf(width, height, threeD);
  const recedes = camera?.isFaceOn && camera.eye > 0;
  // The top of the edges hides what would be seen farther inside.
  const inside = (seen: number) => Math.min(seen, widthPt - rim);
  const [left, top] = recedes ? seenAt(camera, -rim, -rim, -heightPt).map(inside) : [-rim, -rim];
  return { x: x + left!, y: y + top!, width: width - 2 * left!, height: height - 2 * top! };
}
