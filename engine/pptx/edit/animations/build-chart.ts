// Has a chart come all at once, or by its series, its categories or their single points.
import { create } from '#core/lossless/edit.ts';
import type { LosslessNode } from '#core/lossless/node.ts';
import { playInParts } from './play-in-parts.ts';

export const chartBuilds = ['whole', 'series', 'category', 'seriesElement', 'categoryElement'] as const;
export type ChartBuild = (typeof chartBuilds)[number];

export interface ChartCounts {
  readonly series: number;
  readonly categories: number;
}

/** As files name the ways. */
const storedBuilds = {
  series: 'series',
  category: 'category',
  seriesElement: 'seriesEl',
  categoryElement: 'categoryEl',
} as const;

const part = (seriesIdx: number, categoryIdx: number, bldStep: string) =>
  create('p:graphicEl', {}, [create('a:chart', { seriesIdx, categoryIdx, bldStep })]);

/** What stands around the marks: axes, titles and the legend. */
const around = () => part(-3, -3, 'gridLegend');

/** In place of a number: all of them. */
const all = -4;

const numbersTo = (count: number) => Array.from({ length: count }, (_, number) => number);

function partsOf(by: Exclude<ChartBuild, 'whole'>, counts: ChartCounts): readonly LosslessNode[] {
  const [series, categories] = [numbersTo(counts.series), numbersTo(counts.categories)];
  switch (by) {
    case 'series':
      return series.map(each => part(each, all, 'series'));
    case 'category':
      return categories.map(each => part(all, each, 'category'));
    case 'seriesElement':
      return series.flatMap(one => categories.map(other => part(one, other, 'ptInSeries')));
    case 'categoryElement':
      return categories.flatMap(other => series.map(one => part(one, other, 'ptInCategory')));
  }
}

/** `withAxes`: what stands around the marks comes first; without it, that is there from the beginning. */
export function buildChart(
  slide: LosslessNode,
  place: number,
  { by, withAxes }: { readonly by: ChartBuild; readonly withAxes: boolean },
  countsOf: (id: string) => ChartCounts,
): void {
  const parts = (id: string) =>
    by === 'whole'
      ? [{}]
      : [...(withAxes ? [around()] : []), ...partsOf(by, countsOf(id))].map(target => ({ target }));
  playInParts(slide, place, parts, line => {
    const told =
      by === 'whole'
        ? create('p:bldAsOne')
        : create('p:bldSub', {}, [
            create('a:bldChart', { bld: storedBuilds[by], ...(withAxes ? {} : { animBg: 0 }) }),
          ]);
    line.children = [told];
  });
}
