// What a person can change of a chart, as one plain record: slides, Word pages and worksheets take the same.

import type { SeriesSource } from '#charts/data/series-source.ts';
import { type AxisType, axisTypes } from '#charts/design/date-axes.ts';
import { type ChartFormName, chartFormNames } from '#charts/design/forms.ts';
import { type ClassicFormName, classicFormNames } from '#charts/design/kinds.ts';
import {
  type MapArea,
  type MapProjection,
  mapAreas,
  mapProjections,
  type RegionNames,
  regionNames,
} from '#charts/model/map.ts';
import type { ElementName } from '#charts/model/places.ts';
import { listOf, record } from '#core/checks/list-checks.ts';
import {
  booleanOrNull,
  type Check,
  isRecord,
  numberOrNull,
  numberRange,
  oneOf,
  optional,
  optionalString,
  orNull,
  requireBoolean,
  requireNonNegativeInteger,
  requireNumber,
  requirePositive,
  requireString,
  stringOrNull,
} from '#core/checks/value-checks.ts';
import type { FormatChange } from '#shapes/format/object-format.ts';
import { formatChecks } from '#shapes/format/write-format.ts';

/** What an element has in common with other drawn objects: fill, line and effects. */
export const lookKeys = [
  'fill',
  'outline',
  'shadow',
  'innerShadow',
  'glow',
  'softEdgeRadiusPt',
  // Of a picture that fills the element
  'imageOpacity',
  'imageLuminance',
  'imageRecolor',
] as const satisfies readonly (keyof FormatChange)[];

export type ElementLook = Pick<FormatChange, (typeof lookKeys)[number]>;

/** Letters; null goes back to what is inherited. */
export interface ElementFont {
  readonly fontName?: string | null;
  /** Points. */
  readonly fontSize?: number | null;
  readonly bold?: boolean | null;
  readonly italic?: boolean | null;
  readonly underline?: boolean | null;
  readonly color?: string | null;
}

export interface ElementPlace {
  readonly x?: number;
  readonly y?: number;
  readonly w?: number;
  readonly h?: number;
}

/** Either a width or a number of steps; null for what fits the numbers. */
export interface BinChange {
  readonly width?: number | null;
  readonly count?: number | null;
  /** Everything below, or above, is counted together. */
  readonly underflow?: number | null;
  readonly overflow?: number | null;
}

/**
 * What can be said of one element. A field that is missing stays as it is, null takes away what is stated. Which elements
 * have a field is told where it is written; others refuse it.
 */
export interface ElementChange extends ElementLook {
  readonly font?: ElementFont;
  /** Of titles and single labels; null for the text that belongs there. Titles take "=Sheet1!A1" for that of a cell. */
  readonly text?: string | null;
  /** As fractions of the chart, of a label from where it would stand; null for the automatic place. */
  readonly place?: ElementPlace | null;
  /** Of titles and the legend: whether it lies over the plot. */
  readonly overlay?: boolean;
  /** Of the legend: `r`, `l`, `t`, `b` or `tr`; of labels: `ctr`, `inEnd`, `outEnd`, `t` … */
  readonly position?: string | null;
  /** Degrees, of names beside an axis and of titles. */
  readonly rotation?: number | null;

  // Axes
  readonly min?: number | null;
  readonly max?: number | null;
  readonly majorUnit?: number | null;
  readonly minorUnit?: number | null;
  readonly logBase?: number | null;
  readonly reversed?: boolean;
  /** The axis shows nothing, but still counts. */
  readonly hidden?: boolean;
  readonly numberFormat?: string | null;
  readonly labels?: 'nextTo' | 'high' | 'low' | 'none';
  readonly majorTicks?: 'none' | 'in' | 'out' | 'cross';
  readonly minorTicks?: 'none' | 'in' | 'out' | 'cross';
  readonly displayUnits?: string | null;
  /** Of an axis for categories: dates stand at their true distances, names one beside the other. */
  readonly axisType?: AxisType;
  /** Where the other axis crosses this one: `autoZero`, `min`, `max` or a number. */
  readonly crossing?: 'autoZero' | 'min' | 'max' | number;

  // The plot of solid charts
  /** How steeply one looks down on it, and how far it is turned; in degrees. */
  readonly tilt?: number;
  readonly turn?: number;
  /** Of the view, in degrees; without it, parallel lines stay parallel. */
  readonly perspective?: number;
  readonly isOblique?: boolean;
  /** In percent of the width. */
  readonly depth?: number;

