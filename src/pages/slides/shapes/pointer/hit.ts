// How a point lies to the frame of a shape.
import type { Point } from '#pages/shared/surface/canvas-surface.ts';
import { type ObjectFrame, turned } from '#shapes/place/object-frame.ts';

/** How far outside the frame the point lies; negative inside, by the distance to the nearest edge. */
export function distanceTo({ x, y, width, height, rotation }: ObjectFrame, point: Point): number {
  const seen = turned({ x: point.x - x - width / 2, y: point.y - y - height / 2 }, -rotation);
  return Math.max(Math.abs(seen.x) - width / 2, Math.abs(seen.y) - height / 2);
}
