// What panes, tabs and menus show of a chart: its kind, its elements and what is set of each. Small enough to be told after
// each change.
import { typedText } from '#charts/data/typed-values.ts';
import type { AxisType } from '#charts/design/date-axes.ts';
import type { ChartFormName } from '#charts/design/forms.ts';
import { type ClassicFormName, classicForms, combinedForm, groupFormNames } from '#charts/design/kinds.ts';
import type { ChartAxis } from '#charts/model/axis.ts';
import type { Chart, ChartGroup } from '#charts/model/chart.ts';
import {
  type ChartFont,
  type ChartTitle,
  lookOfLine,
  type ManualPlace,
  type MarkLook,
} from '#charts/model/looks.ts';
import type { ElementName } from '#charts/model/places.ts';
import type { ChartSeries, DataLabels, TrendLabel, Values } from '#charts/model/series.ts';
import { automaticColor } from '#charts/styles/series-colors.ts';
import {
  attr,
  booleanAttr,
  child,
  childElements,
  children,
  descendants,
  textContent,
} from '#core/xml/node.ts';
import { usualColors } from '#drawing/colors/color-names.ts';
import { readFormatScheme } from '#drawing/theme/format-scheme.ts';
import type { ObjectFormat } from '#shapes/format/object-format.ts';
import { readFormat } from '#shapes/format/read-format.ts';
import { tr } from '#types/tr.ts';
import { type AnyChange, labelShapes } from './element-change.ts';

/**
 * Coarser than the name: drop lines and series lines count as `gridlines`, the title of an axis as
 * `title`, and the label of a single point as `labels`.
 */
export type ElementKind =
  | 'chart'
  | 'plot'
  | 'title'
  | 'legend'
  | 'dataTable'
  | 'axis'
  | 'gridlines'
  | 'series'
  | 'labels'
  | 'point'
  | 'trendline'
  | 'trendLabel'
  | 'errorBars'
  | 'bars'
  | 'drawing';

/**
 * The name is a path from the outer element to the inner one, such as `series:2/point:4/label`,
 * while the label is the translated text for people.
 */
export interface ElementFacts {
  readonly name: ElementName;
  readonly kind: ElementKind;
  readonly label: string;
  /** Fill, line and effects. */
  readonly format: ObjectFormat;
  /** What else is set, in the words in which it is changed. */
  readonly now: AnyChange;
}

/**
 * The lists share their names: `series:1` in `series` is the same as in `elements`, and a name in
 * `between` turns up in `elements` once those lines or bars are there.
 */
export interface ChartFacts {
  /** Nothing where its series are of several kinds. */
  readonly form?: ChartFormName;
  /** Those that show. */
  readonly elements: readonly ElementFacts[];
  /** Where axes and labels can be put that don't show. */
  readonly axes: readonly {
    readonly name: ElementName;
    readonly isUpright: boolean;
    readonly isValue: boolean;
  }[];
  /** Lines and bars between series that the chart can have, whether they show or not. */
  readonly between: readonly ElementName[];
  readonly series: readonly {
    readonly name: ElementName;
    readonly label: string;
    /** Trendlines and error bars. */
    readonly canHaveTrends: boolean;
    readonly form?: ClassicFormName;
  }[];
  /** Whether a PivotChart shows the buttons of its fields; nothing for other charts. */
  readonly fieldButtons?: boolean;
  /** Whether sums stand above piled bars; nothing for other charts. */
  readonly stackTotals?: boolean;
  /** Series that a person hid. */
  readonly filtered: readonly { readonly name: ElementName; readonly label: string }[];
  readonly isRound: boolean;
  /** Of a younger kind, which has no trendlines, error bars or table of its numbers. */
  readonly isNewer: boolean;
  /** Of a waterfall: its bars that tell what those before them add up to. */
  readonly totals?: readonly number[];
  /** How blank cells, cells that hold #N/A and those of hidden lines show. */
  readonly gaps: Pick<Chart, 'blanks' | 'naIsBlank' | 'showsHidden'>;
  /** Points that look different from their series. */
  readonly points: readonly ElementFacts[];
}

/**
 * What the look leaves out is stated as none, both for fill and line, so a pane needn't tell
 * "missing" from "not drawn". Effects are spread beside them.
 */
