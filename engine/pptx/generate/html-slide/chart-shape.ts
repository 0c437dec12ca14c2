// Charts of a slide that is written as HTML: an element that says in JSON what it shows.
import { normalizeColor } from '#pptx/generate/css/declarations.ts';
import type { HtmlElement } from '#pptx/generate/css/html-tree.ts';
import type { ChartOptions, ChartSeries } from '#pptx/generate/slide/chart-input.ts';
import type { PlacedShape } from './html-shapes.ts';

export interface ChartShape extends PlacedShape {
  readonly kind: 'chart';
  readonly form: string;
  readonly series: readonly ChartSeries[];
  readonly options: ChartOptions;
}

interface ChartAttribute {
  readonly type?: unknown;
  readonly kind?: unknown;
  readonly title?: unknown;
  readonly labels?: unknown;
  readonly series?: unknown;
}

function parseJsonAttribute(text: string | undefined): ChartAttribute | undefined {
  try {
    const value: unknown = JSON.parse(text ?? '');
    return typeof value === 'object' && value !== null && !Array.isArray(value) ? value : undefined;
  } catch {
    return undefined;
  }
}

const listOf = (value: unknown): readonly unknown[] => (Array.isArray(value) ? value : []);
const numberOf = (value: unknown) =>
  value === null || value === '' || typeof value === 'boolean' ? Number.NaN : Number(value);

/** Nothing for an element whose JSON can't be read, or that has no numbers. */
export function chartShapeFromElement({ attrs }: HtmlElement, place: PlacedShape): ChartShape | undefined {
  const said = parseJsonAttribute(attrs['data-pptx-chart']);
  if (!said) return undefined;
  const given = listOf(said.series).map(each => {
    const { name, values, color } = (each ?? {}) as Record<string, unknown>;
    return {
      name: name === undefined ? 'Series' : String(name),
      values: listOf(values).map(numberOf),
      color: typeof color === 'string' ? normalizeColor(color) : null,
    };
  });
  const series = given.filter(({ values }) => values.some(Number.isFinite));
  if (series.length === 0) return undefined;
  const length = Math.max(...series.map(({ values }) => values.length));
  // A place without a number in one series has none in the others, or they would stand at the wrong names.
  const kept = Array.from({ length }, (_, index) => index).filter(index =>
    series.every(({ values }) => Number.isFinite(values[index])),
  );
  const labels = listOf(said.labels).map(String);
  const title = said.title === undefined ? '' : String(said.title);
  return {
    kind: 'chart',
    ...place,
    form: String(said.type ?? said.kind ?? 'column'),
    series: series.map(({ name, values, color }) => ({
      name,
      values: kept.map(index => values[index]!),
      ...(labels.length > 0 && { labels: kept.map(index => labels[index] ?? '') }),
      ...(color && { color }),
    })),
    options: {
      name: title || 'HTML chart',
      ...(title && { title }),
      legend: series.length > 1 ? 'b' : false,
    },
  };
}
