// How the lines of a sheet lie in the window, along one axis: one such record serves the columns, one the rows. All
// lengths are device pixels, and places count from the end of the headings.
import type { LineOffsets } from '#xlsx/grid/geometry/line-offsets.ts';

/** A stretch of the window that shows lines without a break. */
export interface PaneSpan {
  /** Where it begins in the window, behind the headings, and how long it is. */
  readonly at: number;
  readonly size: number;
  /** The sheet's position that stands at its beginning. */
  readonly offset: number;
  readonly first: number;
  readonly last: number;
}

export interface Axis {
  readonly lines: LineOffsets;
  /** Where the last part begins: behind frozen lines, or behind a bar that splits the window. */
  readonly frozenSize: number;
  /** How far it is scrolled. */
  readonly scroll: number;
  /** At least one, in the order in which they stand; the last one scrolls. */
  spans(): readonly PaneSpan[];
  /** The line under a place; beside the cells, the nearest one. */
  lineAt(place: number): number;
  /**
   * Where the edges before and behind a line stand; outside of the window for a line that isn't in view. One that shows
   * twice stands in the last part, or in the one that holds the place `beside`.
   */
  placeOf(line: number, beside?: number): number;
  endOf(line: number, beside?: number): number;
  /** How far to scroll so that the line is in view; the present value when it is. */
  scrollFor(line: number): number;
  /** How far to scroll so that the line comes first. */
  distanceOf(line: number): number;
  /** What to remember for a distance: the number of a line, with a fraction, which holds at every zoom. */
  cornerAt(distance: number): number;
}