const formatOf = ({ fill, line, effects }: MarkLook): ObjectFormat => ({
  fill: fill ?? { type: 'none' },
  outline: line ?? { none: true },
  ...effects,
});

/**
 * Missing flags become false, and every kind of underline becomes a plain true. Family and size
 * are passed on even when undefined. The return type allows undefined because it is borrowed from
 * the change, which is why callers add `!`.
 */
const fontOf = ({ family, size, bold, italic, color, ...more }: ChartFont): AnyChange['font'] => ({
  fontName: family,
  fontSize: size,
  bold: bold ?? false,
  italic: italic ?? false,
  underline: Boolean(more.underline),
  strikethrough: more.strike ?? false,
  allCaps: more.capitals === 'all',
  smallCaps: more.capitals === 'small',
  letterSpacing: more.letterSpacing ?? 0,
  color: color ?? null,
});

/**
 * Each series is first paired with its group, since many facts depend on both. The helpers then
 * get `element`, so that every look is turned into a format in the same way. Optional parts are
 * spread in only where they apply; a missing key thus tells that the chart doesn't have that
 * setting, while false tells that it is off.
 */
export function chartFacts(chart: Chart, colors: Parameters<typeof automaticColor>[2]): ChartFacts {
  const { groups, axes, title, legend, dataTable } = chart;
  const element = (
    name: ElementName,
    kind: ElementKind,
    label: string,
    look: MarkLook,
    now: AnyChange = {},
  ): ElementFacts => ({ name, kind, label, format: formatOf(look), now });
  const all = groups.flatMap(group => group.series.map(series => ({ group, series })));
  // Taken from the highest position and not from the number of series, because positions may have
  // gaps: 0 and 3 give 4. A chart without series still counts as 1.
  const count = Math.max(1, ...all.map(({ series }) => series.position + 1));
  const colorOf = ({ position }: ChartSeries) =>
    automaticColor(chart.style.number, { position, count }, colors);
  // The younger kinds skip most of what follows: lines between series, trends by classic form and
  // axes for dates. Their form is known by name and isn't worked out from the groups.
  const isNewer = chart.newerForm !== undefined;
  const form = chart.newerForm ?? formOfGroups(groups);
  // A single group of another kind makes this false, so a pie combined with something else isn't
  // round.
  const isRound = groups.every(({ kind }) => kind === 'pie' || kind === 'doughnut');
  // The first group that has totals speaks for the chart.
  const totals = groups.find(group => group.totals)?.totals;
  return {
    ...(form && { form }),
    isRound,
    isNewer,
    ...(totals && { totals }),
    ...(chart.isPivot && { fieldButtons: chart.showsFields === true }),
    ...(groups.some(isPiled) && { stackTotals: chart.stackTotals === true }),
    gaps: {
      blanks: chart.blanks,
      ...(chart.naIsBlank && { naIsBlank: true }),
      ...(chart.showsHidden && { showsHidden: true }),
    },
    points: all.flatMap(({ group, series }) => [
      ...labelsOfPoints(series, element),
      ...lookingPoints(group, series, isRound, element),
    ]),
    axes: groups.some(hasNoAxes)
      ? []
      : axes.map((axis, at) => ({
          name: `axis:${at}`,
          isUpright: isUpright(axis),
          isValue: axis.kind === 'value',
        })),
    between: isNewer ? [] : groups.flatMap(betweenSeries),
    series: all.map(({ group, series }) => {
      // Each series tells the form of its own group, so a combined chart can show columns for one
      // and a line for another.
      const own = isNewer ? undefined : formOfGroup(group);
      return {
        name: `series:${series.position}`,
        label: series.name,
        canHaveTrends: group.canHaveTrends === true,
        ...(own && { form: own }),
      };
    }),
    filtered: (chart.filtered ?? []).map(({ position, name }) => ({
      name: `series:${position}`,
      label: name,
    })),
    elements: [
      element('chart', 'chart', tr('Chart Area'), chart.area, { font: fontOf(chart.font)! }),
      element(
        'plot',
        'plot',
        tr('Plot Area'),
        chart.plot,
        groups.some(group => group.isSolid || group.surface) ? viewFacts(chart) : {},
      ),
      ...(title
        ? [
            element('title', 'title', tr('Chart Title'), title.look, {
              text: typedTitle(title),
              rotation: title.rotation ?? null,
              font: fontOf(title.font)!,
              overlay: title.overlay,
            }),
          ]
        : []),
      ...(legend
        ? [
            element('legend', 'legend', tr('Legend'), legend.look, {
              position: legend.position,
              overlay: legend.overlay,
              font: fontOf(legend.font)!,
            }),
          ]
        : []),
      ...(dataTable
        ? [
            element('dataTable', 'dataTable', tr('Data Table'), dataTable.look, {
              keys: dataTable.keys,
              font: fontOf(dataTable.font)!,
            }),
          ]
        : []),
      ...drawnFacts(chart, element),
      ...(isNewer ? [] : groups.flatMap((group, at) => groupFacts(group, at, element))),
      ...axes.flatMap((axis, at) =>
        axisFacts(
          isNewer ? withPlainLabels(axis) : axis,
          at,
          axes.find(({ id }) => id === axis.crossAxisId),
          !isNewer && canHaveDates(axis, groups),
          element,
        ),
      ),
      ...all.flatMap(({ group, series }) =>
        seriesFacts(
          group,
          series,
          {
            color: colorOf(series),
            ...(canBeCombined(chart) && { form: formOfGroup(group)! }),
            ...(canChangeAxes(group, chart) && {
              secondAxis: group.axisIds.join() !== groups[0]!.axisIds.join(),
            }),
          },
          element,
        ),
      ),
    ],
  };
}

