// Whether what comes from outside says something of a chart's elements that their records can hold.
import { axisTypes } from '#charts/design/date-axes.ts';
import { classicFormNames } from '#charts/design/kinds.ts';
import { mapAreas, mapProjections, regionNames } from '#charts/model/map.ts';
import { barShapes } from '#charts/model/series.ts';
import { listOf, record } from '#core/checks/list-checks.ts';
import {
  booleanOrNull,
  type Check,
  numberOrNull,
  numberRange,
  oneOf,
  optional,
  optionalString,
  orNull,
  requireNonNegativeInteger,
  requirePositive,
  stringOrNull,
} from '#core/checks/value-checks.ts';
import { formatChecks } from '#shapes/format/write-format.ts';
import {
  type AnyChange,
  type AxisChange,
  type DataTableChange,
  type ElementFont,
  type ElementLook,
  type ErrorBarsChange,
  type LabelChange,
  type LegendChange,
  labelShapes,
  lookKeys,
  type NewerSeriesChange,
  type PlotChange,
  type SeriesChange,
  type TitleChange,
  type TrendChange,
} from './element-change.ts';

/**
 * Look keys are excluded because lookChecks supplies them once for all elements. Every other key
 * of a change type, optional ones included, must have a check here, so a property added to a
 * change type does not compile until its table has one.
 */
type Checks<Change> = Readonly<Record<Exclude<keyof Change, keyof ElementLook>, Check>>;

/**
 * Shared by majorTicks and minorTicks, so both take the same four words.
 */
const tick = optional(oneOf('none', 'in', 'out', 'cross'));
const flag = optional(booleanOrNull);
/**
 * Bounds each of the four parts of a place, so positions and sizes share one range.
 */
const fraction = optional(numberRange(-1, 1));

/**
 * Tied to ElementFont: a new font property needs a check here before this compiles.
 */
export const fontChecks: Readonly<Record<keyof ElementFont, Check>> = {
  fontName: stringOrNull,
  fontSize: orNull(numberRange(1, 400)),
  bold: booleanOrNull,
  italic: booleanOrNull,
  underline: booleanOrNull,
  strikethrough: booleanOrNull,
  allCaps: booleanOrNull,
  smallCaps: booleanOrNull,
  letterSpacing: orNull(numberRange(-100, 400)),
  color: stringOrNull,
};

/**
 * Object.fromEntries forgets which keys it was given, so the cast restores them. The compiler
 * therefore does not verify that lookKeys covers the whole of ElementLook.
 */
const lookChecks = Object.fromEntries(lookKeys.map(key => [key, formatChecks[key]])) as Readonly<
  Record<keyof ElementLook, Check>
>;

const font = optional(record(fontChecks));
/**
 * Null is let through because titleFacts and ownFacts tell null where no rotation is set, and what
 * is told may come back as a change.
 */
const rotation = orNull(numberRange(-90, 90));
const place = orNull(record({ x: fraction, y: fraction, w: fraction, h: fraction }));

/**
 * A null text matches what typedTitle tells of an automatic title; a linked title comes as a
 * string that begins with "=".
 */
const titles: Checks<TitleChange> = { font, rotation, place, text: stringOrNull, overlay: flag };
const legends: Checks<LegendChange> = { font, place, overlay: flag, position: stringOrNull };
/**
 * The same five names that chartFacts tells of the data table.
 */
const tables: Checks<DataTableChange> = {
  font,
  keys: flag,
  horizontalLines: flag,
  verticalLines: flag,
  frame: flag,
};
/**
 * Left bare so that axes can wrap it in two ways: baseUnit may be null, as nameFacts tells it when
 * unset, while the major and minor units fall back to 'days' there.
 */
const timeUnit = oneOf('days', 'months', 'years');
/**
 * For labelStep and tickStep, which nameFacts tells as null where the axis sets none.
 */
const step = orNull(numberRange(1, 31_999));

const axes: Checks<AxisChange> = {
  font,
  rotation,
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
  showsUnit: flag,
  axisType: optional(oneOf(...axisTypes)),
  // Takes a number or one of three words. A number such as 2.5 returns at once without a
  // complaint; anything else, such as 'max', goes on to the check for words, which gets the same
  // errors and path.
  crossing: (errors, value, path) =>
    typeof value === 'number' ? undefined : optional(oneOf('autoZero', 'min', 'max'))(errors, value, path),
  labelStep: step,
  tickStep: step,
  labelDistance: optional(numberRange(0, 1000)),
  between: flag,
  multiLevel: flag,
  baseUnit: orNull(timeUnit),
  majorTimeUnit: optional(timeUnit),
  minorTimeUnit: optional(timeUnit),
};

/**
 * The perspective is on the halved scale that viewFacts tells: a stored 240 is told as 120, the
 * top of this range.
 */
