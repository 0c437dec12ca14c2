// Numbers counted in steps, as histograms show them, and sums by category, as Pareto charts do.
import type { Binning } from '#charts/model/binning.ts';

/**
 * One bar of the histogram, with its range already written out as text, so the numbers behind the
 * edges are gone from here on.
 */
export interface Bin {
  readonly text: string;
  readonly count: number;
}

/**
 * A tiny stated width against a wide range would otherwise ask for an array of huge length.
 */
const mostBins = 1000;

/** Without a stated width, one that fits numbers of a normal distribution. */
function binWidth(values: readonly number[], low: number, high: number, { width, count }: Binning): number {
  if (width && width > 0) return width;
  // Equal numbers leave no range to divide, and a width of 0 would break the divisions by it
  // later, hence 1.
  if (count && count > 0) return (high - low) / count || 1;
  const mean = values.reduce((sum, value) => sum + value / values.length, 0);
  const squares = values.reduce((sum, value) => sum + (value - mean) ** 2, 0);
  const deviation = values.length > 1 ? Math.sqrt(squares / (values.length - 1)) : 0;
  // Scott's rule: the width grows with the deviation and shrinks with the cube root of how many
  // numbers there are.
  const usual = 3.49 * deviation * values.length ** (-1 / 3);
  // Two significant digits keep the edges readable: 3.4567 becomes 3.5. A deviation of 0 gives 1.
  return usual > 0 ? Number(usual.toPrecision(2)) : 1;
}

export function binsOf(values: readonly number[], rules: Binning, format: (value: number) => string): Bin[] {
  if (values.length === 0) return [];
  const { underflow, overflow, isLeftClosed } = rules;
  const ends = [
    values.reduce((one, other) => Math.min(one, other)),
    values.reduce((one, other) => Math.max(one, other)),
  ] as const;
  const low = underflow ?? ends[0];
  // An overflow below the underflow gives an empty range and one bin, not a negative count.
  const high = Math.max(overflow ?? ends[1], low);
  const width = binWidth(values, low, high, rules);
  // The small subtraction absorbs rounding errors: a quotient of 3.0000000000000004 makes 3 bins,
  // not 4.
  const count = Math.min(Math.max(Math.ceil((high - low) / width - 1e-9), 1), mostBins);
  const counted = new Array<number>(count).fill(0);
  let [below, above] = [0, 0];
  for (const value of values) {
    if (underflow !== undefined && (isLeftClosed ? value < underflow : value <= underflow)) below++;
    else if (overflow !== undefined && (isLeftClosed ? value >= overflow : value > overflow)) above++;
    else {
      const place = (value - low) / width;
      const bin = isLeftClosed ? Math.floor(place + 1e-9) : Math.ceil(place - 1e-9) - 1;
      // The outermost numbers can fall just outside: from 0 to 30 in steps of 10, 30 gives bin 3
      // when left-closed and 0 gives bin -1 when right-closed. They belong to bins 2 and 0.
      counted[Math.min(Math.max(bin, 0), count - 1)]!++;
    }
  }
  // Digits that are small against a bin's width tell nobody anything.
  const digits = Math.min(Math.max(2 - Math.floor(Math.log10(width)), 0), 20);
  // A width of 0.25 gives 3 digits, one of 5 gives 2.
  const edge = (index: number) => format(Number((low + index * width).toFixed(digits)));
  const bins = counted.map((each, index): Bin => {
    // The outermost edges belong to their bins in any case.
    const isFirst = index === 0 && underflow === undefined;
    const isLast = index === count - 1 && overflow === undefined;
    const [open, close] = [isLeftClosed || isFirst ? '[' : '(', !isLeftClosed || isLast ? ']' : ')'];
    return { text: `${open}${edge(index)}, ${edge(index + 1)}${close}`, count: each };
  });
  return [
    ...(underflow === undefined
      ? []
      : [{ text: `${isLeftClosed ? '<' : '≤'} ${format(underflow)}`, count: below }]),
    ...bins,
    ...(overflow === undefined
      ? []
      : [{ text: `${isLeftClosed ? '≥' : '>'} ${format(overflow)}`, count: above }]),
  ];
}

export interface CategorySum {
  readonly name: string;
  readonly sum: number;
}

/** One sum for each name, the largest first. */
export function sumsOf(names: readonly string[], values: readonly (number | undefined)[]): CategorySum[] {
  const sums = new Map<string, number>();
  for (const [index, value] of values.entries()) {
    const name = names[index] ?? String(index + 1);
    sums.set(name, (sums.get(name) ?? 0) + (value ?? 0));
  }
  // The sort is stable, so names with equal sums stay in the order in which they first came.
  return [...sums].map(([name, sum]) => ({ name, sum })).sort((one, other) => other.sum - one.sum);
}
