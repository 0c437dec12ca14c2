// What a series, or one of its points, looks like: as stated, else in its automatic color.

import { type Chart, type ChartGroup, type ChartStyle, seriesColorName } from '#charts/model/chart.ts';
import type { MarkLook } from '#charts/model/looks.ts';
import type { ChartSeries, Marker } from '#charts/model/series.ts';
import type { Fill, Outline } from '#drawing/model/paint.ts';
import { automaticColor } from './series-colors.ts';

type Colors = Parameters<typeof automaticColor>[2];

/** The looks of one chart's series; all of them share the row of colors. */
export class SeriesLooks {
  readonly #count: number;
  readonly #colors: Colors;
  readonly #style: ChartStyle;

  constructor({ groups, style }: Pick<Chart, 'groups' | 'style'>, colors: Colors) {
    this.#style = style;
    this.#count = Math.max(...groups.flatMap(group => group.series.map(series => series.position + 1)), 1);
    this.#colors = colors;
  }

  #color(group: ChartGroup, { position, values }: ChartSeries, point?: number): string {
    return group.varied && point !== undefined
      ? automaticColor(this.#style.number, { position: point, count: values.length }, this.#colors)
      : automaticColor(this.#style.number, { position, count: this.#count }, this.#colors);
  }

  /** The style's fill in this color. */
  #automaticFill(color: string): Fill {
    const { fill } = this.#style;
    return fill ? withSeriesColor(fill, color) : { type: 'solid', color };
  }

  /** Of a bar, slice or area. */
  filled(group: ChartGroup, series: ChartSeries, point?: number): MarkLook {
    const own = point === undefined ? undefined : series.points[point]?.look;
    const color = this.#color(group, series, point);
    const fill = own?.fill ?? series.look.fill ?? this.#automaticFill(color);
    const line = own?.line ?? series.look.line;
    return { fill, ...(line && { line }) };
  }

  /** Of the line through a series' points. */
  line(group: ChartGroup, series: ChartSeries): Outline {
    const color = this.#color(group, series);
    return {
      color,
      widthPt: this.#style.seriesLinePt,
      lineJoin: 'round',
      lineCap: 'rnd',
      ...series.look.line,
    };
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
    const fill = marker.look.fill ?? own?.look?.fill ?? this.#automaticFill(color);
    return { marker, look: { fill, line: marker.look.line ?? { color, widthPt: 0.75 } } };
  }
}

/** Colors are texts at any depth of a fill. */
const withSeriesColor = (fill: Fill, color: string): Fill =>
  JSON.parse(JSON.stringify(fill).replaceAll(seriesColorName, color));
