// What a series, or one of its points, looks like: as stated, else in its automatic color.

import type { ChartGroup, ChartSeries, Marker, MarkLook } from '#charts/chart.ts';
import type { Outline } from '#drawing/model/paint.ts';
import { automaticColor } from './series-colors.ts';

type Colors = Parameters<typeof automaticColor>[2];

/** The looks of one chart's series; all of them share the row of colors. */
export class SeriesLooks {
  readonly #count: number;
  readonly #colors: Colors;

  constructor(groups: readonly ChartGroup[], colors: Colors) {
    this.#count = Math.max(...groups.flatMap(group => group.series.map(series => series.position + 1)), 1);
    this.#colors = colors;
  }

  #color(group: ChartGroup, { position, values }: ChartSeries, point?: number): string {
    return group.varied && point !== undefined
      ? automaticColor(point, values.length, this.#colors)
      : automaticColor(position, this.#count, this.#colors);
  }

  /** Of a bar, slice or area. */
  filled(group: ChartGroup, series: ChartSeries, point?: number): MarkLook {
    const own = point === undefined ? undefined : series.points[point]?.look;
    const color = this.#color(group, series, point);
    const fill = own?.fill ?? series.look.fill ?? { type: 'solid', color };
    const line = own?.line ?? series.look.line;
    return { fill, ...(line && { line }) };
  }

  /** Of the line through a series' points. */
  line(group: ChartGroup, series: ChartSeries): Outline {
    const color = this.#color(group, series);
    return { color, widthPt: 2.25, lineJoin: 'round', lineCap: 'rnd', ...series.look.line };
  }

  marker(
    group: ChartGroup,
    series: ChartSeries,
    point?: number,
  ): { marker: Marker; look: MarkLook } | undefined {
    const own = point === undefined ? undefined : series.points[point];
    const marker = own?.marker ?? series.marker;
    if (!marker) return undefined;
    const color = this.#color(group, series, point);
    const fill = marker.look.fill ?? own?.look?.fill ?? { type: 'solid', color };
    return { marker, look: { fill, line: marker.look.line ?? { color, widthPt: 0.75 } } };
  }
}
