// What of a sheet is printed, and how it is cut into pages.

import type { TextMeasurer } from '#types/text-measurer.ts';
import { pointsPerPixel } from '#types/units.ts';
import { boxOfNote, shownNotes } from '#xlsx/drawings/note-boxes.ts';
import { objectBoxes } from '#xlsx/drawings/sheet-objects.ts';
import type { SheetGeometry } from '#xlsx/grid/geometry/sheet-geometry.ts';
import { lastColumn, lastRow, type Range } from '#xlsx/model/address.ts';
import type { Sheet } from '#xlsx/model/sheet.ts';
import type { Workbook } from '#xlsx/model/workbook.ts';
import type { PageSetup } from './page-setup.ts';
import { type PagePlan, planPages } from './plan-pages.ts';
import { printedPageSetup } from './printed-reports.ts';
import { textReach } from './text-reach.ts';
import { usedRange } from './used-range.ts';

/** The geometry of a screen at 100 % in points, or at another size of the cells. */
export const printedGeometry = (geometry: SheetGeometry, factor = 1): SheetGeometry => ({
  rows: geometry.rows.scaled(size => size * pointsPerPixel * factor),
  columns: geometry.columns.scaled(size => size * pointsPerPixel * factor),
});

export interface PlanOptions {
  readonly setup?: PageSetup;
  /** With a measurer, texts that run over empty cells are printed whole. */
  readonly measure?: TextMeasurer;
  /** All notes show, not only those that always do. */
  readonly showsNotes?: boolean;
}

/** `points` is the `printedGeometry`. */
export function planSheet(
  book: Workbook,
  sheet: Sheet,
  points: SheetGeometry,
  { setup = printedPageSetup(book, sheet), measure, showsNotes = false }: PlanOptions = {},
): PagePlan {
  const { printArea } = setup;
  const isOpen = ({ bottom, right }: Range) => bottom === lastRow || right === lastColumn;
  if (printArea.length > 0 && !printArea.some(isOpen)) return planPages(setup, printArea, points);
  const places = { geometry: points, pointsPerUnit: 1 };
  const notes = setup.notes === 'asDisplayed' ? shownNotes(book, sheet, showsNotes) : [];
  const boxes = notes.map(({ note, shape }) => boxOfNote(note, shape, places));
  const used = usedRange(book, sheet, [...objectBoxes(book, sheet, places), ...boxes], points);
  const all = used && measure ? { ...used, right: textReach(book, sheet, used, points, measure) } : used;
  // Whole rows and columns are printed as far as they are used.
  const areas = printArea.map(area => (isOpen(area) ? usedPart(area, all) : area));
  return planPages(setup, printArea.length > 0 ? areas : all ? [all] : [], points);
}

const usedPart = (area: Range, used: Range | undefined): Range => ({
  ...area,
  ...(area.bottom === lastRow && { bottom: Math.max(used?.bottom ?? 0, area.top) }),
  ...(area.right === lastColumn && { right: Math.max(used?.right ?? 0, area.left) }),
});
