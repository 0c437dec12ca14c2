// What a series, or one of its points, looks like: as stated, else in its automatic color.
import { type Chart, type ChartGroup, type ChartStyle, seriesColorName } from '#charts/model/chart.ts';
import type { MarkLook } from '#charts/model/looks.ts';
import { type ChartSeries, type Marker, numberOfPoint } from '#charts/model/series.ts';
import type { Effects } from '#drawing/model/effects.ts';
import type { Fill, Outline } from '#drawing/model/paint.ts';
import { automaticColor } from './series-colors.ts';

type Colors = Parameters<typeof automaticColor>[2];

/** The looks of one chart's series; all of them share the row of colors. */
export class SeriesLooks {
  readonly #count: number;
  readonly #colors: Colors;
  readonly #style: ChartStyle;
  /** Most points look like the others of their series. */
  readonly #usual = new Map<ChartSeries, MarkLook>();

  constructor({ groups, style }: Pick<Chart, 'groups' | 'style'>, colors: Colors) {
    this.#style = style;
    this.#count = Math.max(...groups.flatMap(group => group.series.map(series => series.position + 1)), 1);
    this.#colors = colors;
  }

  #color(group: ChartGroup, series: ChartSeries, point?: number): string {
    if (!group.varied || point === undefined) return this.colorAt(series.position, this.#count);
    const last = numberOfPoint(series, series.values.length - 1);
    return this.colorAt(numberOfPoint(series, point), last + 1);
  }

  /** The automatic color at a place in a row of so many. */
  colorAt(position: number, count: number): string {
    const { number, palette } = this.#style;
    return palette?.[position % palette.length] ?? automaticColor(number, { position, count }, this.#colors);
  }

  /** The automatic look of what has such a color. */
  lookAt(position: number, count: number): MarkLook {
    return this.#over(undefined, {}, this.colorAt(position, count));
  }

  /** The style's fill in this color. */
  #automaticFill(color: string): Fill {
    const { fill } = this.#style;
    return fill ? withSeriesColor(fill, color) : { type: 'solid', color };
  }

  /** Of a bar, slice or area. */
  filled(group: ChartGroup, series: ChartSeries, point?: number): MarkLook {
    const own = point === undefined ? undefined : series.points[point];
    const isBelow = point !== undefined && (series.values[point] ?? 0) < 0;
    const inverts = own?.inverts ?? series.inverted !== undefined;
    if (isBelow && inverts && !own?.look?.fill)
      return series.inverted ?? { ...series.look, fill: { type: 'solid', color: '#FFFFFF' } };
    if (own?.look || (group.varied && point !== undefined)) {
      return this.#over(own?.look, series.look, this.#color(group, series, point));
    }
    let usual = this.#usual.get(series);
    if (!usual)
      this.#usual.set(series, (usual = this.#over(undefined, series.look, this.#color(group, series))));
    return usual;
  }

  #over(own: MarkLook | undefined, { fill, line, effects }: MarkLook, color: string): MarkLook {
    const outline = own?.line ?? line ?? this.#style.line;
    const shown = effectsOver(own, effects ?? this.#style.effects);
    return {
      fill: own?.fill ?? fill ?? this.#automaticFill(color),
      ...(outline && { line: withSeriesColor(outline, color) }),
      ...(shown && { effects: shown }),
    };
  }

  /** Of the line through a series' points, or of its piece that ends at one of them. */
  line(group: ChartGroup, series: ChartSeries, point?: number): Outline {
    return {
      color: this.#color(group, series),
      widthPt: this.#style.seriesLinePt,
      lineJoin: 'round',
      lineCap: 'rnd',
      ...series.look.line,
      ...(point !== undefined && series.points[point]?.look?.line),
    };
  }

  marker(
    group: ChartGroup,
    series: ChartSeries,
    point?: number,
  ): { marker: Marker; look: MarkLook } | undefined {
    const own = point === undefined ? undefined : series.points[point];
    const marker = own?.marker === undefined ? series.marker : own.marker;
    if (!marker) return undefined;
    const { fill, line, effects } = marker.look;
    const color = this.#color(group, series, point);
    const shown = fill ?? own?.look?.fill ?? this.#automaticFill(color);
    return {
      marker,
      look: { fill: shown, line: { color, widthPt: 0.75, ...line }, ...(effects && { effects }) },
    };
  }
}

/** A point that only has raised edges keeps the shadow of its series, and the other way round. */
function effectsOver(own: MarkLook | undefined, usual: Effects | undefined): Effects | undefined {
  if (!own?.effects) return usual;
  const names = Object.keys(own.effects);
  const isEdge = names.length === 1 && own.effects.bevel !== undefined;
  const edges = usual?.bevel && !own.threeD ? { bevel: usual.bevel } : {};
  return { ...(isEdge ? usual : edges), ...own.effects };
}

/** Colors are texts at any depth of a fill or line. */
function withSeriesColor<Look extends Fill | Outline>(look: Look, color: string): Look {
  const text = JSON.stringify(look);
  return text.includes(seriesColorName) ? JSON.parse(text.replaceAll(seriesColorName, color)) : look;
}
