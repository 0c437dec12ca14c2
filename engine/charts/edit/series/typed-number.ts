// A number that stands in no cell: it is typed into the series, and changes there.
import type { SeriesSource } from '#charts/data/series-source.ts';
import { typedText, typedValues } from '#charts/data/typed-values.ts';
import type { ChartEdit, NumberChange } from '#charts/edit/chart-edit.ts';

/** A multiple of what a pointer can tell; those of a tenth aren't exact. */
export const pulledNumber = (value: number, { by, step }: NumberChange): number =>
  Number((Math.round((value + by) / step) * step).toPrecision(12));

/** The edit as if all numbers of the series had been typed again, where it changes one of typed ones. */
export function inTypedSeries(sources: readonly SeriesSource[], edit: ChartEdit): ChartEdit {
  const { number, ...rest } = edit;
  const typed = sources[number?.series ?? -1]?.values;
  if (!number || typed === undefined || typed.startsWith('=')) return edit;
  const values = typedValues(typed).map(({ text }, point) =>
    point === number.point ? String(pulledNumber(Number(text), number)) : text,
  );
  const series = sources.map((source, from) => ({
    ...source,
    from,
    ...(from === number.series && { values: typedText(values, false) }),
  }));
  return { ...rest, series };
}
