// Small charts inside cells.
import type { Decorator } from '#xlsx/grid/cells/cell-source.ts';
import type { Sheet } from '#xlsx/model/sheet.ts';
import type { Workbook } from '#xlsx/model/workbook.ts';
import { drawSparkline } from './draw-sparkline.ts';
import { type SparklineGroup, sparklineGroups } from './sparkline-group.ts';
import { axisOf, type SparklinePoint, sparklinePoints } from './sparkline-points.ts';

/**
 * What is kept for a cell until it is drawn. The limits are left to the drawing, which needs `all`
 * for an axis shared by the group.
 */
interface Placed {
  readonly group: SparklineGroup;
  readonly points: readonly SparklinePoint[];
  /** Those of all sparklines of the group. */
  readonly all: readonly (readonly SparklinePoint[])[];
}

/** Nothing for a sheet without sparklines. */
export function sparklines(book: Workbook, sheet: Sheet): Decorator | undefined {
  const groups = sparklineGroups(book, sheet);
  if (groups.length === 0) return undefined;
  const places = new Map<string, Placed>();
  for (const group of groups) {
    // The numbers are read now and held by the decorator, so it goes on showing them as they were
    // when it was made; changed cells need a new one.
    const all = group.sparklines.map(({ source }) => sparklinePoints(book, sheet, group, source));
    group.sparklines.forEach(({ row, column }, at) => {
      // A sparkline without points gets no entry, and its cell draws nothing. If two sparklines
      // name the same cell, the later one replaces the earlier.
      if (all[at]!.length > 0) places.set(`${row},${column}`, { group, points: all[at]!, all });
    });
  }
  return ({ scale }, row, column, box) => {
    const found = places.get(`${row},${column}`);
    if (!found) return [];
    const { group, points, all } = found;
    return [
      ...drawSparkline(
        group,
        points,
        axisOf(group, points, () => all),
        box,
        scale,
      ),
    ];
  };
}
