// Along which lines cells are filled on: a filter may have left some out, among the copied ones and among the others.
import type { LineMove } from '#xlsx/edit/clipboard/placement.ts';
import type { Range } from '#xlsx/model/address.ts';
import type { Sheet } from '#xlsx/model/sheet.ts';
import { shownRanges } from '#xlsx/model/shown-ranges.ts';

export interface FollowingLine {
  readonly index: number;
  /** Counts from the first line of the pattern, below 0 for lines before it. */
  readonly away: number;
  /** The line of the pattern that it repeats, from 0. */
  readonly from: number;
}

/** The lines that are seen: those that go on, and those over which they do. */
export function filledLines(sheet: Sheet, source: Range, target: Range, down: boolean) {
  const shown = (first: number, last: number): readonly number[] => {
    const lines = down ? { top: first, bottom: last, left: 1, right: 1 } : undefined;
    const spans = lines ? shownRanges(sheet, [lines]) : [{ top: first, bottom: last }];
    return spans.flatMap(({ top, bottom }) =>
      top > bottom ? [] : Array.from({ length: bottom - top + 1 }, (_, at) => top + at),
    );
  };
  const [first, last] = down ? [source.top, source.bottom] : [source.left, source.right];
  const [from, to] = down ? [target.top, target.bottom] : [target.left, target.right];
  const pattern = shown(first, last);
  const { length } = pattern;
  const following = (index: number, away: number): FollowingLine => ({
    index,
    away,
    from: ((away % length) + length) % length,
  });
  const before = shown(from, first - 1);
  return {
    pattern,
    following: [
      ...before.map((index, at) => following(index, at - before.length)),
      ...shown(last + 1, to).map((index, at) => following(index, length + at)),
    ],
  };
}

/** Moves of lines that lie side by side as one. */
export function joinedMoves(moves: readonly LineMove[]): readonly LineMove[] {
  const joined: LineMove[] = [];
  for (const move of moves) {
    const last = joined.at(-1);
    const goesOn = last && last.from + last.count === move.from && last.to + last.count === move.to;
    if (goesOn) joined[joined.length - 1] = { ...last, count: last.count + move.count };
    else joined.push(move);
  }
  return joined;
}
