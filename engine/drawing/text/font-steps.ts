// The sizes that growing and shrinking letters go through.
const sizes = [
  8, 9, 10, 10.5, 11, 12, 14, 16, 18, 20, 24, 28, 32, 36, 40, 44, 48, 54, 60, 66, 72, 80, 88, 96,
];

/** The next larger or smaller size, in points. */
export function nextFontSize(size: number, by: 1 | -1): number {
  const next =
    by > 0
      ? (sizes.find(each => each > size) ?? size + 10)
      : (sizes.findLast(each => each < size) ?? size - 1);
  return Math.min(Math.max(next, 1), 4000);
}
