// Webs: every category has a direction, and values grow from the middle.

import { rangeOf } from '#charts/layout/data-ranges.ts';
import { labelOf, paintDataLabel } from '#charts/marks/data-labels.ts';
import { type PaintTools, pointName, seriesName } from '#charts/marks/group-painter.ts';
import { paintMarker } from '#charts/marks/markers.ts';
import type { ChartAxis } from '#charts/model/axis.ts';
import type { ChartGroup } from '#charts/model/chart.ts';
import { lookOfLine } from '#charts/model/looks.ts';
import type { ElementName } from '#charts/model/places.ts';
import type { Point } from '#charts/paint/brush.ts';
import { fractionOf, radarScale, shownScale, ticksOf } from '#charts/scales/value-scale.ts';
import type { Box } from '#types/scene.ts';
import { paintWebNames, type Web, webNames } from './web-names.ts';

export function paintRadar(group: ChartGroup, box: Box, tools: PaintTools): void {
  const { chart, brush } = tools;
  // The first series that has categories names the spokes for all of them.
  const named = group.series.find(series => series.categories.length > 0)?.categories ?? [];
  // At least 1, since the angles divide by it. The longest series or the names decide, whichever
  // are more.
  const count = group.series.reduce((most, { values }) => Math.max(most, values.length), named.length || 1);
  const texts = named.length > 0 ? named : Array.from({ length: count }, (_, index) => String(index + 1));
  const axis = chart.axes.find(each => each.kind === 'value');
  const spokes = chart.axes.find(each => each.kind === 'category');
  const font = (spokes ?? axis)?.font ?? chart.font;
  // Without a category axis the names are still shown; only a deleted axis or one without labels
  // hides them.
  const isNamed = !spokes?.deleted && spokes?.labels !== 'none';
  const names = webNames(isNamed ? texts : [], font, box, brush);
  // Names take their width on both sides, and one and a half font sizes above and below. A box of
  // 300 by 200 with names 40 wide and a font size of 10 gives min(110, 85) = 85.
  const radius = Math.max(Math.min(box.width / 2 - names.width, box.height / 2 - font.size * 1.5), 10);
  const center = { x: box.x + box.width / 2, y: box.y + box.height / 2 };
  // A chart without a value axis or without values still gets a scale, with the range from 0 to 1
  // in place of missing data.
  const scale = radarScale(axis ?? {}, rangeOf(group) ?? [0, 1], radius, (axis?.font ?? font).size * 0.85);
  // Index 0 points to twelve o'clock and the others follow clockwise, or the other way on a
  // reversed axis. With four categories, index 1 lies at three o'clock. Fractions outside 0 to 1
  // are held at the middle or the rim.
  const at = (index: number, fraction: number): Point => {
    const way = spokes?.reversed ? -1 : 1;
    const angle = way * (index / count) * 2 * Math.PI - Math.PI / 2;
    const reach = radius * Math.min(Math.max(fraction, 0), 1);
    return { x: center.x + Math.cos(angle) * reach, y: center.y + Math.sin(angle) * reach };
  };
  // Values beyond the scale stop at its ends. A reversed axis turns the share around, so 0.2
  // becomes 0.8.
  const shareOf = (value: number) => {
    const share = Math.min(Math.max(fractionOf(value, scale), 0), 1);
    return axis?.reversed ? 1 - share : share;
  };
  const web = { center, radius, count, scale, at, shareOf };
  // The order of painting matters from here on: web, names, series, then the numbers of the axis,
  // so that filled series do not hide the numbers.
  if (axis) paintWeb(axis, `axis:${chart.axes.indexOf(axis)}`, web, tools);
  const paintNames = () => paintWebNames(names, web, box, brush);
  if (spokes) brush.within(`axis:${chart.axes.indexOf(spokes)}`, paintNames);
  else paintNames();
  for (const series of group.series) paintSeries(group, series, web, tools);
  if (axis && !axis.deleted && axis.labels !== 'none') {
    const paint = () => paintNumbers(axis, group, web, tools);
    brush.within(`axis:${chart.axes.indexOf(axis)}`, paint, undefined, { scale: shownScale(scale) });
  }
}

/** A web with more looks round. */
const mostCorners = 360;