  // Series and points
  /** The kind of this series alone. */
  readonly form?: ClassicFormName;
  readonly secondAxis?: boolean;
  readonly smooth?: boolean;
  readonly marker?: string | null;
  readonly markerSize?: number | null;
  readonly explosion?: number | null;
  /** What is below zero has another color: white, unless one is named. */
  readonly invertsNegative?: boolean;
  readonly negativeColor?: string;
  /** In percent of a bar; of all series of the group. */
  readonly gapWidth?: number;
  readonly overlap?: number;
  readonly firstSliceAngle?: number;
  readonly holeSize?: number;

  // Series and points of the younger kinds
  /** Lines from bar to bar of a waterfall. */
  readonly connectorLines?: boolean;
  /** The bar tells what those before it add up to. */
  readonly isTotal?: boolean;
  /** The steps in which a histogram counts. */
  readonly bins?: BinChange;
  readonly quartiles?: 'inclusive' | 'exclusive';
  readonly meanLine?: boolean;
  readonly meanMarkers?: boolean;
  readonly outliers?: boolean;
  readonly innerPoints?: boolean;
  readonly branchNames?: 'none' | 'overlapping' | 'banner';
  // Of maps
  readonly projection?: MapProjection;
  readonly mapArea?: MapArea;
  readonly regionNames?: RegionNames;
  /** Of the least number and the largest, or of one between them, too; null for the usual color. */
  readonly mapColors?: readonly (string | null)[];

  // Labels
  readonly showValue?: boolean;
  readonly showCategory?: boolean;
  readonly showSeries?: boolean;
  readonly showPercent?: boolean;
  readonly showKey?: boolean;
  /** A box with a tip that leads to the point. */
  readonly isCallout?: boolean;
  readonly separator?: string | null;

  // Trendlines and error bars
  readonly trend?: 'linear' | 'exp' | 'log' | 'poly' | 'power' | 'movingAvg';
  readonly order?: number;
  readonly period?: number;
  readonly forward?: number | null;
  readonly backward?: number | null;
  /** Where the line crosses the axis at zero; null for where it fits best. */
  readonly intercept?: number | null;
  /** What the legend calls it; null for what it is. */
  readonly name?: string | null;
  readonly showEquation?: boolean;
  readonly showRSquared?: boolean;
  readonly amount?: 'fixedVal' | 'percentage' | 'stdDev' | 'stdErr' | 'cust';
  /** Amounts of their own for each point, as `values` of a series; null for none in that direction. */
  readonly plus?: string | null;
  readonly minus?: string | null;
  readonly value?: number;
  readonly ends?: 'both' | 'plus' | 'minus';
  readonly hasCaps?: boolean;

  // Data table
  readonly keys?: boolean;
}

/** The number in the cell behind a point. */
export interface NumberChange {
  /** Its place among all series. */
  readonly series: number;
  /** Its place among the points that show. */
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

const drawnForms = ['textBox', 'rect', 'ellipse', 'line'] as const;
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
  /** All series become this kind. */
  readonly form?: ChartFormName;
  /** Shows these cells as a new chart would: "=Sheet1!$A$1:$D$5". */
  readonly range?: string;
  /** These series in this order, and no others. */
  readonly series?: readonly SeriesSource[];
  /** Exchanges series and categories. */
  readonly switched?: true;
  readonly layout?: number;
  /** The colors of the series, from the first on, and over again. */
  readonly colors?: readonly string[];
  /** These series, by the numbers in their names, and their points lose the looks of their own. */
  readonly reset?: readonly number[];
  readonly blanks?: 'gap' | 'zero' | 'span';
  readonly showsHidden?: boolean;
  /** Cells that hold #N/A count as blank; else lines go on over them. */
  readonly naIsBlank?: boolean;
  /** Hides a series, by its place's number, or shows it again. */
  readonly filter?: { readonly series: number; readonly shows: boolean };
  /** Draws a shape on the chart; it is changed as the element `drawing:#`. */
  readonly draw?: DrawnForm;
  /** By the names of `#charts/model/places.ts`; null takes the element away. `series:0/labels` are all labels of a series. */
  readonly elements?: Readonly<Record<ElementName, ElementChange | null>>;
}

const optionalNumber = optional(numberRange(-1e308, 1e308));
const tick = optional(oneOf('none', 'in', 'out', 'cross'));
const flag = optional(booleanOrNull);

export const fontChecks: Readonly<Record<keyof ElementFont, Check>> = {
  fontName: stringOrNull,
  fontSize: orNull(numberRange(1, 400)),
  bold: booleanOrNull,
  italic: booleanOrNull,
  underline: booleanOrNull,
  color: stringOrNull,
};

