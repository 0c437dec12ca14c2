// Points are known by their numbers among all cells of a series; those whose cells are hidden aren't drawn.
import type { SourceCell } from './source-cells.ts';

export interface ShownPoints {
  /** For each drawn point, its number among all. */
  readonly numbers: readonly number[];
  /** Some programs keep only the values that show, and count the points of a part over these. */
  readonly countsShown: boolean;
}

/** `keptCount` tells how many values the part keeps. Nothing where hidden cells are drawn, too. */
export function shownPoints(
  cells: readonly SourceCell[] | undefined,
  keptCount?: number,
): ShownPoints | undefined {
  if (!cells?.some(({ place }) => place !== undefined)) return undefined;
  const numbers = cells.map(({ place }, at) => place ?? at);
  return { numbers, countsShown: keptCount === cells.length && isGapped(numbers) };
}

/** Whether points before the last drawn one are hidden. */
export const isGapped = (numbers: readonly number[]): boolean => numbers.some((number, at) => number !== at);

/** What a part says of points by their numbers, for those that are drawn. */
export function saidOfShown<Said>(
  said: Readonly<Record<number, Said>>,
  points: ShownPoints | undefined,
): Readonly<Record<number, Said>> {
  const stored = Object.entries(said);
  if (!points || points.countsShown || stored.length === 0) return said;
  const places = new Map(points.numbers.map((number, at) => [number, at]));
  return Object.fromEntries(
    stored.flatMap(([number, each]) => {
      const at = places.get(Number(number));
      return at === undefined ? [] : [[at, each]];
    }),
  );
}
