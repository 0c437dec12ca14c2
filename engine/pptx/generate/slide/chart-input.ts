// Charts as a script gives them: series with their values, as the edits that put them on a slide.
import type { DataTable } from '#charts/create/default-data.ts';
import type { LengthUnit, PptxEditOperation } from '#pptx/edit/batch/operation.ts';
import { resolveColor } from '#pptx/generate/markup/paint.ts';
import { checkOptions, type FrameOptions, frameKeys } from './options.ts';

export interface ChartSeries {
  readonly name?: string;
  /** Of the first series they count for all. */
  readonly labels?: readonly (string | number)[];
  readonly values: readonly (number | null)[];
  readonly color?: string;
}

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
  readonly unit: LengthUnit;
}

export function chartOperations(
  slideIndex: number,
  form: string,
  series: readonly ChartSeries[],
  options: ChartOptions,
  { box, id, unit }: ChartPlace,
): PptxEditOperation[] {
  checkOptions('addChart', options, ['name', 'title', 'legend', 'colors', 'elements', ...frameKeys]);
  if (!Array.isArray(series) || !series.every(each => Array.isArray(each?.values)))
    throw new Error('addChart takes a list of series: [{ name: "Sales", labels: ["Q1"], values: [4] }].');
  if (series.length === 0) throw new Error('Chart needs at least one series');
  const { title, legend, name = title || 'Chart', elements } = options;
  const colors = options.colors ?? (series.every(each => each.color) ? series.map(each => each.color!) : []);
  const chart = { form, name, ...box, data: dataTable(series) };
  const change = {
    ...(colors.length > 0 && { colors: colors.map(chartColor) }),
    elements: {
      title: title ? { text: title } : null,
      ...(legend === false && { legend: null }),
      ...(legend !== undefined &&
        legend !== false && { legend: { position: legend === true ? 'b' : legend } }),
      ...elements,
    },
  };
  const common = { slideIndex, frameId: id, unit } as const;
  return [
    { type: 'chart.insert', ...common, chart },
    { type: 'chart.data', ...common, change },
  ];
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
    ['', ...series.map(({ name }, index) => name ?? `Series ${index + 1}`)],
    ...Array.from({ length }, (_, row) => [
      labels[row] ?? row + 1,
      ...series.map(({ values }) => values[row] ?? null),
    ]),
  ];
}
