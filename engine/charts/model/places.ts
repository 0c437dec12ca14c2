// Where the elements of a drawn chart lie, for pointers, handles and panes.
import type { Box } from '#types/scene.ts';

/**
 * The name of one element: `chart`, `plot`, `title`, `legend`, `legend/entry:0`, `dataTable`, `axis:1`,
 * `axis:1/title`, `axis:1/gridlines`, `axis:1/minorGridlines`, `axis:1/unit`, `series:0`, `series:0/point:3`,
 * `series:0/point:3/label`, `series:0/trendline:0`, `series:0/trendline:0/label`, `series:0/errorBars:y`,
 * `group:0/dropLines`, `group:0/highLowLines`, `group:0/seriesLines`, `group:0/upBars`, `group:0/downBars`, `floor`,
 * `sideWall`, `backWall`, `drawing:0`. Axes and groups count as they do in the chart's record, series by their `position`.
 */
export type ElementName = string;

export interface PlacePoint {
  readonly x: number;
  readonly y: number;
}

export interface ChartPlace {
  readonly element: ElementName;
  /** Around all that it shows; in the coordinates of the box in which the chart was drawn. */
  readonly box: Box;
  /** What of the box is the element's own, where that is less than all of it. */
  readonly outline?: { readonly points: readonly PlacePoint[]; readonly isLine: boolean };
  readonly grip?: Grip;
  readonly scale?: ShownScale;
}

/** From where to where an axis runs and in which steps, also where the chart leaves that to the program. */
export interface ShownScale {
  /** Dates as their serial numbers. */
  readonly min: number;
  readonly max: number;
  readonly majorUnit?: number;
  readonly minorUnit?: number;
}

/** The end of a bar, which tells its number. */
export interface Grip {
  readonly side: 'n' | 'e' | 's' | 'w';
  /** By how much the number grows for each point to the right, or down. */
  readonly perPoint: number;
}

/** From back to front. */
export type ChartPlaces = readonly ChartPlace[];

export const placeOf = (places: ChartPlaces, element: ElementName): ChartPlace | undefined =>
  places.find(each => each.element === element);

/** How far beside an element a person may point. */
const usualTolerance = 3;

/** The topmost element under a point; nothing outside of the chart. */
export function elementAt(
  places: ChartPlaces,
  point: PlacePoint,
  tolerance = usualTolerance,
): ElementName | undefined {
  const found = places.findLast(place => isAt(place, point, tolerance))?.element;
  if (!/\/(?:trendline|errorBars):\w+$/.test(found ?? '')) return found;
  // Lines that run through markers can be pointed at everywhere else, and these can't.
  const marker = places.findLast(place => isMarker(place) && isAt(place, point, 1));
  return marker?.element ?? found;
}

const largestMarker = 16;

const isMarker = ({ element, box, outline }: ChartPlace): boolean =>
  /\/point:\d+$/.test(element) && !outline?.isLine && Math.max(box.width, box.height) <= largestMarker;

function isAt({ box, outline }: ChartPlace, point: PlacePoint, tolerance: number): boolean {
  const { x, y } = point;
  const isNear =
    x >= box.x - tolerance &&
    x <= box.x + box.width + tolerance &&
    y >= box.y - tolerance &&
    y <= box.y + box.height + tolerance;
  if (!isNear || !outline) return isNear;
  return outline.isLine ? isBeside(outline.points, point, tolerance) : isInside(outline.points, point);
}

function isBeside(points: readonly PlacePoint[], point: PlacePoint, tolerance: number): boolean {
  return points.some((end, index) => index > 0 && distance(points[index - 1], end, point) <= tolerance);
}

/** From a point to a piece of a line. */
function distance(start: PlacePoint, end: PlacePoint, { x, y }: PlacePoint): number {
  const [right, down] = [end.x - start.x, end.y - start.y];
  const length = right * right + down * down;
  const way = length ? ((x - start.x) * right + (y - start.y) * down) / length : 0;
  const along = Math.min(Math.max(way, 0), 1);
  return Math.hypot(x - start.x - along * right, y - start.y - along * down);
}

/** An uneven number of edges lies to the right of a point inside. */
function isInside(points: readonly PlacePoint[], { x, y }: PlacePoint): boolean {
  let inside = false;
  for (const [index, end] of points.entries()) {
    const start = points.at(index - 1)!;
    if (start.y > y === end.y > y) continue;
    if (x < start.x + ((y - start.y) / (end.y - start.y)) * (end.x - start.x)) inside = !inside;
  }
  return inside;
}
