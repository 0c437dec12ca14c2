// Where the elements of a chart lie that the page draws itself.
import type { Chart, ChartDrawing } from '#charts/model/chart.ts';
import { drawChart } from '#charts/paint-chart.ts';
import type { ColorsBySlot } from '#drawing/colors/color-text.ts';
import { drawnOver } from '#objects/charts/drawn-over.ts';
import type { ShownPlaces } from '#pages/charts/chart-host.ts';
import { pageMeasurer } from '#pages/shared/fonts/page-fonts.ts';
import type { DrawnObject } from '#pages/shared/objects/object-editor.ts';
import type { Box } from '#types/scene.ts';

/**
 * Draws the chart at the origin in the size of its frame, just for the places that come out of it.
 * They are in the units of the frame, so width and height go along for turning them into
 * fractions.
 */
export function drawnPlaces(chart: Chart, { frame }: DrawnObject, colors: ColorsBySlot): ShownPlaces {
  const { width, height } = frame;
  // Shared by the chart and the drawings on it, so that the text of both is measured alike.
  const drawn = { measure: pageMeasurer(), source: { part: '' } };
  const drawingOf = (drawing: ChartDrawing, box: Box) => drawnOver(drawing, box, drawn);
  const host = { ...drawn, colors, drawingOf };
  const { places } = drawChart(chart, { x: 0, y: 0, width, height }, host);
  return { places, width, height };
}
