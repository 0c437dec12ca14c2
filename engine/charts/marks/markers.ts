// The signs that stand at the points of lines.
import type { MarkLook } from '#charts/model/looks.ts';
import type { Marker } from '#charts/model/series.ts';
import type { ChartBrush, Point } from '#charts/paint/brush.ts';
import type { PathCommand } from '#types/scene.ts';

/**
 * Outlines around the point in units of the radius, with y downwards. They are closed polygons, so
 * the order of the corners matters.
 */
const corners: Readonly<Record<string, readonly (readonly [number, number])[]>> = {
  diamond: [
    [0, -1],
    [1, 0],
    [0, 1],
    [-1, 0],
  ],
  square: [
    [-1, -1],
    [1, -1],
    [1, 1],
    [-1, 1],
  ],
  triangle: [
    [0, -1],
    [1, 1],
    [-1, 1],
  ],
  dot: [
    [0, -0.15],
    [1, -0.15],
    [1, 0.15],
    [0, 0.15],
  ],
  dash: [
    [-1, -0.15],
    [1, -0.15],
    [1, 0.15],
    [-1, 0.15],
  ],
};

/**
 * Each two points in a row are the ends of one stroke, so a list needs an even number of them.
 */
const strokes: Readonly<Record<string, readonly (readonly [number, number])[]>> = {
  x: [
    [-1, -1],
    [1, 1],
    [1, -1],
    [-1, 1],
  ],
  plus: [
    [0, -1],
    [0, 1],
    [-1, 0],
    [1, 0],
  ],
  star: [
    [-1, -1],
    [1, 1],
    [1, -1],
    [-1, 1],
    [0, -1],
    [0, 1],
  ],
};

export function paintMarker(brush: ChartBrush, marker: Marker, look: MarkLook, { x, y }: Point): void {
  const radius = marker.size / 2;
  // With a size of 6 at (10, 10), the corner [1, -1] comes to (13, 7).
  const at = ([right, down]: readonly [number, number]) => ({ x: x + right * radius, y: y + down * radius });
  const ends = strokes[marker.symbol];
  if (ends) {
    // Strokes enclose nothing, so only the line of the look is used and its fill is left aside.
    for (let index = 0; index < ends.length; index += 2)
      brush.line(at(ends[index]), at(ends[index + 1]), look.line);
    return;
  }
  // A symbol found in neither list is drawn as a circle, and that is also how a circle itself gets
  // here.
  const outline = corners[marker.symbol];
  if (outline) brush.polygon(outline.map(at), look);
  else brush.path(circle({ x, y }, radius), look);
}

/** How far the handles of a quarter circle reach. */
const handle = 0.5523;

/**
 * Four curves, a quarter each, from the right over the bottom and the left to the top. With a
 * radius of 10 the handles reach 5.523, which comes very close to a true circle.
 */
export function circle({ x, y }: Point, radius: number): PathCommand[] {
  const reach = radius * handle;
  return [
    ['M', x + radius, y],
    ['C', x + radius, y + reach, x + reach, y + radius, x, y + radius],
    ['C', x - reach, y + radius, x - radius, y + reach, x - radius, y],
    ['C', x - radius, y - reach, x - reach, y - radius, x, y - radius],
    ['C', x + reach, y - radius, x + radius, y - reach, x + radius, y],
    ['Z'],
  ];
}