const plots: Checks<PlotChange> = {
  place,
  tilt: optional(numberRange(-90, 90)),
  turn: optional(numberRange(0, 360)),
  perspective: optional(numberRange(0, 120)),
  isOblique: flag,
  depth: optional(numberRange(20, 2000)),
  height: orNull(numberRange(5, 500)),
};

/**
 * The const assertion reaches into the spread arrays, so the symbols keep their literal types
 * instead of widening to string.
 */
const markerSymbols = [
  ...['auto', 'none', 'circle', 'dash', 'diamond', 'dot', 'picture'],
  ...['plus', 'square', 'star', 'triangle', 'x'],
] as const;

/**
 * markerOutline borrows the outline check of formatChecks, so the outline of a marker follows the
 * same rules as that of an element. The gapWidth here also serves up and down bars and the younger
 * kinds, since elementChecks holds one check for each key.
 */
const series: Checks<SeriesChange> = {
  form: optional(oneOf(...classicFormNames)),
  secondAxis: flag,
  smooth: flag,
  marker: orNull(oneOf(...markerSymbols)),
  markerSize: orNull(numberRange(2, 72)),
  markerOutline: formatChecks.outline,
  barShape: optional(oneOf(...barShapes)),
  explosion: orNull(numberRange(0, 400)),
  invertsNegative: flag,
  negativeColor: optionalString,
  pictureForm: optional(oneOf('stretch', 'stack', 'stackScale')),
  pictureUnit: optional(requirePositive),
  gapWidth: optional(numberRange(0, 500)),
  overlap: optional(numberRange(-100, 100)),
  firstSliceAngle: optional(numberRange(0, 360)),
  holeSize: optional(numberRange(10, 90)),
  varied: flag,
  gapDepth: optional(numberRange(0, 500)),
  bubbleScale: optional(numberRange(0, 300)),
  isSizeWidth: flag,
  showsNegativeBubbles: flag,
  split: optional(oneOf('auto', 'pos', 'val', 'percent', 'cust')),
  splitAt: numberOrNull,
  secondPoints: optional(listOf(requireNonNegativeInteger)),
  secondSize: optional(numberRange(5, 200)),
};

/**
 * gapWidth is omitted because series already brings its check into elementChecks. This table is
 * spread after series, so a second gapWidth here would replace that one for all kinds.
 */
const newerSeries: Omit<Checks<NewerSeriesChange>, 'gapWidth'> = {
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
};

/**
 * Several keys, such as text, position and numberFormat, also stand in earlier tables. The later
 * spread wins in elementChecks, so a different check here would also change what titles, legends
 * and axes accept.
 */
const labels: Checks<LabelChange> = {
  font,
  rotation,
  place,
  text: stringOrNull,
  position: stringOrNull,
  numberFormat: stringOrNull,
  showValue: flag,
  showCategory: flag,
  showSeries: flag,
  showPercent: flag,
  showKey: flag,
  showSize: flag,
  cellTexts: stringOrNull,
  leaderLines: flag,
  shape: optional(oneOf(...labelShapes)),
  separator: stringOrNull,
};

/**
 * Each property is checked alone: order matters to 'poly' and period to 'movingAvg', but neither
 * is compared with trend here.
 */
const trends: Checks<TrendChange> = {
  trend: optional(oneOf('linear', 'exp', 'log', 'poly', 'power', 'movingAvg')),
  order: optional(numberRange(2, 6)),
  period: optional(numberRange(2, 255)),
  forward: numberOrNull,
  backward: numberOrNull,
  intercept: numberOrNull,
  name: stringOrNull,
  showEquation: flag,
  showRSquared: flag,
};

/**
 * The wide range of value admits nearly every finite number and shuts out infinity. plus and minus
 * hold strings, while the same words under ends name a side.
 */
const errorBars: Checks<ErrorBarsChange> = {
  amount: optional(oneOf('fixedVal', 'percentage', 'stdDev', 'stdErr', 'cust')),
  plus: stringOrNull,
  minus: stringOrNull,
  value: optional(numberRange(-1e308, 1e308)),
  ends: optional(oneOf('both', 'plus', 'minus')),
  hasCaps: flag,
};

/**
 * Has no change type of its own to be held against; the type of elementChecks still demands both
 * keys if AnyChange has them.
 */
const drawn = { flipH: flag, flipV: flag };

/** Of a change from outside, whatever its element is: its writer refuses what that doesn't have. */
export const elementChecks: Readonly<Record<keyof AnyChange, Check>> = {
  ...lookChecks,
  ...titles,
  ...legends,
  ...tables,
  ...axes,
  ...plots,
  ...series,
  ...newerSeries,
  ...labels,
  ...trends,
  ...errorBars,
  ...drawn,
};