/** Those that a group of this kind is drawn with. */
function betweenSeries({ kind, grouping, isSolid, secondPie }: ChartGroup, at: number): readonly string[] {
  // A solid line chart has none of these.
  const isLine = kind === 'line' && !isSolid;
  // The test for `stacked` ignores case and also finds `percentStacked`, so both kinds of piled
  // bars can have series lines; `isPiled` is stricter.
  const names = [
    ...(isLine || (kind === 'area' && !isSolid) ? ['dropLines'] : []),
    ...(isLine ? ['highLowLines', 'upBars', 'downBars'] : []),
    ...((kind === 'bar' && !isSolid && /stacked/i.test(grouping)) || secondPie ? ['seriesLines'] : []),
  ];
  // The number is the group's place among all groups, as in `groupFacts`; both must count alike,
  // or the names no longer meet.
  return names.map(name => `group:${at}/${name}`);
}

/**
 * Only lines that the group has now are told, while `betweenSeries` tells those it could have. Up
 * and down bars are one setting of the group and so come as a pair.
 */
function groupFacts(group: ChartGroup, at: number, element: MakeFacts): readonly ElementFacts[] {
  const { dropLines, highLowLines, seriesLines, upDownBars } = group;
  const lines = [
    ['dropLines', tr('Drop Lines'), dropLines],
    ['highLowLines', tr('High-Low Lines'), highLowLines],
    ['seriesLines', tr('Series Lines'), seriesLines],
  ] as const;
  return [
    ...lines.flatMap(([name, label, line]) =>
      line ? [element(`group:${at}/${name}`, 'gridlines', label, lookOfLine(line))] : [],
    ),
    ...(upDownBars
      ? [
          element(`group:${at}/upBars`, 'bars', tr('Up Bars'), upDownBars.up),
          element(`group:${at}/downBars`, 'bars', tr('Down Bars'), upDownBars.down),
        ]
      : []),
  ];
}

/**
 * Only plain piling counts: `percentStacked` is not equal to `stacked`, so such bars get no
 * `stackTotals`.
 */
const isPiled = ({ kind, grouping, isSolid }: ChartGroup) =>
  kind === 'bar' && grouping === 'stacked' && !isSolid;

/** Tiles, rings and regions of the younger kinds. */
const hasNoAxes = ({ kind }: ChartGroup) => ['treemap', 'sunburst', 'regionMap'].includes(kind);

/**
 * The model's perspective is twice the number shown: 30 is told as 15. A null height means that
 * none is set.
 */
