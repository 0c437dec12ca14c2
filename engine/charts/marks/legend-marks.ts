// The legend with its keys.
import type { PlacedLegend } from '#charts/layout/legend.ts';
import type { SeriesKey } from '#charts/layout/legend-entries.ts';
import type { ChartLegend } from '#charts/model/chart.ts';
import type { ChartBrush } from '#charts/paint/brush.ts';
import type { Box } from '#types/scene.ts';
import { paintMarker } from './markers.ts';

export function paintLegend(legend: ChartLegend, placed: PlacedLegend, brush: ChartBrush): void {
  // Its own box is larger than its texts, and is what a person moves.
  brush.reserve('legend', placed.box);
  brush.within('legend', () => {
    brush.rect(placed.box, legend.look);
    if (placed.bar) brush.rect(placed.bar.box, { fill: placed.bar.fill });
    for (const { entry, text, x, y, textX } of placed.entries) {
      brush.within(`legend/entry:${entry.index}`, () => {
        const height = entry.font.size * 0.6;
        paintKey(brush, entry, { x, y, width: placed.keyWidth, height });
        brush.text(text, entry.font, { x: textX, y, align: 'left' });
      });
    }
  });
}

/** The largest marker that a key shows; those on the line may be larger. */
const largestMarker = 1.1;

/** `y` is the middle of the key, `height` that of a patch. */
export function paintKey(
  brush: ChartBrush,
  { fill, line, marker }: SeriesKey,
  { x, y, width, height }: Box,
): void {
  if (fill) {
    const { effects: _, ...plain } = fill;
    brush.rect({ x: x + (width - height) / 2, y: y - height / 2, width: height, height }, plain);
  }
  if (line) brush.line({ x, y }, { x: x + width, y }, line);
  if (!marker) return;
  const size = Math.min(marker.marker.size, height * largestMarker);
  paintMarker(brush, { ...marker.marker, size }, marker.look, { x: x + width / 2, y });
}
