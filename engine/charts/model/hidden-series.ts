// A series whose cells are all hidden keeps its place, name and color, and isn't drawn.
import { remembered } from '#core/lists/remembered.ts';
import type { Chart, ChartLegend } from './chart.ts';

/** The chart itself where all its series show. */
export const withoutHiddenSeries = remembered((chart: Chart): Chart => {
  const all = chart.groups.flatMap(({ series }) => series);
  if (!all.some(({ isHidden }) => isHidden)) return chart;
  const groups = chart.groups
    .map(group => ({ ...group, series: group.series.filter(({ isHidden }) => !isHidden) }))
    .filter(({ series }) => series.length > 0);
  // A legend numbers the series, and then their trendlines.
  const entries = [...all, ...all.flatMap(series => series.trendlines.map(() => series))];
  const shown = entries.flatMap(({ isHidden }, at) => (isHidden ? [] : [at]));
  return { ...chart, groups, ...(chart.legend && { legend: renumbered(chart.legend, shown) }) };
});

const renumbered = (legend: ChartLegend, shown: readonly number[]): ChartLegend => ({
  ...legend,
  hidden: legend.hidden.map(index => shown.indexOf(index)),
  entryFonts: Object.fromEntries(
    shown.flatMap((before, at) => {
      const font = legend.entryFonts[before];
      return font ? [[at, font]] : [];
    }),
  ),
});
