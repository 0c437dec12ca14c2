// What a person can change of a chart, as one plain record: slides, Word pages and worksheets take the same.

import type { SeriesSource } from '#charts/data/series-source.ts';
import { type ChartFormName, chartFormNames } from '#charts/design/forms.ts';
import { mostPoints } from '#charts/read/chart-data.ts';
import { listOf, record } from '#core/checks/list-checks.ts';
import {
  booleanOrNull,
  type Check,
  isRecord,
  oneOf,
  optional,
  optionalString,
  requireBoolean,
  requireNonNegativeInteger,
  requireNumber,
  requirePositive,
  requireString,
  stringOrNull,
  wholeNumberFrom,
} from '#core/checks/value-checks.ts';
import type { ElementChanges } from './element-change.ts';
import { elementChecks } from './element-checks.ts';

/** The number in the cell behind a point. */
export interface NumberChange {
  /** Its place among all series. */
  readonly series: number;
  /** By the number in its name. */
  readonly point: number;
  readonly by: number;
  /** As fine as a pointer can tell; the number becomes a multiple of it. */
  readonly step: number;
}

/** Bars of a waterfall that are to tell what those before them come to. */
export interface SumsChange {
  /** As in `NumberChange`. */
  readonly series: number;
  readonly points: readonly number[];
}

/** What an edit does to the cells behind a chart. */
export type CellsChange = Pick<ChartEdit, 'number' | 'sums'>;

const drawnForms = [
  'textBox',
  'rect',
  'roundRect',
  'ellipse',
  'callout',
  'blockArrow',
  'line',
  'arrow',
] as const;
export type DrawnForm = (typeof drawnForms)[number];

/** Field by field in this order; a chart of which one can't be changed stays as it was. */
export interface ChartEdit {
  readonly number?: NumberChange;
  /** The cells of these bars get formulas. */
  readonly sums?: SumsChange;
  /** The workbook that the chart is linked to, as it is now, in Base64; null breaks the link. */
  readonly link?: string | null;
  /** The address of another workbook, which `link` holds: the chart is linked to that from now on. */
  readonly linkSource?: string;
  /** A linked chart takes over what its file holds whenever its document is opened. */
  readonly updatesItself?: boolean;
  /** Shows what the chart's own cells hold, where another program changed them. */
  readonly refresh?: true;
  /** All series become this kind. */
  readonly form?: ChartFormName;
  /** Shows these cells as a new chart would: "=Sheet1!$A$1:$D$5". */
  readonly range?: string;
  /** These series in this order, and no others. */
  readonly series?: readonly SeriesSource[];
  /** Other cells that the chart names, such as those of labels and of hidden series: where they were, and where they are. */
  readonly moved?: readonly (readonly [was: string, is: string])[];
  /** Hidden series whose single points have other numbers now; `from` counts them behind those that show. */
  readonly hidden?: readonly SeriesSource[];
  /** Exchanges series and categories. */
  readonly switched?: true;
  readonly layout?: number;
  /** The colors of the series, from the first on, and over again. */
  readonly colors?: readonly string[];
  /** These series, by the numbers in their names, and their points lose the looks of their own. */
  readonly reset?: readonly number[];
  /** This element gets the look that the chart's style has for it, where it came with one. */
  readonly styled?: string;
  readonly blanks?: 'gap' | 'zero' | 'span';
  readonly showsHidden?: boolean;
  /** Cells that hold #N/A count as blank; else lines go on over them. */
  readonly naIsBlank?: boolean;
  /** Hides a series, by its place's number, or shows it again. */
  readonly filter?: { readonly series: number; readonly shows: boolean };
  /** Draws a shape on the chart; it is changed as the element `drawing:#`. */
  readonly draw?: DrawnForm;
  readonly elements?: ElementChanges;
}

const flag = optional(booleanOrNull);

const elements: Check = (errors, value, path) => {
  if (!isRecord(value)) {
    errors.push(`${path} must be an object`);
    return;
  }
  for (const [name, change] of Object.entries(value)) {
    if (change === null) continue;
    if (isRecord(change)) record(elementChecks)(errors, change, `${path}.${name}`);
    else errors.push(`${path}.${name} must be an object or null`);
  }
};

export const seriesSource: Check = record({
  from: optional(requireNonNegativeInteger),
  name: optionalString,
  categories: optionalString,
  values: requireString,
  sizes: optionalString,
  points: optional(listOf(listOf(wholeNumberFrom(-mostPoints, mostPoints)))),
});

/** The checks of an edit from outside, field by field. */
export const chartEditChecks: Readonly<Record<keyof ChartEdit, Check>> = {
  link: stringOrNull,
  linkSource: optionalString,
  updatesItself: optional(requireBoolean),
  refresh: optional(requireBoolean),
  number: optional(
    record({
      series: requireNonNegativeInteger,
      point: requireNonNegativeInteger,
      by: requireNumber,
      step: requirePositive,
    }),
  ),
  sums: optional(record({ series: requireNonNegativeInteger, points: listOf(requireNonNegativeInteger) })),
  form: optional(oneOf(...chartFormNames)),
  range: optionalString,
  series: optional(listOf(seriesSource)),
  moved: optional(listOf(listOf(requireString))),
  hidden: optional(listOf(seriesSource)),
  switched: flag,
  layout: optional(requireNonNegativeInteger),
  colors: optional(listOf(requireString)),
  reset: optional(listOf(requireNonNegativeInteger)),
  styled: optionalString,
  blanks: optional(oneOf('gap', 'zero', 'span')),
  showsHidden: flag,
  naIsBlank: flag,
  filter: optional(record({ series: requireNonNegativeInteger, shows: requireBoolean })),
  draw: optional(oneOf(...drawnForms)),
  elements: optional(elements),
};
