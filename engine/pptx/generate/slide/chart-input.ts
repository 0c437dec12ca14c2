// Charts as a script gives them: series with their values, as the edits that put them on a slide.
import { type DataCell, type DataTable, dataSheet } from '#charts/create/default-data.ts';
import { areaText } from '#charts/data/area.ts';
import type { SeriesSource } from '#charts/data/series-source.ts';
import type { LengthUnit, PptxEditOperation } from '#pptx/edit/batch/operation.ts';
import { resolveColor } from '#pptx/generate/markup/paint.ts';
import { checkedOptions, type FrameOptions, frameKeys } from './options.ts';

export interface ChartSeries {
  readonly name?: string;
  /** Of the first series they count for all. */
  readonly labels?: readonly (string | number)[];
  readonly values: readonly (number | null)[];
  /** Where the points of scatter and bubble charts lie across, and how large bubbles are. */
  readonly xValues?: readonly (number | null)[];
  readonly sizes?: readonly (number | null)[];
  readonly color?: string;
}

const seriesKeys = ['name', 'labels', 'values', 'xValues', 'sizes', 'color'];

export interface ChartOptions extends FrameOptions {
  readonly name?: string;
  readonly title?: string;
  /** `r`, `l`, `t`, `b`; without one several series have it below. */
  readonly legend?: boolean | string;
  /** Of the series or slices, from the first on. */
  readonly colors?: readonly string[];
  /** What else is to be said of its elements, as `chart.data` takes it. */
  readonly elements?: Readonly<Record<string, object | null>>;
}

interface ChartPlace {
  readonly box: object;
  readonly id: string;
  /** Of the box; points when absent. */
  readonly unit?: LengthUnit;
}

export function chartOperations(
  slideIndex: number,
  form: string,
  given: readonly ChartSeries[],
  options: ChartOptions,
  { box, id, unit }: ChartPlace,
): PptxEditOperation[] {
  checkedOptions('addChart', options, ['name', 'title', 'legend', 'colors', 'elements', ...frameKeys]);
  if (!Array.isArray(given) || !given.every(each => Array.isArray(each?.values)))
    throw new Error('addChart takes a list of series: [{ name: "Sales", labels: ["Q1"], values: [4] }].');
  if (given.length === 0) throw new Error('Chart needs at least one series');
  for (const each of given) checkedOptions('A series', each, seriesKeys);
  const series = given.map(each => ({ ...each, values: Array.from(each.values, chartNumber) }));
  const { title, legend, name = title || 'Chart', elements } = options;
  const isPlaced = /^(?:scatter|bubble)/.test(form);
  const { data, sources } = isPlaced
    ? placedData(series, form === 'bubble')
    : { data: dataTable(series), sources: undefined };
  const chart = { form, name, ...box, data, ...(sources && { series: sources }) };
  const colors = colorsOf(series, options.colors);
  const change = {
    ...(colors && { colors: colors.map(chartColor) }),
    elements: {
      title: title ? { text: title } : null,
      ...(legend === false && { legend: null }),
      ...(legend !== undefined &&
        legend !== false && { legend: { position: legend === true ? 'b' : legend } }),
      ...elements,
    },
  };
  const common = { slideIndex, frameId: id, ...(unit && { unit }) } as const;
  return [
    { type: 'chart.insert', ...common, chart },
    { type: 'chart.data', ...common, change },
  ];
}

const themeAccents = 6;

/** A series' own color goes before that of the list; nothing where neither names any. */
function colorsOf(
  series: readonly ChartSeries[],
  listed: readonly string[] = [],
): readonly string[] | undefined {
  if (!series.some(({ color }) => color)) return listed.length > 0 ? listed : undefined;
  return series.map(
    ({ color }, index) => color ?? listed[index % listed.length] ?? `accent${(index % themeAccents) + 1}`,
  );
}

function chartColor(color: string): string {
  const resolved = resolveColor(color);
  return resolved.kind === 'scheme' ? `theme:${resolved.value}` : `#${resolved.hex}`;
}

/** As the chart's workbook holds it: names in the first row, labels in the first column. */
function dataTable(series: readonly ChartSeries[]): DataTable {
  const labels = series.find(each => each.labels)?.labels ?? [];
  const length = Math.max(labels.length, ...series.map(({ values }) => values.length));
  return [
    ['', ...series.map(nameOf)],
    ...Array.from({ length }, (_, row) => [
      labels[row] ?? row + 1,
      ...series.map(({ values }) => values[row] ?? null),
    ]),
  ];
}

const nameOf = ({ name }: ChartSeries, index: number) => name ?? `Series ${index + 1}`;

const thousands = /^-?\d{1,3}(?:,\d{3})+(?:\.\d+)?$/;

/** Nothing for a gap. Numbers may be written as text. */
export function chartNumber(value: unknown): number | null {
  const text = String(value ?? '').trim();
  if (text === '') return null;
  const number = Number(thousands.test(text) ? text.replaceAll(',', '') : text);
  if (typeof value === 'boolean' || !Number.isFinite(number))
    throw new Error(`The chart’s value “${text}” is no number: write 1200.5, or null for a gap.`);
  return number;
}

/** Labels may be numbers that are written as text. */
const placeOf = (value: DataCell | undefined) =>
  typeof value === 'string' && value.trim() !== '' && Number.isFinite(Number(value)) ? Number(value) : value;

/** Points that lie by numbers in both directions: each series has columns of its own for them, and for its sizes. */
function placedData(series: readonly ChartSeries[], hasSizes: boolean) {
  const shared = series.find(each => each.xValues ?? each.labels);
  const columns = series.flatMap((each, index): (readonly DataCell[])[] => {
    const { xValues = each.labels ?? shared?.xValues ?? shared?.labels, values, sizes } = each;
    return [
      ['X', ...values.map((_, at) => placeOf(xValues?.[at]) ?? at + 1)],
      [nameOf(each, index), ...values],
      ...(hasSizes ? [['Size', ...values.map((_, at) => sizes?.[at] ?? 1)]] : []),
    ];
  });
  const data = Array.from({ length: Math.max(...columns.map(column => column.length)) }, (_, row) =>
    columns.map(column => column[row] ?? null),
  );
  const sources = series.map(({ values }, index): SeriesSource => {
    const first = index * (hasSizes ? 3 : 2);
    const cells = (at: number, top = 2, bottom = values.length + 1) =>
      `=${areaText({ sheet: dataSheet(), top, bottom, left: at + 1, right: at + 1 })}`;
    return {
      name: cells(first + 1, 1, 1),
      categories: cells(first),
      values: cells(first + 1),
      ...(hasSizes && { sizes: cells(first + 2) }),
    };
  });
  return { data, sources };
}
