// What the bars of a waterfall look like, by what they tell.
import type { ChartGroup } from '#charts/model/chart.ts';
import type { MarkLook } from '#charts/model/looks.ts';
import type { ChartSeries } from '#charts/model/series.ts';
import { tr } from '#types/tr.ts';
import type { SeriesLooks } from './series-look.ts';

/**
 * A kind's place in this list is its color position, and the list's length is the color count, so
 * reordering or adding kinds recolors the bars.
 */
export const fallKinds = ['Increase', 'Decrease', 'Total'] as const;

/**
 * The key type keeps a kind without a name here from compiling.
 */
export const fallNames: Readonly<Record<(typeof fallKinds)[number], string>> = {
  Increase: tr('Increase ¦of a number'),
  Decrease: tr('Decrease ¦of a number'),
  Total: tr('Total ¦of numbers'),
};

/** What a bar tells. */
const fallKind = ({ totals = [] }: ChartGroup, { values }: ChartSeries, index: number) =>
  totals.includes(index) ? 'Total' : (values[index] ?? 0) < 0 ? 'Decrease' : 'Increase';

/** Of a single bar. */
export const fallLookOf = (
  looks: SeriesLooks,
  group: ChartGroup,
  series: ChartSeries,
  index: number,
): MarkLook => fallLook(looks, fallKind(group, series, index));

/**
 * The series' own look plays no part. Without a palette, in style 3, `Decrease` sits at 2/4 and
 * keeps the plain accent, while `Total` at 3/4 gets a 65% tint.
 */
export const fallLook = (looks: SeriesLooks, kind: (typeof fallKinds)[number]): MarkLook =>
  looks.lookAt(fallKinds.indexOf(kind), fallKinds.length);