const viewFacts = ({ view: { tilt, turn, perspective, isOblique, depth, height } }: Chart): AnyChange => ({
  tilt,
  turn,
  perspective: perspective / 2,
  isOblique,
  depth,
  height: height ?? null,
});

/** Shapes that were drawn on the chart; pictures and groups stay as they are. */
const drawnFacts = ({ drawing }: Chart, element: MakeFacts): readonly ElementFacts[] =>
  childElements(drawing?.root).flatMap((anchor, at) => {
    // The number in `drawing:#` counts all anchors, also those that yield nothing here. If the
    // first anchor is skipped, the shape in the second is still `drawing:1`.
    const shape = childElements(anchor).find(each => child(each, 'spPr'));
    const [identity] = descendants(shape, 'cNvPr');
    if (!shape || !identity) return [];
    // A missing outline becomes none at once, whereas a missing fill is left out below and becomes
    // none in `formatOf`.
    const { fill, outline = { none: true } } = readFormat(shape, {
      colors: usualColors,
      formats: readFormatScheme(undefined),
    });
    const lines = children(child(shape, 'txBody'), 'p').map(textContent);
    const transform = child(child(shape, 'spPr'), 'xfrm');
    // The key `text` is there only for shapes with a text body. An empty body gives an empty text,
    // and a shape without one gives no key at all. Paragraphs are joined by line breaks.
    const now = {
      ...(child(shape, 'txBody') && { text: lines.join('\n') }),
      flipH: booleanAttr(transform, 'flipH') ?? false,
      flipV: booleanAttr(transform, 'flipV') ?? false,
    };
    const look = { line: outline, ...(fill && { fill }) };
    return [element(`drawing:${at}`, 'drawing', attr(identity, 'name'), look, now)];
  });

/**
 * Points are counted from zero inside and from one for people: index 4 reads as Point 5.
 */
export const pointLabel = (series: string, index: number): string =>
  tr('{series}: Point {number}', { series, number: index + 1 });

/**
 * The shape of the `element` function in `chartFacts`; `now` may be left out where nothing but the
 * look can be set.
 */
type MakeFacts = (
  name: ElementName,
  kind: ElementKind,
  label: string,
  look: MarkLook,
  now?: AnyChange,
) => ElementFacts;

const isUpright = ({ position }: ChartAxis) => position === 'l' || position === 'r';

/** Axes of the younger kinds have labels or none: the side follows from the kind. */
const withPlainLabels = (axis: ChartAxis): ChartAxis =>
  axis.labels === 'low' ? { ...axis, labels: 'nextTo' } : axis;

/**
 * Groups that don't use this axis have no say. One group on it of another kind, such as radar, is
 * enough to rule dates out.
 */
const canHaveDates = ({ id, kind }: ChartAxis, groups: readonly ChartGroup[]) =>
  kind === 'category' &&
  groups.every(group => !group.axisIds.includes(id) || ['bar', 'line', 'area'].includes(group.kind));

/**
 * Undefined is a state of its own here and must not be treated as false: it means that neither
 * dates nor names were chosen.
 */
const axisTypeOf = ({ isDate }: ChartAxis): AxisType =>
  isDate === undefined ? 'automatic' : isDate ? 'dates' : 'names';

