// What is told of the series of a chart, of their points, labels, trendlines and error bars.
import { typedText } from '#charts/data/typed-values.ts';
import { type AnyChange, labelShapes } from '#charts/edit/element-change.ts';
import { secondPoints } from '#charts/layout/second-plot.ts';
import type { Chart, ChartGroup } from '#charts/model/chart.ts';
import { lookOfLine, type ManualPlace, type MarkLook } from '#charts/model/looks.ts';
import {
  type ChartSeries,
  type DataLabels,
  type Marker,
  numberOfPoint,
  type TrendLabel,
  type Values,
} from '#charts/model/series.ts';
import { fallLookOf } from '#charts/styles/fall-look.ts';
import type { SeriesLooks } from '#charts/styles/series-look.ts';
import { tr } from '#types/tr.ts';
import { hasNoAxes } from './axis-facts.ts';
import { type ElementFacts, elementFacts, fontOf } from './element-facts.ts';
import { formOfGroup } from './form-of-groups.ts';

/**
 * Takes a number counted from 0 and shows it counted from 1, so 0 reads as Point 1. Callers must
 * not add the 1 themselves.
 */
export const pointLabel = (series: string, index: number): string =>
  tr('{series}: Point {number}', { series, number: index + 1 });

/**
 * Settings that the labels leave open are told as null rather than left out, so the key is there
 * even when nothing is stored. A shape that isn't in the list of label shapes is told as a
 * rectangle.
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
  font: fontOf(labels.font),
});

/** Only what series of that kind have. */
function classicSeries(group: ChartGroup, series: ChartSeries): AnyChange {
  // Each spread adds its keys only if its condition holds, so a key that is missing means that the
  // setting doesn't apply to this kind, while null means that it applies but isn't set. Keep that
  // difference when adding a key. A doughnut, for example, gets varied, explosion, firstSliceAngle
  // and holeSize, but no gapWidth unless it has a second plot.
  const { smooth, marker, explosion, inverted, look, pictures, shape } = series;
  const { kind, isSolid, secondPie, filledRadar, gapWidth, overlap, firstSliceAngle, holeSize } = group;
  const isLine = kind === 'line' || kind === 'scatter';
  const isRound = kind === 'pie' || kind === 'doughnut';
  return {
    ...(isLine && !isSolid && { smooth }),
    ...((isLine || (kind === 'radar' && !filledRadar)) &&
      !isSolid && {
        ...markerFacts(marker),
        ...(marker && { markerOutline: marker.look.line ?? {} }),
      }),
    ...((isRound || ((kind === 'bar' || kind === 'bubble') && group.series.length === 1)) && {
      varied: group.varied,
    }),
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
    ...(isSolid && kind === 'bar' && { barShape: shape ?? group.shape }),
    ...(isSolid && !isRound && kind !== 'surface' && { gapDepth: group.gapDepth }),
    ...(kind === 'bubble' && {
      bubbleScale: group.bubbleScale,
      isSizeWidth: group.isSizeWidth,
      showsNegativeBubbles: group.showsNegativeBubbles,
    }),
    ...(secondPie && {
      split: secondPie.split,
      splitAt: secondPie.at ?? null,
      secondPoints:
        secondPie.split === 'cust'
          ? secondPie.points
          : secondPoints(series, secondPie).map(index => numberOfPoint(series, index)),
      secondSize: secondPie.size,
    }),
  };
}

