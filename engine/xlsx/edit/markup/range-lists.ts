// Lists of ranges, as rules, checks and links of a sheet name their cells.
import { type Range, rangesMeet, rangesTouch } from '#xlsx/model/address.ts';

/** What lies outside of the areas; the very list where nothing lies in them. */
export function rangesBeside(ranges: readonly Range[], areas: readonly Range[]): readonly Range[] {
  return areas.reduce<readonly Range[]>(
    (left, area) => (rangesTouch(left, area) ? left.flatMap(range => partsBeside(range, area)) : left),
    ranges,
  );
}

/** The parts of a range that lie outside of another: above it, below it, and on both sides. */
function partsBeside(range: Range, cut: Range): readonly Range[] {
  if (!rangesMeet(range, cut)) return [range];
  const { top, left, bottom, right } = range;
  const [first, last] = [Math.max(top, cut.top), Math.min(bottom, cut.bottom)];
  return [
    { ...range, bottom: cut.top - 1 },
    { ...range, top: cut.bottom + 1 },
    { top: first, bottom: last, left, right: cut.left - 1 },
    { top: first, bottom: last, left: cut.right + 1, right },
  ].filter(part => part.top <= part.bottom && part.left <= part.right);
}

/** The same cells in fewer ranges, where one goes on right below or beside another. */
export function joinedRanges(ranges: readonly Range[]): readonly Range[] {
  if (ranges.length < 2) return ranges;
  const below = joinedAlong(ranges, 'left', 'right', 'top', 'bottom');
  return joinedAlong(below, 'top', 'bottom', 'left', 'right');
}

type Edge = keyof Range;

/** Keeps the order of those that stay apart: the first one stands for the cell that formulas are written for. */
function joinedAlong(
  ranges: readonly Range[],
  low: Edge,
  high: Edge,
  first: Edge,
  last: Edge,
): readonly Range[] {
  const bands = Map.groupBy(ranges, range => `${range[low]}:${range[high]}`);
  if (bands.size === ranges.length) return ranges;
  return [...bands.values()].flatMap(band => {
    const joined: Range[] = [];
    for (const range of band.toSorted((one, other) => one[first] - other[first])) {
      const before = joined.at(-1);
      if (before && range[first] <= before[last] + 1) {
        joined[joined.length - 1] = { ...before, [last]: Math.max(before[last], range[last]) };
      } else joined.push(range);
    }
    return joined;
  });
}