/** `other` is the axis that crosses it. */
function axisFacts(
  axis: ChartAxis,
  at: number,
  other: ChartAxis | undefined,
  mayBeDated: boolean,
  element: MakeFacts,
): readonly ElementFacts[] {
  const name = `axis:${at}`;
  // Two level axes share this label; only the number in the name tells them apart.
  const label = isUpright(axis) ? tr('Vertical Axis') : tr('Horizontal Axis');
  const { title, gridlines, minorGridlines } = axis;
  const titles = title
    ? [
        element(`${name}/title`, 'title', tr('{axis}: Title', { axis: label }), title.look, {
          text: typedTitle(title),
          rotation: title.rotation ?? null,
          font: fontOf(title.font)!,
        }),
      ]
    : [];
  const lines = (line: typeof gridlines, part: string, of: string) =>
    line ? [element(`${name}/${part}`, 'gridlines', of, lookOfLine(line))] : [];
  // Null stands for a setting that the axis could have but doesn't state. The crossing is read
  // from the other axis, which matches `writeCrossing`, where it is also stored there. Without a
  // partner the key is missing. The axis line replaces whatever line its look has.
  const own = element(
    name,
    'axis',
    label,
    { ...axis.look, line: axis.line },
    {
      min: axis.min ?? null,
      max: axis.max ?? null,
      majorUnit: axis.majorUnit ?? null,
      minorUnit: axis.minorUnit ?? null,
      logBase: axis.logBase ?? null,
      reversed: axis.reversed,
      labels: axis.labels,
      majorTicks: axis.ticks,
      minorTicks: axis.minorTicks,
      numberFormat: axis.format ?? null,
      rotation: axis.labelRotation ?? null,
      ...(other && { crossing: other.crosses }),
      ...(mayBeDated && { axisType: axisTypeOf(axis) }),
      displayUnits: axis.displayUnit === undefined ? null : String(axis.displayUnit),
      font: fontOf(axis.font)!,
    },
  );
  // A deleted axis loses its own entry and its title, but its gridlines are still listed, as they
  // don't depend on the axis being shown.
  return [
    ...(axis.deleted ? [] : [own, ...titles]),
    ...lines(gridlines, 'gridlines', tr('{axis}: Gridlines', { axis: label })),
    ...lines(minorGridlines, 'minorGridlines', tr('{axis}: Minor Gridlines', { axis: label })),
  ];
}

/**
 * Serves the labels of a whole series as well as those of single points, which add their text and
 * place. A shape that isn't among `labelShapes` is told as `rect`.
 */
const labelFacts = (labels: DataLabels): AnyChange => ({
  showValue: labels.value,
  showCategory: labels.category,
  showSeries: labels.series,
  showPercent: labels.percent,
  showKey: labels.key,
  shape: labelShapes.find(each => each === labels.shape) ?? 'rect',
  position: labels.position ?? null,
  numberFormat: labels.format ?? null,
  separator: labels.separator,
  rotation: labels.rotation ?? null,
  font: fontOf(labels.font)!,
});

/** Only what series of that kind have. */
function classicSeries(
  group: ChartGroup,
  { smooth, marker, explosion, inverted, look, pictures }: ChartSeries,
): AnyChange {
  // Spreading false adds nothing, so a key is present only if the kind of chart has that setting.
  // Panes can go by the keys alone; null means present but not set.
  const { kind, isSolid, secondPie, filledRadar, gapWidth, overlap, firstSliceAngle, holeSize } = group;
  // Radar is left out on purpose of `smooth`, yet an unfilled one gets its markers through the
  // second test below.
  const isLine = kind === 'line' || kind === 'scatter';
  // A solid pie is round as well: it has an explosion, but no `firstSliceAngle`. A pie with a
  // second one has no such angle either, but it has a gap width.
  const isRound = kind === 'pie' || kind === 'doughnut';
  return {
    ...(isLine && !isSolid && { smooth }),
    ...((isLine || (kind === 'radar' && !filledRadar)) &&
      !isSolid && { marker: marker?.symbol ?? 'none', ...(marker && { markerSize: marker.size }) }),
    ...(isRound && { explosion: explosion ?? null }),
    ...((kind === 'bar' || kind === 'bubble') && {
      invertsNegative: inverted !== undefined,
      ...(inverted?.fill?.color && { negativeColor: inverted.fill.color }),
    }),
    ...(kind === 'bar' &&
      look.fill?.type === 'picture' && {
        pictureForm: pictures?.form ?? 'stretch',
        ...(pictures?.form === 'stackScale' && { pictureUnit: pictures.unit ?? 1 }),
      }),
    ...((kind === 'bar' || secondPie) && { gapWidth }),
    ...(kind === 'bar' && !isSolid && { overlap }),
    ...(isRound && !isSolid && !secondPie && { firstSliceAngle }),
    ...(kind === 'doughnut' && { holeSize }),
  };
}

