// Which lines of an edited outline are which of the old ones.

/** New places with their old ones: lines that read the same in the same order, and between them those that were changed. */
export function pairedItems(old: readonly string[], next: readonly string[]): ReadonlyMap<number, number> {
  // How many lines the rest of both have in common, from each pair of places on.
  const common = Array.from({ length: old.length + 1 }, () => new Array<number>(next.length + 1).fill(0));
  for (let a = old.length - 1; a >= 0; a--)
    for (let b = next.length - 1; b >= 0; b--)
      common[a]![b] =
        old[a] === next[b] ? common[a + 1]![b + 1]! + 1 : Math.max(common[a + 1]![b]!, common[a]![b + 1]!);
  const pairs = new Map<number, number>();
  let [a, b] = [0, 0];
  const changed: { readonly old: number[]; readonly next: number[] } = { old: [], next: [] };
  const settle = () => {
    for (const [at, place] of changed.next.entries())
      if (changed.old[at] !== undefined) pairs.set(place, changed.old[at]);
    changed.old.length = changed.next.length = 0;
  };
  while (a < old.length || b < next.length) {
    if (a < old.length && b < next.length && old[a] === next[b]) {
      settle();
      pairs.set(b++, a++);
    } else if (b >= next.length || (a < old.length && common[a + 1]![b]! >= common[a]![b + 1]!))
      changed.old.push(a++);
    else changed.next.push(b++);
  }
  settle();
  return pairs;
}
