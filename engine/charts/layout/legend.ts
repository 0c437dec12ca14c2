// The legend: a key and a name for each series, or for each point of a chart whose points have colors of their own.

import { paintMarker } from '#charts/marks/markers.ts';
import type { Chart, ChartGroup, ChartLegend } from '#charts/model/chart.ts';
import type { MarkLook } from '#charts/model/looks.ts';
import type { Marker } from '#charts/model/series.ts';
import { type ChartBrush, lineStep, wrapped } from '#charts/paint/brush.ts';
import type { SeriesLooks } from '#charts/styles/series-look.ts';
import type { Outline } from '#drawing/model/paint.ts';
import type { Box } from '#types/scene.ts';

export interface LegendEntry {
  readonly text: string;
  readonly fill?: MarkLook;
  readonly line?: Outline;
  readonly marker?: { readonly marker: Marker; readonly look: MarkLook };
}

const lineKinds = new Set(['line', 'scatter', 'radar']);

export function legendEntries({ groups, legend }: Chart, looks: SeriesLooks): LegendEntry[] {
  const entries = groups.flatMap(group => {
    const [first] = group.series;
    if (group.varied && first) {
      return first.values.map((_, point) => ({
        text: first.categories[point] ?? String(point + 1),
        fill: looks.filled(group, first, point),
      }));
    }
    // Stacks stand in the order in which the eye meets them.
    const series = turnsAround(group, legend) ? group.series.toReversed() : group.series;
    return series.map((each): LegendEntry => {
      if (!lineKinds.has(group.kind) || group.filledRadar) {
        return { text: each.name, fill: looks.filled(group, each) };
      }
      const marker = looks.marker(group, each);
      return { text: each.name, line: looks.line(group, each), ...(marker && { marker }) };
    });
  });
  return entries.filter((_, index) => !legend?.hidden.includes(index));
}

const turnsAround = ({ kind, grouping, level }: ChartGroup, legend: ChartLegend | undefined) =>
  (legend?.position === 'r' || legend?.position === 'l') &&
  ((kind === 'bar' && !level && grouping !== 'clustered') ||
    (kind === 'bar' && level && grouping === 'clustered'));

export interface PlacedLegend {
  readonly box: Box;
  paint(brush: ChartBrush): void;
}

const gap = 4;

/** Lines need some length to be told apart, markers alone and patches don't. */
function widestKey(entries: readonly LegendEntry[], size: number): number {
  if (entries.some(({ line }) => line && !line.none)) return size * 1.6;
  return size * 0.6;
}

/** Beside the plot in one column, above and below it in as few rows as its entries take. */
export function placeLegend(
  legend: ChartLegend,
  entries: readonly LegendEntry[],
  room: Box,
  chart: Box,
  brush: ChartBrush,
): PlacedLegend | undefined {
  if (entries.length === 0) return undefined;
  const { font, position, place } = legend;
  const { size } = font;
  const isUpright = position === 'r' || position === 'l' || position === 'tr';
  const keyWidth = widestKey(entries, size);
  const widest = (isUpright ? chart.width * 0.4 : chart.width * 0.9) - keyWidth - 3 * gap;
  const texts = entries.map(({ text }) => wrapped(text, widest, each => brush.widthOf(each, font)));
  const entryWidth =
    Math.min(Math.max(...texts.map(text => brush.widthOf(text, font))), widest) + keyWidth + 3 * gap;
  const stated = place && !place.isOffset && place.w ? place.w * chart.width : undefined;
  const across = stated ?? (isUpright ? entryWidth : room.width - 2 * gap);
  const columns = Math.min(Math.max(Math.floor((across + 1) / entryWidth), 1), entries.length);
  const lines = Math.max(...texts.map(text => text.split('\n').length));
  const wanted = size * (lineStep * lines + 0.25);
  const rows = Math.ceil(entries.length / columns);
  const height = stated && place?.h ? place.h * chart.height : Math.min(rows * wanted + gap, room.height);
  const width = stated ?? columns * entryWidth;
  const middle = { x: room.x + (room.width - width) / 2, y: room.y + (room.height - height) / 2 };
  const automatic = {
    r: { x: room.x + room.width - width, y: middle.y },
    tr: { x: room.x + room.width - width, y: room.y },
    l: { x: room.x, y: middle.y },
    t: { x: middle.x, y: room.y },
    b: { x: middle.x, y: room.y + room.height - height },
  }[position];
  const corner = placedAt(automatic, place, chart);
  const box = {
    x: inside(corner.x, chart.x, chart.x + chart.width - width),
    y: inside(corner.y, chart.y, chart.y + chart.height - height),
    width,
    height,
  };
  const rowHeight = (height - gap) / rows;
  return {
    box,
    paint: () => {
      brush.rect(box, legend.look);
      for (const [index, entry] of entries.entries()) {
        const x = box.x + gap + (index % columns) * (width / columns);
        const y = box.y + gap / 2 + (Math.floor(index / columns) + 0.5) * rowHeight;
        if (y + size / 2 > box.y + box.height + 1) return;
        paintKey(brush, entry, { x, y, width: keyWidth, height: size * 0.6 });
        brush.text(texts[index], font, { x: x + keyWidth + gap, y, align: 'left' });
      }
    },
  };
}

/** A legend that was moved beyond its chart stays at the edge. */
const inside = (value: number, least: number, most: number) => Math.max(Math.min(value, most), least);

/** `y` is the middle of the key. */
function paintKey(
  brush: ChartBrush,
  { fill, line, marker }: LegendEntry,
  { x, y, width, height }: Box,
): void {
  if (fill) brush.rect({ x: x + width - height, y: y - height / 2, width: height, height }, fill);
  if (line) brush.line({ x, y }, { x: x + width, y }, line);
  if (marker) paintMarker(brush, marker.marker, marker.look, { x: x + width / 2, y });
}

/** Where the person put it, else the automatic corner. */
export function placedAt(
  automatic: { readonly x: number; readonly y: number },
  place: ChartLegend['place'],
  chart: Box,
): { readonly x: number; readonly y: number } {
  const origin = place?.isOffset ? automatic : chart;
  return {
    x: place?.x === undefined ? automatic.x : origin.x + place.x * chart.width,
    y: place?.y === undefined ? automatic.y : origin.y + place.y * chart.height,
  };
}
