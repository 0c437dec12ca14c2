// The outer levels of categories: a name below its group, between lines.

export interface CategoryGroup {
  readonly start: number;
  /** The first category behind it. */
  readonly end: number;
  readonly text: string;
}

/** For each level, from the inside out. A group ends where its level or one around it has the next name. */
export function categoryGroups(
  levels: readonly (readonly string[])[],
  count: number,
): readonly (readonly CategoryGroup[])[] {
  const begins = (level: number, index: number) =>
    index === 0 || levels.slice(level).some(names => names[index]?.trim());
  return levels.map((names, level) => {
    const starts = Array.from({ length: count }, (_, index) => index).filter(index => begins(level, index));
    return starts.map((start, place) => ({
      start,
      end: starts[place + 1] ?? count,
      text: names[start]?.trim() ?? '',
    }));
  });
}