const fraction = optional(numberRange(-1, 1));

const lookChecks = Object.fromEntries(lookKeys.map(key => [key, formatChecks[key]])) as Readonly<
  Record<keyof ElementLook, Check>
>;

const elementChecks: Readonly<Record<keyof ElementChange, Check>> = {
  ...lookChecks,
  font: optional(record(fontChecks)),
  text: stringOrNull,
  place: orNull(record({ x: fraction, y: fraction, w: fraction, h: fraction })),
  overlay: flag,
  position: stringOrNull,
  rotation: orNull(numberRange(-90, 90)),
  min: numberOrNull,
  max: numberOrNull,
  majorUnit: numberOrNull,
  minorUnit: numberOrNull,
  logBase: orNull(numberRange(2, 1000)),
  reversed: flag,
  hidden: flag,
  numberFormat: stringOrNull,
  labels: optional(oneOf('nextTo', 'high', 'low', 'none')),
  majorTicks: tick,
  minorTicks: tick,
  displayUnits: stringOrNull,
  axisType: optional(oneOf(...axisTypes)),
  crossing: (errors, value, path) =>
    typeof value === 'number' ? undefined : optional(oneOf('autoZero', 'min', 'max'))(errors, value, path),
  tilt: optional(numberRange(-90, 90)),
  turn: optional(numberRange(0, 360)),
  perspective: optional(numberRange(0, 120)),
  isOblique: flag,
  depth: optional(numberRange(20, 2000)),
  form: optional(oneOf(...classicFormNames)),
  secondAxis: flag,
  smooth: flag,
  marker: stringOrNull,
  markerSize: orNull(numberRange(2, 72)),
  explosion: orNull(numberRange(0, 400)),
  invertsNegative: flag,
  negativeColor: optionalString,
  gapWidth: optional(numberRange(0, 500)),
  overlap: optional(numberRange(-100, 100)),
  firstSliceAngle: optional(numberRange(0, 360)),
  holeSize: optional(numberRange(10, 90)),
  connectorLines: flag,
  isTotal: flag,
  bins: optional(
    record({ width: numberOrNull, count: numberOrNull, underflow: numberOrNull, overflow: numberOrNull }),
  ),
  quartiles: optional(oneOf('inclusive', 'exclusive')),
  meanLine: flag,
  meanMarkers: flag,
  outliers: flag,
  innerPoints: flag,
  branchNames: optional(oneOf('none', 'overlapping', 'banner')),
  projection: optional(oneOf(...mapProjections)),
  mapArea: optional(oneOf(...mapAreas)),
  regionNames: optional(oneOf(...regionNames)),
  mapColors: optional(listOf(stringOrNull)),
  showValue: flag,
  showCategory: flag,
  showSeries: flag,
  showPercent: flag,
  showKey: flag,
  isCallout: flag,
  separator: stringOrNull,
  trend: optional(oneOf('linear', 'exp', 'log', 'poly', 'power', 'movingAvg')),
  order: optional(numberRange(2, 6)),
  period: optional(numberRange(2, 255)),
  forward: numberOrNull,
  backward: numberOrNull,
  intercept: numberOrNull,
  name: stringOrNull,
  showEquation: flag,
  showRSquared: flag,
  amount: optional(oneOf('fixedVal', 'percentage', 'stdDev', 'stdErr', 'cust')),
  plus: stringOrNull,
  minus: stringOrNull,
  value: optionalNumber,
  ends: optional(oneOf('both', 'plus', 'minus')),
  hasCaps: flag,
  keys: flag,
};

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

const source = record({
  from: optional(requireNonNegativeInteger),
  name: optionalString,
  categories: optionalString,
  values: requireString,
  sizes: optionalString,
  points: optional(listOf(listOf(requireNonNegativeInteger))),
});

/** The checks of an edit from outside, field by field. */
export const chartEditChecks: Readonly<Record<keyof ChartEdit, Check>> = {
  link: stringOrNull,
  linkSource: optionalString,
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
  series: optional(listOf(source)),
  switched: flag,
  layout: optional(requireNonNegativeInteger),
  colors: optional(listOf(requireString)),
  reset: optional(listOf(requireNonNegativeInteger)),
  blanks: optional(oneOf('gap', 'zero', 'span')),
  showsHidden: flag,
  naIsBlank: flag,
  filter: optional(record({ series: requireNonNegativeInteger, shows: requireBoolean })),
  draw: optional(oneOf(...drawnForms)),
  elements: optional(elements),
};