/** Some kinds have no axes, or only those of all their series; and the main axes keep a series of their own. */
function canChangeAxes(group: ChartGroup, { groups, newerForm }: Chart): boolean {
  const { kind, isSolid, isStock, axisIds, series } = group;
  if (newerForm || isSolid || isStock || !['bar', 'line', 'area', 'scatter'].includes(kind)) return false;
  // The axes of the first group count as the main ones, here as in `secondAxis`. Joined to a text,
  // the two numbers can be compared at once.
  const main = groups[0]!.axisIds.join();
  // A group that is already on other axes can always come back.
  if (axisIds.join() !== main) return true;
  // On the main axes, something must stay behind: another series in the same group or another
  // group. The only series of a chart can't leave.
  return series.length > 1 || groups.some(each => each !== group && each.axisIds.join() === main);
}

/** Columns, lines and areas stand over the same names; solid ones and others don't go together. */
const canBeCombined = ({ groups, newerForm }: Chart) =>
  !newerForm &&
  groups.reduce((sum, { series }) => sum + series.length, 0) > 1 &&
  groups.every(
    ({ kind, level, isSolid, isStock }) =>
      ['bar', 'line', 'area'].includes(kind) && !level && !isSolid && !isStock,
  );

/**
 * The gap applies to the kinds that have axes. A group with bins needs no entry in `newerNow`; the
 * optional call then adds nothing.
 */
const newerSeries = (group: ChartGroup): AnyChange => ({
  ...(!hasNoAxes(group) && { gapWidth: group.gapWidth }),
  ...newerNow[group.kind]?.(group),
  ...(group.bins && { bins: group.bins }),
});

const lookingPoints = (group: ChartGroup, series: ChartSeries, isRound: boolean, element: MakeFacts) =>
  Object.entries(series.points).flatMap(([index, { look, explosion, inverts }]) => {
    // Only points with a look of their own or with `inverts` set are told.
    if (!look && !inverts) return [];
    // Where the point says nothing about inverting, the series decides. Keys from `Object.entries`
    // are texts, so '3' must become 3 before it is looked up among the totals.
    const now = {
      ...((group.kind === 'bar' || group.kind === 'bubble') &&
        !group.bins && { invertsNegative: inverts ?? series.inverted !== undefined }),
      ...(isRound && { explosion: explosion ?? null }),
      ...(group.totals && { isTotal: group.totals.includes(Number(index)) }),
    };
    const label = pointLabel(series.name, Number(index));
    // The name keeps the index from zero, though the label counts from one. A point without a look
    // of its own shows that of its series.
    return [element(`series:${series.position}/point:${index}`, 'point', label, look ?? series.look, now)];
  });

/**
 * A link wins over a text and is told with a leading equals sign, as a person would type it; null
 * means that neither is set.
 */
const trendLabelFacts = ({ text, link, format, rotation, font, place }: TrendLabel): AnyChange => ({
  text: link ? `=${link}` : (text ?? null),
  numberFormat: format ?? null,
  rotation: rotation ?? null,
  font: fontOf(font)!,
  place: offsetOf(place),
});

/** From where it would stand. */
const offsetOf = ({ x, y, isOffset }: Partial<ManualPlace> = {}) =>
  isOffset ? { x: x ?? 0, y: y ?? 0 } : null;

/** Labels that a person moved, or gave a text of their own. */
const labelsOfPoints = ({ position, name, pointLabels }: ChartSeries, element: MakeFacts) =>
  Object.entries(pointLabels).flatMap(([index, labels]) => {
    // An index can be listed without labels; there is nothing to tell of it.
    if (!labels) return [];
    const label = tr('{series}: {element}', {
      series: pointLabel(name, Number(index)),
      element: tr('Label'),
    });
    // Text and place belong to the single label, so they are laid over the facts it shares with
    // the labels of a series.
    const now = {
      ...labelFacts(labels),
      text: labels.link ? `=${labels.link}` : (labels.text ?? null),
      place: offsetOf(labels.place),
    };
    return [element(`series:${position}/point:${index}/label`, 'labels', label, labels.look, now)];
  });

/** As a person would type it. */
const typedTitle = ({ text, link, isAutomatic }: ChartTitle) =>
  link ? `=${link}` : isAutomatic ? null : text;