/** Some kinds have no axes, or only those of all their series; and the main axes keep a series of their own. */
function canChangeAxes(group: ChartGroup, { groups, newerForm }: Chart): boolean {
  // Solid and stock groups and the younger forms are ruled out first, so the axis ids are compared
  // just for bars, lines, areas and scatters.
  const { kind, isSolid, isStock, axisIds, series } = group;
  if (newerForm || isSolid || isStock || !['bar', 'line', 'area', 'scatter'].includes(kind)) return false;
  // The axes of the first group count as the main ones; seriesFacts goes by the same rule when it
  // tells secondAxis, so both must change together.
  const main = groups[0]!.axisIds.join();
  if (axisIds.join() !== main) return true;
  // On the main axes a series may leave only if another stays behind, either in its own group or
  // in another group on the same axes. A lone bar series beside a line group on second axes
  // therefore can't move, but one beside a line group on the main axes can.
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
 * The kind adds its own keys through newerNow. A group with bins may be of a kind that has no
 * entry there, which the optional call lets pass.
 */
const newerSeries = (group: ChartGroup): AnyChange => ({
  ...(!hasNoAxes(group) && { gapWidth: group.gapWidth }),
  ...newerNow[group.kind]?.(group),
  ...(group.bins && { bins: group.bins }),
});

/**
 * Solid lines don't count, as they are drawn as bodies with a fill, and neither do filled radars.
 */
const isDrawnAsLine = ({ kind, isSolid, filledRadar }: ChartGroup): boolean =>
  (kind === 'line' && !isSolid) || kind === 'scatter' || (kind === 'radar' && !filledRadar);

/** Only flat marks are drawn with raised edges, and lines have none. Lines without markers have nothing to fill. */
function markFacts(group: ChartGroup, facts: ElementFacts, marker: Marker | null | undefined): ElementFacts {
  // Takes threeD and fill out of the format and puts each back only where it applies. A scatter
  // without markers loses both, one with markers keeps its fill, and a flat bar keeps both.
  const { isSolid, kind } = group;
  const { threeD, fill, ...format } = facts.format;
  const isRaised = !isSolid && kind !== 'line' && kind !== 'scatter';
  const isFilled = !isDrawnAsLine(group) || Boolean(marker);
  return {
    ...facts,
    format: { ...format, ...(isRaised && threeD && { threeD }), ...(isFilled && fill && { fill }) },
  };
}

/** More of them are only told where they have a look of their own. */
const mostPoints = 200;

/** As it is drawn. */
function lookOfPoint(group: ChartGroup, series: ChartSeries, index: number, looks: SeriesLooks): MarkLook {
  // A point without an entry has no look of its own; spreading undefined adds nothing, so the
  // other looks show through.
  const own = series.points[index]?.look;
  // For lines the fill told is that of the marker. The point's own look goes over the series look,
  // and the line resolved by the style then replaces whatever line these two brought.
  if (isDrawnAsLine(group)) {
    const fill = looks.marker(group, series, index)?.look.fill;
    return { ...series.look, ...own, line: looks.line(group, series, index), ...(fill && { fill }) };
  }
  // The order of the spreads differs on purpose of precedence: for most filled kinds the resolved
  // look wins over the stored one, whereas in a waterfall the look for rises and falls lies
  // lowest, then the series, then the point itself.
  if (group.kind !== 'waterfall') return { ...own, ...looks.filled(group, series, index) };
  return { ...fallLookOf(looks, group, series, index), ...series.look, ...own };
}

/**
 * Both undefined and null are told as 'none', and then no size is given.
 */
const markerFacts = (marker: Marker | null | undefined): AnyChange => ({
  marker: marker?.symbol ?? 'none',
  ...(marker && { markerSize: marker.size }),
});

/** Points that look different from others of their series. */
export function lookingPoints(
  group: ChartGroup,
  series: ChartSeries,
  isRound: boolean,
  looks: SeriesLooks,
): readonly ElementFacts[] {
  const { points, values } = series;
  // With varied colors or totals each point is told, up to 200 of them. At 201 values the list
  // falls back to the points that have something of their own.
  const allDiffer = (group.totals !== undefined || group.varied) && values.length <= mostPoints;
  const own = Object.keys(points).map(Number);
  // A marker of null is kept here, since it says that this point has none although its series may
  // have; only undefined means that nothing is said.
  const told = own.filter(
    index => points[index]!.look || points[index]!.inverts || points[index]!.marker !== undefined,
  );
  return (allDiffer ? [...values.keys()] : told).map(index => {
    // Defaults of a destructuring step in for undefined only, so a point whose marker is null
    // keeps null and isn't given the marker of its series.
    const { explosion = series.explosion, inverts, marker = series.marker } = points[index] ?? {};
    // The same conditions by kind as for the whole series, but with the values of the point laid
    // over those of the series. Binned groups aren't told invertsNegative here.
    const now = {
      ...((group.kind === 'bar' || group.kind === 'bubble') &&
        !group.bins && { invertsNegative: inverts ?? series.inverted !== undefined }),
      ...(isRound && { explosion: explosion ?? null }),
      ...(isDrawnAsLine(group) && markerFacts(marker)),
      ...(group.totals && { isTotal: group.totals.includes(index) }),
    };
    // The index is the place in the list of values; names and labels use the number that
    // numberOfPoint makes of it. Looks and totals below still go by the index, so the two must not
    // be mixed up.
    const number = numberOfPoint(series, index);
    const label = pointLabel(series.name, number);
    const name = `series:${series.position}/point:${number}`;
    const look = lookOfPoint(group, series, index, looks);
    return markFacts(group, elementFacts(name, 'point', label, look, now), marker);
  });
}

/**
 * A link is told as a formula with an equals sign in front and wins over a text; without either
 * the text is null.
 */
const trendLabelFacts = ({ text, link, format, rotation, font, place }: TrendLabel): AnyChange => ({
  text: link ? `=${link}` : (text ?? null),
  numberFormat: format ?? null,
  rotation: rotation ?? null,
  font: fontOf(font),
  place: offsetOf(place),
});

/** From where it would stand. */
const offsetOf = ({ x, y, isOffset }: Partial<ManualPlace> = {}) =>
  isOffset ? { x: x ?? 0, y: y ?? 0 } : null;

/** Labels that a person moved, or gave a text of their own. */
export const labelsOfPoints = (series: ChartSeries) =>
  Object.entries(series.pointLabels).flatMap(([index, labels]) => {
    // An entry may be there without labels; an empty list makes flatMap drop it.
    if (!labels) return [];
    const number = numberOfPoint(series, Number(index));
    // Gives a name in two parts, first the point of the series and then the word for a label.
    const label = tr('{series}: {element}', {
      series: pointLabel(series.name, number),
      element: tr('Label'),
    });
    // Text and place come on top of the facts that the labels of a whole series have, as only
    // single labels can be moved or worded.
    const now = {
      ...labelFacts(labels),
      text: labels.link ? `=${labels.link}` : (labels.text ?? null),
      place: offsetOf(labels.place),
    };
    // The name extends that of the point, so it uses the same number as lookingPoints does.
    return [
      elementFacts(`series:${series.position}/point:${number}/label`, 'labels', label, labels.look, now),
    ];
  });

/** `color` is the one that it has by its place. */
export function seriesFacts(
  chart: Chart,
  group: ChartGroup,
  series: ChartSeries,
  color: string,
): readonly ElementFacts[] {
  // Form and axes are told only where they can be changed, so a missing key means that there is no
  // choice to offer. For secondAxis, false means that the series stands on the main axes.
  const combined = {
    ...(canBeCombined(chart) && { form: formOfGroup(group)! }),
    ...(canChangeAxes(group, chart) && {
      secondAxis: group.axisIds.join() !== chart.groups[0]!.axisIds.join(),
    }),
  };
  const name = `series:${series.position}`;
  // Wider than isDrawnAsLine, since solid lines are included here: the color of their place goes
  // to the line, not to the fill.
  const isLine = group.kind === 'line' || isDrawnAsLine(group);
  // What a series gets when it says nothing of its own: a line of 2.25 points or a solid fill,
  // both in the color of its place.
  const usual: MarkLook = isLine ? { line: { color, widthPt: 2.25 } } : { fill: { type: 'solid', color } };
  const { labels, trendlines, errorBars } = series;
  const of = (what: string) => tr('{series}: {element}', { series: series.name, element: what });
  // The line is merged key by key, so a series that states just a width keeps the usual color.
  // Without that step the spread of the series look would replace the whole line. The fill of the
  // marker goes last, as it is what a line has to fill.
  const look = {
    ...usual,
    ...series.look,
    ...(isLine && { line: { ...usual.line, ...series.look.line } }),
    ...(isLine && series.marker?.look.fill && { fill: series.marker.look.fill }),
  };
  // Younger kinds and binned groups don't get the classic keys, nor form and secondAxis.
  const now =
    group.kind in newerNow || group.bins
      ? newerSeries(group)
      : { ...combined, ...classicSeries(group, series) };
  // The series comes first, then its labels, trendlines with their labels, and error bars. The
  // names of the parts start with that of the series; trendlines are told apart by their place in
  // the list, so removing one shifts the names of those after it, and error bars by their
  // direction.
  return [
    markFacts(group, elementFacts(name, 'series', series.name, look, now), series.marker),
    ...(labels
      ? [
          elementFacts(`${name}/labels`, 'labels', of(tr('Labels')), labels.look, {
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
      elementFacts(`${name}/trendline:${at}`, 'trendline', of(tr('Trendline')), lookOfLine(line.line), {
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
            elementFacts(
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
      elementFacts(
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

const sideNames = { x: tr('Horizontal Error Bars'), y: tr('Vertical Error Bars') };

/**
 * Cells win over stored numbers and are told as a formula. Stored numbers are written out as one
 * text, with gaps handed on as undefined, and no numbers at all give null.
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
  // An entry here does two jobs: it gives the keys of the kind, and its mere presence makes
  // seriesFacts treat the kind as a younger one. That is why funnel and sunburst have entries that
  // add nothing; without them they would be told as classic series.
  waterfall: ({ seriesLines }) => ({ connectorLines: seriesLines !== undefined }),
  funnel: () => ({}),
  // A group without settings for its boxes adds no keys.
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
  // Names of branches that aren't stated count as 'none'.
  treemap: ({ branchNames = 'none' }) => ({ branchNames }),
  sunburst: () => ({}),
  // Colors are told only for a map whose regions aren't in groups; a color that isn't set stays in
  // the list as null, so the places of the others hold.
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
