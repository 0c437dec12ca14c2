// A box whose corners are quarter circles.
import type { Box, PathCommand } from '#types/scene.ts';

const usualRadius = 8;
/** How far the handles of a quarter circle reach. */
const handle = 0.5523;

export function roundedBox({ x, y, width, height }: Box): PathCommand[] {
  const radius = Math.min(usualRadius, width / 4, height / 4);
  const rest = radius * (1 - handle);
  const [right, bottom] = [x + width, y + height];
  return [
    ['M', x + radius, y],
    ['L', right - radius, y],
    ['C', right - rest, y, right, y + rest, right, y + radius],
    ['L', right, bottom - radius],
    ['C', right, bottom - rest, right - rest, bottom, right - radius, bottom],
    ['L', x + radius, bottom],
    ['C', x + rest, bottom, x, bottom - rest, x, bottom - radius],
    ['L', x, y + radius],
    ['C', x, y + rest, x + rest, y, x + radius, y],
    ['Z'],
  ];
}
