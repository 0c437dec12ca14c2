// Webs: every category has a direction, and values grow from the middle.

import { rangeOf } from '#charts/layout/data-ranges.ts';
import type { Chart, ChartGroup } from '#charts/model/chart.ts';
import type { Point } from '#charts/paint/brush.ts';
import { fractionOf, radarScale, ticksOf } from '#charts/scales/value-scale.ts';
import type { Box } from '#types/scene.ts';
import type { PaintTools } from './group-painter.ts';
import { paintMarker } from './markers.ts';

/**
 * Paints a radar chart from the back to the front: grid webs with their tick labels, spokes,
 * category names, then each series with its markers. Grid, spokes, names and values all get their
 * points from one helper that turns a category index and a fraction of the radius into a place,
 * which keeps them aligned. Later series are painted over earlier ones.
 */
export function paintRadar(
  chart: Chart,
  group: ChartGroup,
  box: Box,
  { brush, looks, format }: PaintTools,
): void {
  const names = group.series.find(series => series.categories.length > 0)?.categories ?? [];
  // The longest series or the names decide how many directions there are; at least 1, as angles
  // are divided by it.
  const count = Math.max(...group.series.map(series => series.values.length), names.length, 1);
  const axis = chart.axes.find(each => each.kind === 'value');
  const font = (chart.axes.find(each => each.kind === 'category') ?? axis)?.font ?? chart.font;
  const widest = Math.max(...names.map(name => brush.widthOf(name, font)), 0);
  // Keeps the widest name free on both sides and one and a half lines above and below. A box of
  // 400 by 300 with names up to 60 wide and font size 10 gives min(140, 135) = 135.
  const radius = Math.max(Math.min(box.width / 2 - widest, box.height / 2 - font.size * 1.5), 10);
  const center = { x: box.x + box.width / 2, y: box.y + box.height / 2 };
  const scale = radarScale(axis ?? {}, rangeOf(group) ?? [0, 1], radius, (axis?.font ?? font).size * 1.1);
  const at = (index: number, fraction: number): Point => {
    // Index 0 points straight up and the rest follow clockwise: of four categories, the second
    // points right.
    const angle = (index / count) * 2 * Math.PI - Math.PI / 2;
    // Values beyond the scale stop at the middle or the outer web.
    const reach = radius * Math.min(Math.max(fraction, 0), 1);
    return { x: center.x + Math.cos(angle) * reach, y: center.y + Math.sin(angle) * reach };
  };
  const web = (fraction: number) => Array.from({ length: count }, (_, index) => at(index, fraction));
  for (const tick of ticksOf(scale)) {
    const fraction = fractionOf(tick, scale);
    if (axis?.gridlines) brush.polygon(web(fraction), { line: axis.gridlines });
    // Gridlines are painted above this check, so they remain when the axis is deleted or has no
    // labels.
    if (!axis || axis.deleted || axis.labels === 'none') continue;
    const place = at(0, fraction);
    brush.text(format(tick, axis.format), axis.font, { x: place.x - 5, y: place.y, align: 'right' });
  }
  if (axis && !axis.deleted) for (const corner of web(1)) brush.line(center, corner, axis.line);
  for (const [index, name] of names.entries()) {
    const corner = at(index, 1);
    // From -1 at the far left to 1 at the far right; names near the top and bottom are centred.
    const leans = (corner.x - center.x) / radius;
    const align = leans > 0.1 ? 'left' : leans < -0.1 ? 'right' : 'center';
    const y = corner.y + ((corner.y - center.y) / radius) * font.size * 0.8;
    brush.text(name, font, { x: corner.x + leans * 4, y, align });
  }
  for (const series of group.series) {
    // An empty value counts as the scale's minimum, so the outline keeps a corner for it.
    const points = series.values.map((value, index) => at(index, fractionOf(value ?? scale.min, scale)));
    const look = group.filledRadar ? looks.filled(group, series) : { line: looks.line(group, series) };
    // A single point makes no outline, but its marker is still painted.
    if (points.length > 1) brush.polygon(points, look);
    for (const [index, point] of points.entries()) {
      const marker = looks.marker(group, series, index);
      if (marker) paintMarker(brush, marker.marker, marker.look, point);
    }
  }
}
