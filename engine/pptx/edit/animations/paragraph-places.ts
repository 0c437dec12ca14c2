// Where the paragraphs of a text are after an edit.

/**
 * For each earlier paragraph its place now, and nothing for one that is gone. One that says the same as before went there,
 * also past others; what was typed anew stands for what it replaced.
 */
export function paragraphPlaces(
  before: readonly string[],
  now: readonly string[],
): readonly (number | undefined)[] {
  const room = Math.min(before.length, now.length);
  let first = 0;
  while (first < room && before[first] === now[first]) first++;
  let last = 0;
  while (last < room - first && before.at(-1 - last) === now.at(-1 - last)) last++;
  const end = before.length - last;
  const free = now.map((_, place) => place).slice(first, now.length - last);
  const take = (at: number) => (at < 0 ? undefined : free.splice(at, 1)[0]);
  const kept = before.map((text, index) => {
    if (index < first) return index;
    if (index >= end) return index - before.length + now.length;
    return text === '' ? undefined : take(free.findIndex(place => now[place] === text));
  });
  return kept.map(place => place ?? take(0));
}
