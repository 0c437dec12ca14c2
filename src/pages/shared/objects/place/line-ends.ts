// How the ends of lines follow the pointer, in all editors.
import type { Point } from '#pages/shared/surface/canvas-surface.ts';

/** How near a connection site catches the end of a line, in pixels of the screen. */
export const catchesEnds = 12;

/** How near to level or upright a line becomes so. */
const straightens = 4;

/** Nearly level and upright lines become so; with Shift they run in steps of 45 degrees. */
export function straightened(from: Point, to: Point, isHeld: boolean, zoom: number): Point {
  const reach = straightens / zoom;
  const [x, y] = [to.x - from.x, to.y - from.y];
  if (isHeld) {
    const step = Math.PI / 4;
    const angle = Math.round(Math.atan2(y, x) / step) * step;
    const length = x * Math.cos(angle) + y * Math.sin(angle);
    return { x: from.x + Math.cos(angle) * length, y: from.y + Math.sin(angle) * length };
  }
  if (Math.abs(y) <= reach) return { x: to.x, y: from.y };
  return Math.abs(x) <= reach ? { x: from.x, y: to.y } : to;
}
