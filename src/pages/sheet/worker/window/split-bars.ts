// Where the bars stand that split a window, and where they may: at the edges of lines.
import type { SheetView } from '#xlsx/model/sheet.ts';
import type { Axis } from './axis.ts';
import type { HeadingSizes, WindowPlace } from './window-place.ts';

/** Device pixels for a twentieth of a point. The zoom doesn't move a bar. */
export const twipSize = ({ scale }: Pick<WindowPlace, 'scale'>, { zoom }: Pick<SheetView, 'zoom'>): number =>
  (scale * 100) / zoom / 15;

/** The least room for the cells behind a bar, in pixels at 100 %. */
const leastBehind = 40;

/** Where a stored bar stands behind the headings; nothing for one that has no room there. */
export function barPlace(
  twips: number | undefined,
  unit: number,
  heading: number,
  length: number,
): number | undefined {
  if (!twips) return undefined;
  const place = Math.min(Math.round(twips * unit) - heading, length - Math.round(leastBehind * unit * 15));
  return place > 0 ? place : undefined;
}

/**
 * What to store for a bar that was dropped at a place behind the headings: the nearest edge of a line, measured from the
 * window's own edge. 0 takes the bar away.
 */
export function snappedSplitTwips(axis: Axis, place: number, heading: number, unit: number): number {
  if (!(place > 0)) return 0;
  const line = axis.lineAt(place);
  const [before, behind] = [axis.placeOf(line, place), axis.endOf(line, place)];
  const edge = place - before < behind - place ? before : behind;
  return edge > 0 ? Math.round((edge + heading) / unit) : 0;
}

export interface Split {
  readonly x: number;
  readonly y: number;
}

/** Nothing for a split without bars. */
export const splitOrNone = (split: Split): Split | undefined =>
  split.x > 0 || split.y > 0 ? split : undefined;

export const headingOf = ({ width, height }: HeadingSizes, isColumn: boolean): number =>
  isColumn ? width : height;
