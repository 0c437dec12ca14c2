// A sheet that is a single chart: shown whole, in the middle of the window.
import { placeInWindow } from '#pages/sheet/objects/charts/chart-in-hand.ts';
import { paintScene } from '#painting/painter/paint-scene.ts';
import type { PaintContext } from '#painting/text/context-font.ts';
import type { TextMeasurer } from '#types/text-measurer.ts';
import { sheetObjects } from '#xlsx/drawings/sheet-objects.ts';
import type { SheetGeometry } from '#xlsx/grid/geometry/sheet-geometry.ts';
import type { OtherSheet, Workbook } from '#xlsx/model/workbook.ts';

export interface ChartRoom {
  readonly width: number;
  readonly height: number;
  /** Around the chart. */
  readonly color: string;
  readonly geometry: SheetGeometry;
  readonly measure: TextMeasurer;
  readonly locale: string;
}

export function paintChartSheet(
  context: PaintContext,
  book: Workbook,
  sheet: OtherSheet,
  room: ChartRoom,
): void {
  const { width, height, color, geometry, measure, locale } = room;
  context.fillStyle = color;
  context.fillRect(0, 0, width, height);
  const [chart] = sheetObjects(book, sheet, { geometry, pointsPerUnit: 1, measure, locale });
  if (!chart) return;
  const { box, primitives } = chart;
  const { scale, x, y } = placeInWindow(room, box);
  // The paper: a chart may have no fill of its own.
  context.fillStyle = '#FFFFFF';
  context.fillRect(x, y, box.width * scale, box.height * scale);
  context.save();
  context.translate(x - box.x * scale, y - box.y * scale);
  paintScene(context, { primitives }, scale);
  context.restore();
}
