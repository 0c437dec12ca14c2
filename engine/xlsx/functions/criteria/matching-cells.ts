// The cells that meet several criteria at once, each on a range of its own of the same size.
import { Arr, type Scalar, scalarOf } from '#xlsx/formula/values/arr.ts';
import { ERR } from '#xlsx/formula/values/errors.ts';
import { array, assertRange } from '#xlsx/functions/arguments.ts';
import type { FunctionArgument } from '#xlsx/functions/contract.ts';
import { type Criterion, criterionOf } from './criterion.ts';
import type { Hits } from './equal-cells.ts';
import { keptPair } from './kept-hits.ts';

interface Pair {
  readonly data: readonly Scalar[];
  readonly criterion: Criterion;
  readonly hits: Hits | undefined;
}

export interface MatchingCells {
  /** Places in reading order, in ascending order. */
  readonly places: ArrayLike<number>;
  /** The cells behind the used part of the sheet that meet the criteria too; all of them are blank. */
  readonly behind: number;
  /** The rows and columns that were read of each range. */
  readonly rows: number;
  readonly cols: number;
}

/** The whole size of a range, with what wasn't read because the sheet holds nothing there. */
export function wholeSize({ value, beyond }: FunctionArgument): { rows: number; cols: number } {
  const [rows, cols] = value instanceof Arr ? [value.rows, value.cols] : [1, 1];
  return { rows: rows + (beyond?.rows ?? 0), cols: cols + (beyond?.columns ?? 0) };
}

const extended = new WeakMap<readonly Scalar[], Arr>();

/** The array with blank cells up to that size. Ranges on sheets of different length are read to different ends. */
export function extendedTo(source: Arr, rows: number, cols: number): Arr {
  if (source.rows === rows && source.cols === cols) return source;
  const known = extended.get(source.data);
  if (known?.rows === rows && known.cols === cols) return known;
  const data: Scalar[] = new Array(rows * cols).fill(null);
  for (let row = 0; row < Math.min(rows, source.rows); row++) {
    for (let column = 0; column < Math.min(cols, source.cols); column++) {
      data[row * cols + column] = source.data[row * source.cols + column];
    }
  }
  const made = new Arr(rows, cols, data);
  extended.set(source.data, made);
  return made;
}

/**
 * The cells that meet all pairs of range and criterion from `first` on. `values`, where results are taken from, must have
 * the same size.
 */
export function criteriaHits(
  args: readonly FunctionArgument[],
  first: number,
  values?: FunctionArgument,
): MatchingCells {
  const given = args.slice(first);
  if (given.length === 0 || given.length % 2 !== 0) throw ERR.value;
  const ranges = given.filter((_, index) => index % 2 === 0);
  const all = values ? [...ranges, values] : ranges;
  all.forEach(assertRange);
  const whole = wholeSize(all[0]);
  if (all.some(each => wholeSize(each).rows !== whole.rows || wholeSize(each).cols !== whole.cols))
    throw ERR.value;
  const arrays = all.map(({ value }) => (value instanceof Arr ? value : Arr.scalar(value)));
  const rows = Math.max(...arrays.map(each => each.rows));
  const cols = Math.max(...arrays.map(each => each.cols));
  const pairs = ranges.map((_, index): Pair => {
    const wanted = scalarOf(given[index * 2 + 1].value);
    const criterion = criterionOf(wanted);
    const { data } = extendedTo(array(ranges, index), rows, cols);
    return { data, criterion, hits: keptPair(data, wanted, criterion) };
  });
  const behind = pairs.every(pair => pair.criterion.matches(null))
    ? whole.rows * whole.cols - rows * cols
    : 0;
  return { places: placesOf(pairs), behind, rows, cols };
}

function placesOf(pairs: readonly Pair[]): ArrayLike<number> {
  const known = pairs.filter(pair => pair.hits !== undefined);
  if (known.length === 0) return scanned(pairs);
  const base = known.reduce((one, other) =>
    other.hits!.places.length < one.hits!.places.length ? other : one,
  );
  if (pairs.length === 1) return base.hits!.places;
  const others = pairs.filter(pair => pair !== base);
  const found: number[] = [];
  for (let index = 0; index < base.hits!.places.length; index++) {
    const at = base.hits!.places[index];
    const met = ({ data, criterion, hits }: Pair) => (hits ? hits.has(at) : criterion.matches(data[at]));
    if (others.every(met)) found.push(at);
  }
  return found;
}

function scanned([first, ...others]: readonly Pair[]): number[] {
  const found: number[] = [];
  for (let at = 0; at < first.data.length; at++) {
    if (!first.criterion.matches(first.data[at])) continue;
    if (others.every(({ data, criterion }) => criterion.matches(data[at]))) found.push(at);
  }
  return found;
}
