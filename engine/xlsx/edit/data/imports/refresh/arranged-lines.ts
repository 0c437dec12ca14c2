// Which line of a text that is read again goes into which row. A bank lists its newest payments first, and somebody has
// sorted the sheet: what was written beside a line must not stand beside another one afterwards.
import type { CellValue } from '#xlsx/model/cell.ts';
import { keyColumn } from './key-column.ts';

type Line = readonly CellValue[];

/** The place of a row's line in the text; "own" where a person's line stays; nothing for a row without one. */
export type Placed = number | 'own' | undefined;

/** Rows are counted from 0. */
export interface RowsOfPerson {
  /** Something is written beside the line. */
  readonly isHeld: (row: number) => boolean;
  /** The line itself is the person's. */
  readonly isOwn: (row: number) => boolean;
}

/**
 * What each row gets. Lines with something written beside them stay in their rows, and the row of one that is gone is
 * left to that; so do a person's own lines, until the text has the same one. All others follow in the order of the text.
 */
export function arrangedLines(
  rows: readonly Line[],
  lines: readonly Line[],
  { isHeld, isOwn }: RowsOfPerson,
): readonly Placed[] {
  const found = foundAgain(rows, lines, isOwn);
  const stays = (row: number) => isHeld(row) || isOwn(row);
  const arranged: Placed[] = rows.map((_, row) =>
    stays(row) ? (found[row] ?? (isOwn(row) ? 'own' : undefined)) : undefined,
  );
  const placed = new Set(arranged);
  let row = 0;
  for (const place of lines.keys()) {
    if (placed.has(place)) continue;
    while (row < rows.length && stays(row)) row++;
    arranged[row++] = place;
  }
  while (arranged.length > 1 && arranged.at(-1) === undefined && !isHeld(arranged.length - 1)) arranged.pop();
  return arranged;
}

type IsAsked = (place: number) => boolean;

/** For each row the place that its line has now. */
function foundAgain(
  rows: readonly Line[],
  lines: readonly Line[],
  isOwn: IsAsked,
): readonly (number | undefined)[] {
  const pairs = new Pairs(rows.length);
  const isImported = (row: number) => !isOwn(row);
  pairEqualLines(pairs, rows, lines, isImported);
  pairEqualLines(pairs, rows, lines, isOwn);
  const key = keyColumn(
    rows.filter((_, row) => isImported(row) && !isEmpty(rows[row])),
    lines,
  );
  if (key) {
    pairAlike(pairs, rows, lines, isImported, line => String(line[key.at] ?? ''));
    const allElse = (line: Line) => lineText(line.filter((_, at) => at !== key.at));
    if (key.isNumbered) {
      // One of the same customer and amount elsewhere is another one.
      const isCorrected = (row: number, place: number) => allElse(rows[row]) === allElse(lines[place]);
      pairNeighbors(pairs, rows, lines, isImported, isCorrected);
      return pairs.found;
    }
  }
  // Numbers change; a line is still known by texts that no other one has.
  pairAlike(pairs, rows, lines, isImported, wordsOf);
  pairNeighbors(pairs, rows, lines, isImported);
  return pairs.found;
}

/** Which row has which line; each has one at most. */
class Pairs {
  readonly found: (number | undefined)[];
  readonly #taken = new Set<number>();

  constructor(rows: number) {
    this.found = Array.from({ length: rows });
  }

  add(row: number, place: number): void {
    this.found[row] = place;
    this.#taken.add(place);
  }

  readonly isRowFree = (row: number): boolean => this.found[row] === undefined;
  readonly isLineFree = (place: number): boolean => !this.#taken.has(place);
}

function pairEqualLines(pairs: Pairs, rows: readonly Line[], lines: readonly Line[], isAsked: IsAsked): void {
  const places = placesBy(lines, lineText, pairs.isLineFree);
  for (const [row, line] of rows.entries()) {
    const place = isEmpty(line) || !isAsked(row) ? undefined : places.get(lineText(line))?.shift();
    if (place !== undefined) pairs.add(row, place);
  }
}

/** Those that have the same key, which no other one has. */
function pairAlike(
  pairs: Pairs,
  rows: readonly Line[],
  lines: readonly Line[],
  isAsked: IsAsked,
  keyOf: (line: Line) => string,
): void {
  const places = placesBy(lines, keyOf, pairs.isLineFree);
  for (const [key, earlier] of placesBy(rows, keyOf, row => pairs.isRowFree(row) && isAsked(row))) {
    const now = places.get(key) ?? [];
    if (key !== '' && earlier.length === 1 && now.length === 1) pairs.add(earlier[0], now[0]);
  }
}

/** Between two lines that are still neighbors of theirs, others were only changed. */
function pairNeighbors(
  pairs: Pairs,
  rows: readonly Line[],
  lines: readonly Line[],
  isAsked: IsAsked,
  maybe: (row: number, place: number) => boolean = () => true,
): void {
  const filled = [...rows.keys()].filter(row => !isEmpty(rows[row]) && isAsked(row));
  for (let at = 0; at < filled.length; at++) {
    const first = at;
    while (at < filled.length && pairs.isRowFree(filled[at])) at++;
    if (at === first) continue;
    const from = first === 0 ? 0 : pairs.found[filled[first - 1]]! + 1;
    let to = from;
    while (to < lines.length && pairs.isLineFree(to)) to++;
    if (to !== (at < filled.length ? pairs.found[filled[at]] : lines.length)) continue;
    const count = Math.min(at - first, to - from);
    for (let next = 0; next < count; next++) {
      if (maybe(filled[first + next], from + next)) pairs.add(filled[first + next], from + next);
    }
  }
}

const lineText = (line: Line): string => line.map(value => value ?? '').join('\0');
const wordsOf = (line: Line): string => line.filter(value => typeof value === 'string').join('\0');
const isEmpty = (line: Line): boolean => line.every(value => value === null || value === '');

function placesBy(
  lines: readonly Line[],
  keyOf: (line: Line) => string,
  isAsked: IsAsked,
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
