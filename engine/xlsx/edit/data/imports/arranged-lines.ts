// Which line of a text that is read again goes into which row. A bank lists its newest payments first, and somebody has
// sorted the sheet: what was written beside a line must not stand beside another one afterwards.
import type { CellValue } from '#xlsx/model/cell.ts';

type Line = readonly CellValue[];

/**
 * For each row the place of its line among the new ones; nothing for a row that stays empty. Lines with something
 * written beside them stay in their rows, and the row of one that is gone is left to that; all others follow in the
 * order of the text.
 */
export function arrangedLines(
  rows: readonly Line[],
  lines: readonly Line[],
  isHeld: (row: number) => boolean,
): readonly (number | undefined)[] {
  const found = foundAgain(rows, lines);
  const arranged: (number | undefined)[] = rows.map((_, row) => (isHeld(row) ? found[row] : undefined));
  const placed = new Set(arranged);
  let row = 0;
  for (const place of lines.keys()) {
    if (placed.has(place)) continue;
    while (row < rows.length && isHeld(row)) row++;
    arranged[row++] = place;
  }
  while (arranged.length > 1 && arranged.at(-1) === undefined && !isHeld(arranged.length - 1)) arranged.pop();
  return arranged;
}

/** For each row the place that its line has now. */
function foundAgain(rows: readonly Line[], lines: readonly Line[]): readonly (number | undefined)[] {
  const found: (number | undefined)[] = rows.map(() => undefined);
  const taken = new Set<number>();
  const take = (row: number, place: number) => {
    found[row] = place;
    taken.add(place);
  };
  const byAll = placesBy(lines, lineText);
  for (const [row, line] of rows.entries()) {
    const place = isEmpty(line) ? undefined : byAll.get(lineText(line))?.shift();
    if (place !== undefined) take(row, place);
  }
  // Numbers change; a line is still known by texts that no other one has.
  const isLeft = (place: number) => !taken.has(place);
  const wordsNow = placesBy(lines, wordsOf, isLeft);
  for (const [words, earlier] of placesBy(rows, wordsOf, row => found[row] === undefined)) {
    const now = wordsNow.get(words) ?? [];
    if (words !== '' && earlier.length === 1 && now.length === 1) take(earlier[0], now[0]);
  }
  // Between two lines that are still neighbors of theirs, others were only changed.
  const filled = [...rows.keys()].filter(row => !isEmpty(rows[row]));
  for (let at = 0; at < filled.length; at++) {
    if (found[filled[at]] !== undefined) continue;
    const first = at;
    while (at < filled.length && found[filled[at]] === undefined) at++;
    const before = first === 0 ? -1 : found[filled[first - 1]]!;
    let after = before + 1;
    while (after < lines.length && isLeft(after)) after++;
    if (after !== (at < filled.length ? found[filled[at]] : lines.length)) continue;
    for (let next = first; next < at && before + 1 + next - first < after; next++) {
      take(filled[next], before + 1 + next - first);
    }
  }
  return found;
}

const lineText = (line: Line): string => line.map(value => value ?? '').join('\0');
const wordsOf = (line: Line): string => line.filter(value => typeof value === 'string').join('\0');
const isEmpty = (line: Line): boolean => line.every(value => value === null || value === '');

function placesBy(
  lines: readonly Line[],
  keyOf: (line: Line) => string,
  isAsked: (place: number) => boolean = () => true,
): Map<string, number[]> {
  const places = new Map<string, number[]>();
  for (const [place, line] of lines.entries()) {
    if (!isAsked(place)) continue;
    const key = keyOf(line);
    const known = places.get(key);
    if (known) known.push(place);
    else places.set(key, [place]);
  }
  return places;
}
