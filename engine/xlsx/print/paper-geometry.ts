// How large rows and columns are on paper. A line of the usual font has a height of its own there, in whole points, and
// rows that somebody made higher keep their proportion to it. Columns without a width of their own are as wide as their
// characters need, where a screen rounds them up.
import type { SceneFont } from '#types/scene.ts';
import type { TextMeasurer } from '#types/text-measurer.ts';
import { pointsPerPixel } from '#types/units.ts';
import type { LineOffsets } from '#xlsx/grid/geometry/line-offsets.ts';
import { lineHeight } from '#xlsx/grid/geometry/row-heights.ts';
import {
  columnOffsets,
  columnPadding,
  digitWidth,
  type SheetGeometry,
} from '#xlsx/grid/geometry/sheet-geometry.ts';
import type { Sheet } from '#xlsx/model/sheet.ts';
import type { Workbook } from '#xlsx/model/workbook.ts';
import { printedGeometry } from './sheet-plan.ts';

/** In points, from the geometry of a screen at 100 %. */
export function paperGeometry(
  book: Pick<Workbook, 'normalFont'>,
  sheet: Sheet,
  geometry: SheetGeometry,
  measure: TextMeasurer,
): SheetGeometry {
  const screen = printedGeometry(geometry);
  const { rows, columns } = screen;
  return {
    rows: rowsOnPaper(book, sheet, rows, measure),
    columns: sheet.defaultColumnWidth === undefined ? columnsOnPaper(book, sheet, measure) : columns,
    screen,
  };
}

function rowsOnPaper(
  { normalFont }: Pick<Workbook, 'normalFont'>,
  { defaultRowHeight, defaultHeightIsChosen }: Sheet,
  rows: LineOffsets,
  measure: TextMeasurer,
): LineOffsets {
  const standard = printedLine({ ...normalFont, color: '#000000' }, measure);
  const ratio = standard / lineHeight(normalFont, measure);
  const isUsual = (height: number) => !defaultHeightIsChosen && Math.abs(height - defaultRowHeight) < 0.01;
  return rows.scaled(height =>
    isUsual(height) ? standard : Math.max(Math.floor(height * ratio + 1 / 8), 1),
  );
}

function columnsOnPaper(
  book: Pick<Workbook, 'normalFont'>,
  sheet: Sheet,
  measure: TextMeasurer,
): LineOffsets {
  const digit = digitWidth(book, measure);
  const width = sheet.baseColumnWidth + columnPadding(digit) / digit;
  return columnOffsets(sheet, digit, width).scaled(pixels => pixels * pointsPerPixel);
}

/** The height of a line on paper. */
function printedLine(font: Pick<SceneFont, 'family' | 'size' | 'color'>, measure: TextMeasurer): number {
  const table = measure.fontTableMetrics?.(font);
  if (!table) return Math.round(font.size) + Math.round(font.size / 4) + 1;
  const { ascent, descent, lineGap } = table;
  const letters = Math.round(ascent - lineGap / 2) + Math.round(descent - lineGap / 2);
  return letters + Math.ceil(lineGap) + 1;
}

/** The same cells at another size. */
export const scaledGeometry = ({ rows, columns }: SheetGeometry, factor: number): SheetGeometry => ({
  rows: rows.scaled(size => size * factor),
  columns: columns.scaled(size => size * factor),
});
