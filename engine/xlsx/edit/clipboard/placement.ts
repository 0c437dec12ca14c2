// Where pasted cells go: which lines of the copied area lie where, once it is repeated, or passes over rows that a filter
// left out.
import { remembered } from '#core/lists/remembered.ts';
import { UserFacingError } from '#types/errors.ts';
import { tr } from '#types/tr.ts';
import { commonRange, isWithin, lastColumn, lastRow, type Range } from '#xlsx/model/address.ts';
import type { Sheet } from '#xlsx/model/sheet.ts';
import { shownRanges } from '#xlsx/model/shown-ranges.ts';

/** Lines that stay side by side: the first of them goes from line `from` to line `to`. */
export interface LineMove {
  readonly from: number;
  readonly to: number;
  readonly count: number;
}

/** Each copied row meets each copied column. The moves of an axis are in the order of their places. */
export interface Placement {
  readonly rows: readonly LineMove[];
  readonly columns: readonly LineMove[];
  /** The copied area, where its rows become columns: they change places before the moves tell where they go. */
  readonly turned?: Range;
  /** The parts of the copied area that go there, where others stay behind. */
  readonly only?: readonly Range[];
  /** Where the lines of a turned area, or of one that comes in parts, came from. */
  readonly before?: Placement;
}

/** Lines that take what is pasted, in their order. */
interface LineSpan {
  readonly from: number;
  readonly to: number;
}

export interface PasteArea {
  /** From the first to the last cell that is written. */
  readonly range: Range;
  /** Its rows, without those that a filter left out. */
  readonly rows: readonly LineSpan[];
}

/**
 * A selection that is a multiple of what was copied is filled with it; else it goes to the selection's first cell.
 * `turned` swaps rows and columns; what was cut moves whole, once, and so do the rows that a filter showed of a column.
 */
export function pastedArea(
  sheet: Sheet,
  wanted: Range,
  copied: Range,
  way: 'copied' | 'turned' | 'cut' | 'once' = 'copied',
): PasteArea {
  const [height, width] = [copied.bottom - copied.top + 1, copied.right - copied.left + 1];
  const [rows, columns] = way === 'turned' ? [width, height] : [height, width];
  const selected = rows * columns > 1 ? asSeen(sheet, wanted) : wanted;
  const isOnce = way === 'cut' || way === 'once';
  const repeated = (length: number, each: number) =>
    length > 0 && length % each === 0 && !isOnce ? length : each;
  // Whole columns have no rows to pass over.
  const takesAll = way === 'cut' || height === lastRow;
  const { top, left } = selected;
  const right = left + repeated(selected.right - left + 1, columns) - 1;
  const shown = takesAll ? [selected] : shownRanges(sheet, [selected]);
  const count = repeated(
    shown.reduce((sum, part) => sum + part.bottom - part.top + 1, 0),
    rows,
  );
  const below = { top, left, bottom: lastRow, right: left };
  const taken = firstLines(takesAll ? [below] : shownRanges(sheet, [below]), count);
  if (!taken || right > lastColumn) {
    throw new UserFacingError(
      tr('The copied cells don’t fit here. Select a cell nearer to the sheet’s start.'),
    );
  }
  return { range: { top: taken[0].from, left, bottom: taken.at(-1)!.to, right }, rows: taken };
}

/** Merged cells are one to whoever selects them: what is as wide or as high as the selection counts as one line. */
function asSeen({ merges }: Sheet, selected: Range): Range {
  const { top, left, bottom, right } = selected;
  const held = merges.filter(merge => commonRange(merge, selected) !== undefined);
  const wide = held.filter(merge => merge.left === left && merge.right === right);
  const high = held.filter(merge => merge.top === top && merge.bottom === bottom);
  const rows = wide.reduce((sum, merge) => sum + merge.bottom - merge.top + 1, 0);
  const columns = high.reduce((sum, merge) => sum + merge.right - merge.left + 1, 0);
  return {
    top,
    left,
    bottom: columns === right - left + 1 ? top : bottom,
    right: rows === bottom - top + 1 ? left : right,
  };
}

/** Nothing where there are fewer. */
function firstLines(parts: readonly Range[], count: number): readonly LineSpan[] | undefined {
  const taken: LineSpan[] = [];
  let left = count;
  for (const { top, bottom } of parts) {
    const to = Math.min(bottom, top + left - 1);
    taken.push({ from: top, to });
    left -= to - top + 1;
    if (left === 0) return taken;
  }
  return undefined;
}

/** The same with its rows as columns. */
export const turnedPlacementIn = (area: PasteArea, copied: Range): Placement => ({
  ...placementIn(area, turnedPart(copied, copied)),
  turned: copied,
});

/** A part of the area once its rows are columns; the first cell of the area stays where it is. */
const turnedPart = (part: Range, { top, left }: Range): Range => ({
  top: top + part.left - left,
  left: left + part.top - top,
  bottom: top + part.right - left,
  right: left + part.bottom - top,
});

/** How the copied area lies in that one, as often as it fits. */
export function placementIn({ range, rows }: PasteArea, copied: Range): Placement {
  return {
    rows: repeatedLines(copied.top, copied.bottom, rows),
    columns: repeatedLines(copied.left, copied.right, [{ from: range.left, to: range.right }]),
  };
}

/** The lines from `first` to `last` again and again, over all the others. */
function repeatedLines(first: number, last: number, over: readonly LineSpan[]): readonly LineMove[] {
  const moves: LineMove[] = [];
  let from = first;
  for (const span of over) {
    for (let to = span.from; to <= span.to; ) {
      const count = Math.min(last - from + 1, span.to - to + 1);
      moves.push({ from, to, count });
      to += count;
      from = from + count > last ? first : from + count;
    }
  }
  return moves;
}

