// The tree behind treemaps and sunbursts.
import type { ChartSeries } from '#charts/model/series.ts';

export interface Branch {
  readonly name: string;
  readonly size: number;
  /** The place of its outermost branch among these, as they stand in the data; it gives the color. */
  readonly color: number;
  /** Of a leaf, its point. */
  readonly point?: number;
  /** The largest first. */
  readonly children: readonly Branch[];
}

interface Growing {
  name: string;
  size: number;
  point?: number;
  children: Growing[];
}

/** Points without a size have no leaf. A name that comes again after another one begins another branch. */
export function hierarchyOf({ categories, outerCategories = [], values }: ChartSeries): readonly Branch[] {
  const root: Growing = { name: '', size: 0, children: [] };
  const levels = [...outerCategories.toReversed(), categories];
  for (const [point, size] of values.entries()) {
    if (!(size !== undefined && size > 0)) continue;
    let parent = root;
    for (const name of levels.map(names => names[point] ?? '').filter(Boolean)) {
      const last = parent.children.at(-1);
      const own = last?.name === name ? last : { name, size: 0, children: [] };
      if (own !== last) parent.children.push(own);
      own.size += size;
      parent = own;
    }
    parent.point ??= point;
  }
  return grown(root.children);
}

const grown = (children: readonly Growing[], color?: number): readonly Branch[] =>
  children
    .map(
      ({ name, size, point, children: own }, index): Branch => ({
        name,
        size,
        color: color ?? index,
        children: grown(own, color ?? index),
        ...(point !== undefined && { point }),
      }),
    )
    .sort((one, other) => other.size - one.size);