function seriesFacts(
  group: ChartGroup,
  series: ChartSeries,
  {
    color,
    ...combined
  }: { readonly color: string; readonly form?: ClassicFormName; readonly secondAxis?: boolean },
  element: MakeFacts,
): readonly ElementFacts[] {
  // All parts of the series build their names on this one, for example
  // `series:0/trendline:1/label`.
  const name = `series:${series.position}`;
  // Wider than in `classicSeries`: an unfilled radar is drawn as lines, so it counts here, where
  // only the look matters.
  const isLine =
    group.kind === 'line' || group.kind === 'scatter' || (group.kind === 'radar' && !group.filledRadar);
  // What the series looks like when it states nothing. Its own look is spread over this, so a
  // series that only sets a fill keeps the rest. For lines, the fill of the marker comes last and
  // is told as the fill of the series.
  const usual: MarkLook = isLine ? { line: { color, widthPt: 2.25 } } : { fill: { type: 'solid', color } };
  // The color serves the look alone; the rest of that parameter, `form` and `secondAxis`, goes
  // into `now`, and only for the classic kinds.
  const { labels, trendlines, errorBars } = series;
  const of = (what: string) => tr('{series}: {element}', { series: series.name, element: what });
  return [
    element(
      name,
      'series',
      series.name,
      {
        ...usual,
        ...series.look,
        ...(isLine && series.marker?.look.fill && { fill: series.marker.look.fill }),
      },
      group.kind in newerNow || group.bins
        ? newerSeries(group)
        : { ...combined, ...classicSeries(group, series) },
    ),
    ...(labels
      ? [
          element(`${name}/labels`, 'labels', of(tr('Labels')), labels.look, {
            ...labelFacts(labels),
            ...(!(group.kind in newerNow || group.bins) && {
              ...(group.kind === 'bubble' && { showSize: labels.size }),
              cellTexts: labels.cell && series.cellTextsFrom ? `=${series.cellTextsFrom}` : null,
              leaderLines: labels.leaderLines !== undefined,
            }),
          }),
        ]
      : []),
    ...trendlines.flatMap((line, at) => [
      element(`${name}/trendline:${at}`, 'trendline', of(tr('Trendline')), lookOfLine(line.line), {
        trend: line.kind,
        order: line.order,
        period: line.period,
        forward: line.forward,
        backward: line.backward,
        intercept: line.intercept ?? null,
        name: line.isNamed ? line.name : null,
        showEquation: line.label?.equation ?? false,
        showRSquared: line.label?.rSquared ?? false,
      }),
      ...(line.label
        ? [
            element(
              `${name}/trendline:${at}/label`,
              'trendLabel',
              of(tr('Trendline Label')),
              line.label.look,
              trendLabelFacts(line.label),
            ),
          ]
        : []),
    ]),
    ...errorBars.map(bars =>
      element(
        `${name}/errorBars:${bars.direction}`,
        'errorBars',
        of(errorBars.length > 1 ? sideNames[bars.direction] : tr('Error Bars')),
        lookOfLine(bars.line),
        {
          amount: bars.amount,
          ...(bars.amount === 'cust' && {
            plus: amountText(bars.plusCells, bars.plus),
            minus: amountText(bars.minusCells, bars.minus),
          }),
          ...(bars.value !== undefined && { value: bars.value }),
          ends: bars.ends,
          hasCaps: bars.hasCaps,
        },
      ),
    ),
  ];
}

/**
 * Used only when a series has error bars in both directions; a single set is simply called Error
 * Bars.
 */
const sideNames = { x: tr('Horizontal Error Bars'), y: tr('Vertical Error Bars') };

/**
 * Cells win over numbers that are stored in the chart. With neither, the result is null, not an
 * empty text.
 */
const amountText = (cells: string | undefined, values: Values = []) =>
  cells
    ? `=${cells}`
    : values.length > 0
      ? typedText(
          values.map(value => value?.toString()),
          false,
        )
      : null;