/** One placement after another: from where the first one takes its lines to where the second one puts them. */
export function composed(first: Placement, second: Placement): Placement {
  if (second.turned || second.only) return { ...second, before: first };
  return { rows: chained(first.rows, second.rows), columns: chained(first.columns, second.columns) };
}

function chained(first: readonly LineMove[], second: readonly LineMove[]): readonly LineMove[] {
  return second.flatMap(({ from, to, count }) => {
    const moves: LineMove[] = [];
    const begun = firstWhere(first, move => move.to + move.count > from);
    for (let at = begun; at < first.length && first[at].to < from + count; at++) {
      const begin = Math.max(first[at].to, from);
      const end = Math.min(first[at].to + first[at].count, from + count);
      moves.push({ from: first[at].from + begin - first[at].to, to: to + begin - from, count: end - begin });
    }
    return moves;
  });
}

/** The first move for which the test holds; it holds for all behind it. */
function firstWhere(moves: readonly LineMove[], test: (move: LineMove) => boolean): number {
  let [low, high] = [0, moves.length];
  while (low < high) {
    const middle = (low + high) >> 1;
    if (test(moves[middle])) high = middle;
    else low = middle + 1;
  }
  return low;
}

const landingsOf = (part: Range | undefined, placement: Placement) => (part ? landings(part, placement) : []);

/** The cells that a part of the copied area takes, in as few ranges as can name them. */
export function landings(part: Range, placement: Placement): readonly Range[] {
  const { only, before, ...whole } = placement;
  if (before) return landings(part, before).flatMap(each => landings(each, { ...whole, only }));
  if (only) return only.flatMap(each => landingsOf(commonRange(part, each), whole));
  const { rows, columns, turned } = whole;
  if (turned) {
    const taken = commonRange(part, turned);
    return taken ? landings(turnedPart(taken, turned), { rows, columns }) : [];
  }
  const across = landedSpans(part.left, part.right, columns);
  return landedSpans(part.top, part.bottom, rows).flatMap(({ from: top, to: bottom }) =>
    across.map(({ from: left, to: right }) => ({ top, left, bottom, right })),
  );
}

function landedSpans(first: number, last: number, moves: readonly LineMove[]): readonly LineSpan[] {
  if (moves.length > fewMoves) {
    const whole = wholeLanding(moves);
    if (first <= whole.first && last >= whole.last) return whole.spans;
  }
  const spans: LineSpan[] = [];
  for (const move of movesFrom(moves, first, last)) {
    const [begin, end] = [Math.max(first, move.from), Math.min(last, move.from + move.count - 1)];
    if (begin > end) continue;
    const [from, to] = [move.to + begin - move.from, move.to + end - move.from];
    const before = spans.at(-1);
    if (before?.to === from - 1) spans[spans.length - 1] = { from: before.from, to };
    else spans.push({ from, to });
  }
  return spans;
}

interface WholeLanding {
  /** The first and the last line that anything comes from. */
  readonly first: number;
  readonly last: number;
  /** All lines that take something. */
  readonly spans: readonly LineSpan[];
}

/** A cell that fills a whole column has a move for each row, and several ask where they lead. */
const wholeLanding = remembered((moves: readonly LineMove[]): WholeLanding => {
  let [first, last] = [Number.POSITIVE_INFINITY, 0];
  const spans: { readonly from: number; to: number }[] = [];
  for (const { from, to, count } of moves) {
    first = Math.min(first, from);
    last = Math.max(last, from + count - 1);
    const before = spans.at(-1);
    if (before?.to === to - 1) before.to = to + count - 1;
    else spans.push({ from: to, to: to + count - 1 });
  }
  return { first, last, spans };
});

interface MovesBySource {
  readonly moves: readonly LineMove[];
  readonly longest: number;
}

const bySource = remembered((moves: readonly LineMove[]): MovesBySource => {
  const sorted = moves.toSorted((one, other) => one.from - other.from);
  const longest = moves.reduce((most, { count }) => Math.max(most, count), 0);
  return { moves: sorted, longest };
});
const fewMoves = 32;

/** Those that may take lines of the span, in the order of their places. A sorted list has a move for each row. */
function movesFrom(moves: readonly LineMove[], first: number, last: number): readonly LineMove[] {
  if (moves.length <= fewMoves) return moves;
  const known = bySource(moves);
  const reaching = (line: number) => firstWhere(known.moves, ({ from }) => from >= line);
  const found = known.moves.slice(reaching(first - known.longest + 1), reaching(last + 1));
  return found.sort((one, other) => one.to - other.to);
}

const everything: Range = { top: 1, left: 1, bottom: lastRow, right: lastColumn };

/** All cells that are written. */
export const placedRanges = (placement: Placement): readonly Range[] => landings(everything, placement);

/** Each place of an area that lands undivided, such as a merged one. */
export function wholeLandings(part: Range, { rows, columns, only, before }: Placement): readonly Range[] {
  if (before)
    return wholeLandings(part, before).flatMap(each => wholeLandings(each, { rows, columns, only }));
  if (only && !only.some(each => isWithin(part, each))) return [];
  const whole = (first: number, last: number, moves: readonly LineMove[]) =>
    moves.flatMap(({ from, to, count }) =>
      from <= first && last < from + count ? [{ from: to + first - from, to: to + last - from }] : [],
    );
  const across = whole(part.left, part.right, columns);
  return whole(part.top, part.bottom, rows).flatMap(({ from: top, to: bottom }) =>
    across.map(({ from: left, to: right }) => ({ top, left, bottom, right })),
  );
}
