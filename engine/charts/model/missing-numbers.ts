// Decks reach their window as JSON, which has no `undefined`: null stands there for the numbers that a series lacks, and
// would be drawn as 0.
import { remembered } from '#core/lists/remembered.ts';
import type { Chart } from './chart.ts';
import type { ChartSeries, Values } from './series.ts';

/** The chart itself where it has no such null; else the same one each time that it is drawn. */
export const withMissingNumbers = remembered((chart: Chart): Chart => {
  const groups = mapped(chart.groups, group => changed(group, { series: mapped(group.series, withHoles) }));
  return changed(chart, { groups });
});

const withHoles = (series: ChartSeries): ChartSeries =>
  changed(series, {
    ...holesIn(series, ['values', 'xValues', 'sizes', 'categoryValues']),
    errorBars: mapped(series.errorBars, bars => changed(bars, holesIn(bars, ['plus', 'minus']))),
  });

function holesIn<Name extends string>(
  record: { readonly [name in Name]?: Values },
  names: readonly Name[],
): { [name in Name]?: Values } {
  const found = names.flatMap(name => {
    const values: readonly unknown[] | undefined = record[name];
    return values?.includes(null) ? [[name, record[name]!.map(value => value ?? undefined)]] : [];
  });
  return Object.fromEntries(found);
}

/** The list itself where none of its items became another. */
function mapped<Item>(items: readonly Item[], change: (item: Item) => Item): readonly Item[] {
  const next = items.map(change);
  return next.every((item, index) => item === items[index]) ? items : next;
}

function changed<Whole extends object>(whole: Whole, change: Partial<Whole>): Whole {
  const names = Object.keys(change) as (keyof Whole)[];
  return names.every(name => change[name] === whole[name]) ? whole : { ...whole, ...change };
}
