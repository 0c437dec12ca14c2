// What of a sheet is printed, and how it is cut into pages.

import { pointsPerPixel } from '#types/units.ts';
import { objectBoxes } from '#xlsx/drawings/sheet-objects.ts';
import type { SheetGeometry } from '#xlsx/grid/geometry/sheet-geometry.ts';
import type { Sheet } from '#xlsx/model/sheet.ts';
import type { Workbook } from '#xlsx/model/workbook.ts';
import type { PageSetup } from './page-setup.ts';
import { type PagePlan, planPages } from './plan-pages.ts';
import { printedPageSetup } from './printed-reports.ts';
import { usedRange } from './used-range.ts';

/** The geometry of a screen at 100 % in points, or at another size of the cells. */
export const printedGeometry = (geometry: SheetGeometry, factor = 1): SheetGeometry => ({
  rows: geometry.rows.scaled(size => size * pointsPerPixel * factor),
  columns: geometry.columns.scaled(size => size * pointsPerPixel * factor),
});

/** `points` is the `printedGeometry`. */
export function planSheet(
  book: Workbook,
  sheet: Sheet,
  points: SheetGeometry,
  setup: PageSetup = printedPageSetup(book, sheet),
): PagePlan {
  const areas =
    setup.printArea.length > 0
      ? setup.printArea
      : [usedRange(sheet, objectBoxes(book, sheet, { geometry: points, pointsPerUnit: 1 }), points)];
  return planPages(
    setup,
    areas.flatMap(area => (area ? [area] : [])),
    points,
  );
}
