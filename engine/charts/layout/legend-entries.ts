// What a legend tells: a key and a name for each series and trendline, or for each point of a chart whose points have
// colors of their own.

import type { Chart, ChartGroup } from '#charts/model/chart.ts';
import { lookOfLine, type MarkLook } from '#charts/model/looks.ts';
import { groupsOf } from '#charts/model/map.ts';
import { type ChartSeries, type Marker, numberOfPoint } from '#charts/model/series.ts';
import type { FormatValue } from '#charts/scales/number-text.ts';
import { fallKinds, fallLook, fallNames } from '#charts/styles/fall-look.ts';
import type { SeriesLooks } from '#charts/styles/series-look.ts';
import type { Outline } from '#drawing/model/paint.ts';
import type { SceneFont } from '#types/scene.ts';
import { isStacked } from './data-ranges.ts';
import { hierarchyOf } from './hierarchy.ts';
import { surfaceBands } from './surface-bands.ts';

/**
 * Holds either a fill, for a patch, or a line, perhaps with a marker; keyOf never gives both.
 */
export interface SeriesKey {
  readonly fill?: MarkLook;
  readonly line?: Outline;
  readonly marker?: { readonly marker: Marker; readonly look: MarkLook };
}

export interface LegendEntry extends SeriesKey {
  /** By which the file knows it: its number among all series, or points, and then trendlines. */
  readonly index: number;
  readonly text: string;
  readonly font: SceneFont;
}

const lineKinds = new Set(['line', 'scatter', 'radar']);

/** The sign by which a series is known. */
export function keyOf(group: ChartGroup, series: ChartSeries, looks: SeriesLooks): SeriesKey {
  // Filled radars and solid line charts cover areas, so they get a patch although their kinds are
  // in lineKinds.
  if (!lineKinds.has(group.kind) || group.filledRadar || (group.isSolid && group.kind === 'line')) {
    return { fill: looks.filled(group, series) };
  }
  const marker = looks.marker(group, series);
  return { line: looks.line(group, series), ...(marker && { marker }) };
}

type Stated = SeriesKey & { readonly text: string; readonly index?: number };

/**
 * Numbers are given before entries are turned around or hidden, because legend.hidden and
 * legend.entryFonts are looked up by them.
 */
export function legendEntries(chart: Chart, looks: SeriesLooks, format: FormatValue): LegendEntry[] {
  const { groups, legend, font } = chart;
  let count = 0;
  // An index that the entry brings replaces the counted one, but the count goes on all the same:
  // after a sole group of three points the first trendline gets 3.
  const numbered = (entry: Stated) => ({ index: count++, ...entry });
  const series = groups.flatMap(group => {
    if (group.surface)
      return surfaceBands(chart, group, looks, format).map(({ text, look }) =>
        numbered({ text, fill: look }),
      );
    const entries = seriesEntries(group, looks).map(numbered);
    // Stacks stand in the order in which the eye meets them.
    return turnsAround(group, legend?.position) ? entries.toReversed() : entries;
  });
  // Begins only when the series of all groups are numbered: with two series, the first trendline
  // gets 2, whichever of them it belongs to. The color of the text stands unless the look of the
  // line brings its own.
  const trends = groups.flatMap(group =>
    group.series.flatMap(({ trendlines }) =>
      trendlines.map(({ name, line }) =>
        numbered({ text: name, line: { color: font.color, ...lookOfLine(line).line } }),
      ),
    ),
  );
  return [...series, ...trends]
    .filter(({ index }) => !legend?.hidden.includes(index))
    .map(entry => ({ ...entry, font: legend?.entryFonts[entry.index] ?? legend?.font ?? font }));
}

/** In the order of the series, or of their points. */
function seriesEntries(group: ChartGroup, looks: SeriesLooks): Stated[] {
  const [first] = group.series;
  if (group.kind === 'waterfall')
    return fallKinds.map(kind => ({ text: fallNames[kind], fill: fallLook(looks, kind) }));
  if (first && (group.kind === 'treemap' || group.kind === 'sunburst')) {
    // Branches come largest first; sorting by color brings back their order in the data. With A of
    // 2 before B of 5, hierarchyOf gives B, A with the colors 1, 0, and the legend tells A, B.
    const branches = hierarchyOf(first).toSorted((one, other) => one.color - other.color);
    return branches.map(({ name, color, point }) => ({
      text: name,
      fill: {
        ...looks.lookAt(color, branches.length),
        ...(point !== undefined && first.points[point]?.look),
      },
    }));
  }
  if (group.map && first) {
    const groups = groupsOf(group.map);
    return groups.map((text, at) => ({ text, fill: looks.lookAt(at, groups.length) }));
  }
  if (group.varied && first) {
    // Only the first series is told. A point without a category is named by its place counted from
    // one, so the point at 2 reads 3.
    return first.values.map((_, point) => ({
      index: numberOfPoint(first, point),
      text: first.categories[point] ?? String(point + 1),
      fill: looks.filled(group, first, point),
    }));
  }
  return group.series.map(each => ({ text: each.name, ...keyOf(group, each, looks) }));
}

function turnsAround(
  { kind, grouping, level, isSolid, varied }: ChartGroup,
  position: string | undefined,
): boolean {
  if (kind !== 'bar' || varied) return false;
  const isBeside = position === 'r' || position === 'l';
  // Level bars turn around when clustered, if the legend is beside them or they are solid; others
  // only when stacked and beside it. The corner tr doesn't count as beside, though placeLegend
  // gives it a single column, too.
  if (level) return grouping === 'clustered' && (isBeside || isSolid);
  return isBeside && isStacked({ grouping });
}
