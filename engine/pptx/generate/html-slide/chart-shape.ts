// Charts of a slide that is written as HTML: an element that says in JSON what it shows.

import { normalizeColor } from '#pptx/generate/css/colors.ts';
import type { HtmlElement } from '#pptx/generate/css/html-tree.ts';
import { type ChartOptions, type ChartSeries, chartNumber } from '#pptx/generate/slide/chart-input.ts';
import type { PlacedShape } from './placed-shape.ts';

/**
 * The form is the author's own word, or “column” when there is none. Whoever draws the chart reads
 * it from here, not from the options.
 */
export interface ChartShape extends PlacedShape {
  readonly kind: 'chart';
  readonly form: string;
  readonly series: readonly ChartSeries[];
  readonly options: ChartOptions;
}

/**
 * All unknown, since an author wrote the JSON: each field is checked or turned into text where it
 * is read.
 */
interface ChartAttribute {
  readonly type?: unknown;
  readonly kind?: unknown;
  readonly title?: unknown;
  readonly labels?: unknown;
  readonly series?: unknown;
}

/**
 * A missing attribute becomes an empty text, which fails to parse just as broken JSON does. An
 * array or null parses but is no object, so it falls through to the same error.
 */
function parseJsonAttribute(text: string | undefined): ChartAttribute {
  try {
    const value: unknown = JSON.parse(text ?? '');
    if (typeof value === 'object' && value !== null && !Array.isArray(value)) return value;
  } catch {
    // Told below.
  }
  throw new Error(
    `The chart’s JSON can’t be read. Write data-pptx-chart='{"labels":["Q1"],"series":[{"name":"Sales","values":[4]}]}'.`,
  );
}

/**
 * Anything but an array counts as empty. A chart without series thus gets as far as the error
 * about missing numbers, which shows how to write them.
 */
const listOf = (value: unknown): readonly unknown[] => (Array.isArray(value) ? value : []);

export function chartShapeFromElement({ attrs }: HtmlElement, place: PlacedShape): ChartShape {
  const said = parseJsonAttribute(attrs['data-pptx-chart']);
  const series = listOf(said.series).map(each => {
    // An entry that is null becomes an empty object here, as destructuring null would throw.
    const { name, values, xValues, sizes, color } = (each ?? {}) as Record<string, unknown>;
    return {
      name: name === undefined ? 'Series' : String(name),
      values: listOf(values).map(chartNumber),
      ...(Array.isArray(xValues) && { xValues: xValues.map(chartNumber) }),
      ...(Array.isArray(sizes) && { sizes: sizes.map(chartNumber) }),
      color: typeof color === 'string' ? normalizeColor(color) : null,
    };
  });
  // One number in any series is enough; a series without numbers beside it stays.
  if (!series.some(({ values }) => values.some(value => value !== null)))
    throw new Error('The chart has no numbers: give it "series":[{"name":"Sales","values":[4,5]}].');
  const labels = listOf(said.labels).map(String);
  const title = said.title === undefined ? '' : String(said.title);
  const form = String(said.type ?? said.kind ?? 'column');
  // Its slices have no axis that names them.
  const isRound = /^(?:pie|doughnut)/i.test(form);
  // The labels are the chart's in the JSON but go to each series here. The legend stands at the
  // bottom for two series or more and for round forms; a single column series has none. An empty
  // title is left out, and the name then falls back to “HTML chart”.
  return {
    kind: 'chart',
    ...place,
    form,
    series: series.map(({ color, ...each }) => ({
      ...each,
      ...(labels.length > 0 && { labels }),
      ...(color && { color }),
    })),
    options: {
      name: title || 'HTML chart',
      ...(title && { title }),
      legend: isRound || series.length > 1 ? 'b' : false,
      ...(isRound && { elements: { 'series:0/labels': { showPercent: true } } }),
    },
  };
}
