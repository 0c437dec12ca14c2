// A program that exports a list may have a new column between the others one day. Fields are known by their headers, so that
// each column goes on showing its own, and formulas read what they did.

type Fields = readonly string[];

/**
 * The lines with their fields where they were when the text was read last; new ones come behind them. `headers` are those
 * that the sheet shows, by the place of their field.
 */
export function withFieldsInPlace(
  lines: readonly Fields[],
  headers: ReadonlyMap<number, string>,
  known: number,
): readonly Fields[] {
  const now = lines[0]?.map(name => name.trim()) ?? [];
  const places = placesNow(now, headers, known);
  if (places.every((place, at) => place === at)) return lines;
  const added = [...now.keys()].filter(place => !places.includes(place));
  return lines.map(fields => [...places, ...added].map(place => fields[place ?? -1] ?? ''));
}

/** For each known field its place in the text now; nothing for one that is gone. */
function placesNow(
  now: Fields,
  headers: ReadonlyMap<number, string>,
  known: number,
): readonly (number | undefined)[] {
  const found = new Map<number, number>();
  for (const [place, name] of headers) {
    const at = now.indexOf(name);
    if (at >= 0 && at === now.lastIndexOf(name)) found.set(place, at);
  }
  const own = Array.from({ length: known }, (_, place) => place);
  // Headers that were only renamed stay where they are.
  if ([...found].every(([place, at]) => place === at)) return own;
  const taken = new Set(found.values());
  const places: (number | undefined)[] = [];
  for (const place of own) {
    // One whose name isn't known, or is another now, still follows the one before it.
    const next = place === 0 ? 0 : (places[place - 1] ?? now.length) + 1;
    const at = found.get(place) ?? (next < now.length && !taken.has(next) ? next : undefined);
    if (at !== undefined) taken.add(at);
    places.push(at);
  }
  return places;
}
