/** The places of lines that are counted from 1, the nearest to `from` first, and none further away than `most`. */
export function* outward(from: number, most: number): Iterable<number> {
  yield from;
  for (let by = 1; by <= most; by++) {
    yield from + by;
    if (from > by) yield from - by;
  }
}