/** How the younger kinds are drawn. */
const newerNow: Readonly<Partial<Record<ChartGroup['kind'], (group: ChartGroup) => AnyChange>>> = {
  // The lines between the bars of a waterfall are kept as series lines; their presence alone
  // switches this on.
  waterfall: ({ seriesLines }) => ({ connectorLines: seriesLines !== undefined }),
  // The empty entry is needed: `seriesFacts` asks whether the kind is a key here, and without it a
  // funnel would be treated as a classic chart.
  funnel: () => ({}),
  boxWhisker: ({ boxes }) =>
    boxes
      ? {
          quartiles: boxes.isExclusive ? 'exclusive' : 'inclusive',
          meanLine: boxes.meanLine,
          meanMarkers: boxes.meanMarker,
          outliers: boxes.outliers,
          innerPoints: boxes.innerPoints,
        }
      : {},
  // A treemap that says nothing about its branches is told as having no names for them.
  treemap: ({ branchNames = 'none' }) => ({ branchNames }),
  sunburst: () => ({}),
  // Colors are told only for a map without groups. One that isn't set becomes null instead of
  // being dropped, so the others keep their places.
  regionMap: ({ map }) =>
    map
      ? {
          projection: map.projection,
          mapArea: map.area,
          regionNames: map.names,
          ...(!map.groups && { mapColors: map.colors.map(({ color }) => color ?? null) }),
        }
      : {},
};

/** Nothing for a combination of the person's own. */
function formOfGroups([first, second, ...others]: readonly ChartGroup[]): ClassicFormName | undefined {
  // Three groups or more have no common name, and neither has a chart without groups.
  if (!first || others.length > 0) return undefined;
  if (!second) return formOfGroup(first);
  // Two groups have a name only as a pair; whether they share their axes helps to choose it.
  const isOnSecondAxis = first.axisIds.join() !== second.axisIds.join();
  return combinedForm(formOfGroup(first), formOfGroup(second), isOnSecondAxis);
}

/**
 * These names are compared with the `element` of the classic forms. A kind that isn't listed gives
 * undefined, unless the group is a stock chart.
 */
const elementOf: Readonly<Record<string, string>> = {
  bar: 'barChart',
  line: 'lineChart',
  area: 'areaChart',
  pie: 'pieChart',
  doughnut: 'doughnutChart',
  scatter: 'scatterChart',
  bubble: 'bubbleChart',
  radar: 'radarChart',
  surface: 'surfaceChart',
};

/** As the gallery calls it. */
function formOfGroup(group: ChartGroup): ClassicFormName | undefined {
  const { kind, isSolid, secondPie, surface, level, grouping, filledRadar, series } = group;
  const flat = secondPie ? 'ofPieChart' : elementOf[kind];
  // Stock comes first, since such a group would otherwise be named after its kind. A solid one
  // gets its name by replacement: `barChart` becomes `bar3DChart`.
  const element = group.isStock ? 'stockChart' : isSolid ? flat?.replace('Chart', '3DChart') : flat;
  // The first series speaks for the whole group, for markers as well as for the line.
  const marker = series[0]?.marker?.symbol;
  const isMarked = marker !== undefined && marker !== 'none';
  // A line counts as shown unless it is stated as none; a series without any look of its own has
  // one.
  const hasLine = !series[0]?.look.line?.none;
  const shows = hasLine ? (isMarked ? 'markedLine' : 'line') : 'markers';
  const fits = (name: ClassicFormName) => {
    const form = classicForms[name];
    // The head of a form is a list of pairs; as an object, a setting that it doesn't state reads
    // as undefined.
    const stated = Object.fromEntries(form.head);
    // Every condition must hold, but those for a kind of chart pass by themselves for the others.
    // A form that doesn't state a grouping fits any, while one that does must match exactly.
    return (
      form.element === element &&
      (kind !== 'bar' || (form.isLevel === true) === level) &&
      (stated.grouping === undefined || stated.grouping === grouping) &&
      (!secondPie || stated.ofPieType === secondPie.form) &&
      (!surface || (stated.wireframe === 1) === surface.isWireframe) &&
      (kind !== 'radar' || (stated.radarStyle === 'filled') === filledRadar)
    );
  };
  // Several forms can fit, as those with and without markers may differ only in `shows`.
  const alike = groupFormNames.filter(fits);
  // The form that shows the same lines and markers is preferred, and otherwise the first that
  // fits, so the order of `groupFormNames` matters. If none fits, the result is undefined.
  return alike.find(name => classicForms[name].shows === shows) ?? alike[0];
}
