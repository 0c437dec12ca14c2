// Values over a timeline as a series with one value for each step.
import type { DateSystem } from '#formats/dates/serials.ts';
import { ERR, FormulaError } from '#xlsx/formula/values/errors.ts';
import { array, int } from '#xlsx/functions/arguments.ts';
import type { FunctionArgument } from '#xlsx/functions/contract.ts';
import { mean, median } from '#xlsx/functions/statistics/averages.ts';
import { detectAxis, type TimeAxis } from './time-axis.ts';

/**
 * The index into `values` is the step on `axis`, with the first time at 0.
 */
export interface Series {
  readonly values: readonly number[];
  readonly axis: TimeAxis;
  /** In days; of months their mean length. */
  readonly step: number;
}

/**
 * Limits both the rows read and the steps they span, since a few times far apart could ask for a
 * huge array.
 */
const mostPoints = 100_000;
/** More missing steps than this share make no series. */
const mostMissing = 0.3;

type Aggregate = (values: readonly number[]) => number;
const sum: Aggregate = values => values.reduce((total, value) => total + value, 0);
/**
 * Has a name because etsSeries compares with it: only a count has an answer for no values.
 */
const count: Aggregate = values => values.length;

/** By their numbers from 1, what becomes of several values at one time. */
const aggregates: readonly Aggregate[] = [
  mean,
  count,
  count,
  values => values.reduce((most, value) => Math.max(most, value)),
  median,
  values => values.reduce((least, value) => Math.min(least, value)),
  sum,
];

/**
 * A null value is a known time with a blank amount.
 */
interface Point {
  readonly time: number;
  readonly value: number | null;
}

/**
 * `values` and `timeline` are places in the arguments. Rows blank in both are dropped; an amount
 * without a time is an error.
 */
function pointsOf(args: readonly FunctionArgument[], values: number, timeline: number): Point[] {
  const [amounts, times] = [array(args, values).data, array(args, timeline).data];
  if (amounts.length !== times.length) throw ERR.na;
  if (times.length > mostPoints) throw ERR.num;
  const points: Point[] = [];
  times.forEach((time, at) => {
    const value = amounts[at];
    for (const each of [time, value]) if (each instanceof FormulaError) throw each;
    if (value !== null && typeof value !== 'number') throw ERR.value;
    if (typeof time === 'number') points.push({ time, value });
    else if (time !== null || value !== null) throw ERR.value;
  });
  // Later steps take the first and last entries as the ends of the timeline.
  return points.sort((one, other) => one.time - other.time);
}

/** Reads the values and their times; `options` is the place of the data completion and, behind it, the aggregation. */
export function etsSeries(
  args: readonly FunctionArgument[],
  first: number,
  options: number,
  system: DateSystem,
): Series {
  const completion = int(args, options, 1);
  // Both 0 and 1 pick the mean, and numbers above 7 find nothing. A negative number would be
  // raised to 1 here, so it is refused separately below.
  const aggregate = aggregates[Math.max(int(args, options + 1, 1), 1) - 1];
  if ((completion !== 0 && completion !== 1) || !aggregate || int(args, options + 1, 1) < 0) throw ERR.num;
  const points = pointsOf(args, first, first + 1);
  const times = [...new Set(points.map(({ time }) => time))];
  const axis = detectAxis(times, system);
  const slotOf = (time: number) => Math.round(axis(time) ?? Number.NaN);
  const last = slotOf(times.at(-1)!);
  // Needs at least two steps, and also catches NaN, before the array is made.
  if (!(last >= 1 && last < mostPoints)) throw ERR.num;
  const slots = Array.from({ length: last + 1 }, (): number[] => []);
  const used = new Set<number>();
  for (const { time, value } of points) {
    const slot = slots[slotOf(time)];
    if (!slot) throw ERR.num;
    // Marked even for a blank amount, so that counting gives 0 there instead of a gap.
    used.add(slotOf(time));
    if (value !== null) slot.push(value);
  }
  const known = slots.map((values, index) => {
    const isCount = aggregate === count && used.has(index);
    return values.length > 0 || isCount ? aggregate(values) : undefined;
  });
  const missing = known.filter(value => value === undefined).length;
  // One gap in five steps is 20% and passes; two are 40% and don't. This also guarantees
  // interpolate at least one known value.
  if (missing === known.length || missing > mostMissing * known.length) throw ERR.num;
  return {
    values: completion === 1 ? interpolate(known) : known.map(value => value ?? 0),
    axis,
    step: (times.at(-1)! - times[0]) / last,
  };
}

/** Gaps are filled along a line; before the first and behind the last value they repeat it. */
function interpolate(known: readonly (number | undefined)[]): number[] {
  const places = known.flatMap((value, index) => (value === undefined ? [] : [index]));
  // Only moves forward, as the gaps are visited in order, so the whole pass stays linear.
  let next = 0;
  return known.map((value, index) => {
    if (value !== undefined) return value;
    while (next < places.length && places[next] < index) next++;
    const [before, after] = [places[next - 1], places[next]];
    if (before === undefined) return known[after]!;
    if (after === undefined) return known[before]!;
    // Between 2 at index 1 and 8 at index 4, index 2 gets 2 + 6 · 1 / 3 = 4.
    return known[before]! + ((known[after]! - known[before]!) * (index - before)) / (after - before);
  });
}
