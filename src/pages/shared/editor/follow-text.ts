// Finds places of a text again in another version of it, which somebody else wrote.

interface Difference {
  /** What both versions have in common before and behind the first and the last difference. */
  readonly before: number;
  readonly behind: number;
}

function difference(old: ArrayLike<string>, now: ArrayLike<string>): Difference {
  const most = Math.min(old.length, now.length);
  let before = 0;
  while (before < most && old[before] === now[before]) before++;
  let behind = 0;
  while (behind < most - before && old[old.length - 1 - behind] === now[now.length - 1 - behind]) behind++;
  return { before, behind };
}

/** Where an offset into a text lies now: what was typed before it moves it along. */
export function followOffset(old: string, now: string, offset: number): number {
  const { before, behind } = difference(old, now);
  if (offset <= before) return offset;
  if (offset >= old.length - behind) return offset - old.length + now.length;
  return Math.min(offset, now.length - behind);
}

/**
 * Which paragraph is meant now by the index of an old one: the nearest that says the same where several were changed
 * around it; for one that was changed itself, the one in its place.
 */
export function followParagraph(old: readonly string[], now: readonly string[], index: number): number {
  const { before, behind } = difference(old, now);
  if (index < before) return index;
  if (index >= old.length - behind) return index - old.length + now.length;
  const end = now.length - behind;
  for (let near = index; near >= before; near--) {
    const place = nearest(now, old[near]!, { from: before, to: end, wanted: near });
    if (place !== undefined) return Math.min(place + index - near, Math.max(end - 1, 0));
  }
  return Math.max(0, Math.min(index, end - 1));
}

interface Search {
  readonly from: number;
  readonly to: number;
  readonly wanted: number;
}

/** Empty lines look all alike, and say nothing about their place. */
function nearest(texts: readonly string[], text: string, { from, to, wanted }: Search): number | undefined {
  if (text.trim() === '') return undefined;
  let found: number | undefined;
  for (let index = from; index < to; index++) {
    const isNearer = found === undefined || Math.abs(index - wanted) < Math.abs(found - wanted);
    if (isNearer && texts[index] === text) found = index;
  }
  return found;
}