/** Between its lines lies the plot: each has a place of its own. */
function paintWeb(
  axis: ChartAxis,
  name: ElementName,
  { center, count, scale, at, shareOf }: Web,
  { brush }: PaintTools,
): void {
  // With 1000 categories every third one gets a corner, 334 in all; up to 360 the step is 1. The
  // series themselves keep all their points.
  const step = Math.ceil(count / mostCorners);
  const ring = (fraction: number) =>
    Array.from({ length: Math.ceil(count / step) }, (_, index) => at(index * step, fraction));
  const { gridlines } = axis;
  if (gridlines) {
    for (const tick of ticksOf(scale)) {
      const corners = ring(shareOf(tick));
      // The first corner comes again at the end, because an outline that is a line has to be
      // closed by its points. There is a first one since count is at least 1.
      const outline = { points: [...corners, corners[0]!], isLine: true };
      brush.within(`${name}/gridlines`, () => brush.polygon(corners, lookOfLine(gridlines)), outline);
    }
  }
  // A deleted axis loses its spokes but keeps its gridlines, which are painted above.
  if (axis.deleted) return;
  for (const corner of ring(1))
    brush.within(name, () => brush.line(center, corner, axis.line), {
      points: [center, corner],
      isLine: true,
    });
}

/** They lie over filled webs. */
function paintNumbers(
  axis: ChartAxis,
  { series }: ChartGroup,
  { scale, at, shareOf }: Web,
  { brush, format }: PaintTools,
): void {
  const { font, displayUnit = 1 } = axis;
  // The axis' own format goes first, then that of the first series.
  const code = axis.format ?? series[0]?.valueFormat;
  for (const tick of ticksOf(scale)) {
    // Numbers stand along the first spoke, just left of it. With a display unit of 1000, the tick
    // 2000 is written as 2 but stays at the place of 2000.
    const place = at(0, shareOf(tick));
    const text = format(tick / displayUnit, code);
    brush.text(text, font, { x: place.x - font.size * 0.45, y: place.y, align: 'right' });
  }
}

function paintSeries(
  group: ChartGroup,
  series: ChartGroup['series'][number],
  { scale, at, shareOf }: Web,
  tools: PaintTools,
): void {
  const { brush, looks, chart } = tools;
  // Missing values leave a gap only if the chart asks for it and the web is not filled. Otherwise
  // they are placed at the minimum of the scale.
  const isKnown = (value: number | undefined) =>
    value !== undefined || chart.blanks !== 'gap' || group.filledRadar;
  // Places keep the index of their value, with undefined for gaps; points below lose it and serve
  // for the outline alone.
  const places = series.values.map((value, index) =>
    isKnown(value) ? at(index, shareOf(value ?? scale.min)) : undefined,
  );
  const points = places.filter(place => place !== undefined);
  const { effects } = series.look;
  const look = group.filledRadar
    ? looks.filled(group, series)
    : { line: looks.line(group, series), ...(effects && { effects }) };
  // A single point makes no web, but its marker and label are still painted below.
  if (points.length > 1) {
    // A point without a value leaves its web open there.
    const outline = { points: [...points, points[0]!], isLine: !group.filledRadar };
    // Without gaps the web is one closed polygon. Filled webs always take this way, as isKnown
    // holds for all their values.
    const paint = () => {
      if (points.length === places.length) brush.polygon(points, look);
      else
        for (const [index, end] of places.entries()) {
          // For index 0 this is the last place, which closes the web. If the second of four points
          // is missing, the lines from the fourth to the first and from the third to the fourth
          // remain.
          const start = places.at(index - 1);
          if (start && end) brush.line(start, end, look.line);
        }
    };
    brush.within(seriesName(series), paint, outline);
  }
  for (const [index, place] of places.entries()) {
    if (!place) continue;
    const marker = looks.marker(group, series, index);
    if (marker)
      brush.within(pointName(series, index), () => paintMarker(brush, marker.marker, marker.look, place));
    // A missing value that was given a place is labeled as 0.
    const label = labelOf(group, series, { index, value: series.values[index] ?? 0 }, tools);
    if (!label) continue;
    // Half the block's height and 3 more lift the label above its point.
    const y = place.y - label.block.height / 2 - 3;
    tools.later(() => paintDataLabel(tools, label, { x: place.x, y, anchor: place }));
  }
}
