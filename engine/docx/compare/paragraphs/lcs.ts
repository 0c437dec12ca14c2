// What two lists have in common, in order: the base of every comparison.

/** The places of two equal elements. Pairs rise on both sides. */
export type Pair = readonly [inA: number, inB: number];

/** A table of four bytes a cell: beyond this, only the two ends of the lists are matched. */
const MOST_CELLS = 25_000_000;

/** Without a weight, long elements count for more: text keeps as many letters as it can, and whole words. */
export type Weight<T> = (element: T) => number;
const byLength = (element: { readonly length: number }) => element.length;

export function lcs<T extends { readonly length: number }>(
  a: readonly T[],
  b: readonly T[],
  weight: Weight<T> = byLength,
): Pair[] {
  const { head, tail } = commonEnds(a, b);
  const [toA, toB] = [a.length - tail, b.length - tail];
  const middle = middleLcs(a.slice(head, toA), b.slice(head, toB), weight);
  return [
    ...indexes(head).map((at): Pair => [at, at]),
    ...middle.map(([i, j]): Pair => [i + head, j + head]),
    ...indexes(tail).map((at): Pair => [toA + at, toB + at]),
  ];
}

/** The same, for lists that begin and end differently. */
function middleLcs<T extends { readonly length: number }>(
  a: readonly T[],
  b: readonly T[],
  weight: Weight<T> = byLength,
): Pair[] {
  const [rows, columns] = [a.length, b.length];
  if (rows === 0 || columns === 0) return [];
  if (rows * columns > MOST_CELLS) return endPairs(a, b);
  const width = columns + 1;
  const totals = new Uint32Array((rows + 1) * width);
  for (let i = rows - 1; i >= 0; i--) {
    const weighed = weight(a[i]!);
    for (let j = columns - 1; j >= 0; j--) {
      const at = i * width + j;
      const without = Math.max(totals[at + width]!, totals[at + 1]!);
      totals[at] = a[i] === b[j] ? Math.max(without, totals[at + width + 1]! + weighed) : without;
    }
  }
  const pairs: Pair[] = [];
  for (let [i, j] = [0, 0]; i < rows && j < columns; ) {
    const at = i * width + j;
    if (a[i] === b[j] && totals[at] === totals[at + width + 1]! + weight(a[i]!)) pairs.push([i++, j++]);
    else if (totals[at + width]! >= totals[at + 1]!) i++;
    else j++;
  }
  return pairs;
}

function endPairs<T>(a: readonly T[], b: readonly T[]): Pair[] {
  const { head, tail } = commonEnds(a, b);
  return [
    ...indexes(head).map((at): Pair => [at, at]),
    ...indexes(tail).map((at): Pair => [a.length - tail + at, b.length - tail + at]),
  ];
}

function commonEnds<T>(a: readonly T[], b: readonly T[]): { readonly head: number; readonly tail: number } {
  const most = Math.min(a.length, b.length);
  let head = 0;
  while (head < most && a[head] === b[head]) head++;
  let tail = 0;
  while (tail < most - head && a[a.length - 1 - tail] === b[b.length - 1 - tail]) tail++;
  return { head, tail };
}

const indexes = (length: number) => Array.from({ length }, (_, at) => at);
