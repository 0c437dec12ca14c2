// Moves that follow the lines as they stand on the pages: up, down, to a line's ends, a screen further.
import type { LaidPage } from '#docx/layout/page.ts';
import { storedPlace } from '#docx/layout/places/joined-text.ts';
import { lineOffsets } from '#docx/layout/places/line-offsets.ts';
import { type PageLine, pageLines } from '#docx/layout/places/page-lines.ts';
import { isSameStory, positionOn } from '#docx/layout/places/pointed-text.ts';
import { caretBox, lineOf, type TextPosition } from '#docx/layout/places/text-places.ts';
import type { WordPages } from '#docx/layout/word-pages.ts';

/** The place above or below; `goal` is how far from the page's left edge the caret would like to be. */
export function lineMove(
  pages: WordPages,
  position: TextPosition,
  by: 1 | -1,
  goal: number,
  near: number,
): TextPosition | undefined {
  const found = standingLine(pages, position, near);
  if (!found) return undefined;
  const { lines, from } = found;
  const own = goalIn(lines, from, goal);
  const next = lineAhead(lines, from, by, own) ?? lineOverleaf(pages, found, by, own);
  return next && placeOn(pages, next, isBeside(from, next) ? own - from.left + next.left : own);
}

/** The place above or below where nothing but the page counts: the text may go on in another column first. */
export function straightMove(
  pages: WordPages,
  position: TextPosition,
  by: 1 | -1,
  goal: number,
  near: number,
): TextPosition | undefined {
  const found = standingLine(pages, position, near);
  if (!found) return undefined;
  const { lines, from } = found;
  const further = linesBeyond(lines, by, edgeOf(from, by)).filter(
    ({ line }) => (line.y - from.line.y) * by > 0,
  );
  const next =
    straightAhead(lines, further, goal, from) ??
    onNextPage(pages, found, by, (others, edge) =>
      straightAhead(others, linesBeyond(others, by, edge), goal),
    );
  return next && placeOn(pages, next, goal);
}

/** A line, and what its column covers from left to right; in a table, what the whole row does. */
interface StandingLine {
  readonly line: PageLine;
  readonly left: number;
  readonly right: number;
  /** Tells the table's row, or its part on this page or in this column. */
  readonly row?: string;
}

interface FoundStanding {
  readonly page: number;
  readonly lines: readonly StandingLine[];
  readonly from: StandingLine;
}

function standingLine(pages: WordPages, position: TextPosition, near: number): FoundStanding | undefined {
  const found = lineOf(pages, position, near);
  if (!found) return undefined;
  const lines = linesLike(pages.page(found.page), found.line);
  return { page: found.page, lines, from: lines.find(({ line }) => line === found.line)! };
}

/**
 * The lines of a story that a caret can stand in: what a heading row repeats belongs to an earlier page, and the text of
 * inserted files to those.
 */
function linesLike(page: LaidPage, from: PageLine): readonly StandingLine[] {
  const lines = pageLines(page).filter(
    line =>
      line === from ||
      (!line.repeated &&
        isSameStory(line.story, from.story) &&
        !line.placed.paragraph.source.address.includes('/altChunk/')),
  );
  const rows = new Map<string, readonly [number, number]>();
  for (const line of lines) {
    const row = rowOf(line);
    if (row === undefined) continue;
    const [left, right] = span(line);
    const [first, last] = rows.get(row) ?? [left, right];
    rows.set(row, [Math.min(first, left), Math.max(last, right)]);
  }
  return lines.map(line => {
    const row = rowOf(line);
    const [left, right] = row === undefined ? span(line) : rows.get(row)!;
    return { line, left, right, ...(row !== undefined && { row }) };
  });
}

/** The row of the outermost table around a line, parted where it goes on elsewhere. */
function rowOf({ placed, rowTop }: PageLine): string | undefined {
  const row = /^(?:.*\/txbx\/)?.*?\/row\/\d+/.exec(placed.paragraph.source.address);
  return rowTop === undefined || !row ? undefined : `${row[0]} ${rowTop}`;
}

/** What a line's cell or column covers from left to right. */
const span = ({ cell, x, placed }: PageLine) =>
  cell ? ([cell.x, cell.x + cell.width] as const) : ([x, x + placed.width] as const);

/** Whether two lines of the text stand in columns beside one another. */
function isBeside(from: StandingLine, other: StandingLine): boolean {
  if (from.row !== undefined && other.row === undefined) return isBeside(other, from);
  if (from.row !== undefined || other.row === undefined)
    return other.left >= from.right || other.right <= from.left;
  // A table may stand out of its column on either side: what counts is about where it begins.
  return other.left >= from.right || other.left < from.left - (from.right - from.left) / 2;
}

/** In another column than the one that the caret came from, the goal is as far from that column's edge. */
function goalIn(lines: readonly StandingLine[], from: StandingLine, goal: number): number {
  const covers = ({ left, right }: StandingLine) => goal >= left - 2 && goal <= right + 2;
  if (covers(from)) return goal;
  const other = lines.find(each => isBeside(from, each) && covers(each));
  return other ? goal - other.left + from.left : goal;
}

const placeOn = (pages: WordPages, { line }: StandingLine, x: number): TextPosition =>
  positionOn(line, { x, y: line.y + line.placed.line.height / 2 }, pages.measure);

/** Where a line ends in the direction of a move. */
const edgeOf = ({ line }: StandingLine, by: 1 | -1) => (by > 0 ? line.y + line.placed.line.height : line.y);

function lineAhead(
  lines: readonly StandingLine[],
  from: StandingLine,
  by: 1 | -1,
  goal: number,
): StandingLine | undefined {
  const own = nearest(lines, by, edgeOf(from, by), goal, from);
  if (own && own.row !== undefined && own.row === from.row) return own;
  const rest = by > 0 ? lines.slice(lines.indexOf(from) + 1) : lines.slice(0, lines.indexOf(from)).reverse();
  const next = rest.find(({ row }) => row === undefined || row !== from.row);
  if (!next || !isBeside(from, next)) return own;
  // At a column's end the text goes on at the other end of the column beside it.
  const isOtherEnd = (next.line.y - from.line.y) * by < 0;
  // Below the last column, the text may go on in the first one of further columns.
  const isSooner = !own || (own.line.y - next.line.y) * by > 1;
  return isOtherEnd || isSooner ? enteredAt(rest, next, goal - from.left + next.left) : own;
}

/** Pages without a line, such as those before a chapter that begins on the right, are passed over. */
const lineOverleaf = (pages: WordPages, found: FoundStanding, by: 1 | -1, goal: number) =>
  onNextPage(pages, found, by, (lines, edge) => {
    const { from } = found;
    const inOrder = by > 0 ? lines : lines.toReversed();
    const [first] = inOrder;
    return first && isBeside(from, first)
      ? enteredAt(inOrder, first, goal - from.left + first.left)
      : nearest(lines, by, edge, goal, from);
  });

/** What is found on the next page that has lines of the text; `edge` is where one comes to it. */
function onNextPage(
  pages: WordPages,
  { page: index, from }: FoundStanding,
  by: 1 | -1,
  find: (lines: readonly StandingLine[], edge: number) => StandingLine | undefined,
): StandingLine | undefined {
  if (from.line.story) return undefined;
  for (let other = index + by; other >= 0 && other < pages.count; other += by) {
    const page = pages.page(other);
    const lines = linesLike(page, from.line);
    if (lines.length > 0) return find(lines, by > 0 ? 0 : page.height);
  }
  return undefined;
}

/** Where a column begins with a table's row, the cell that the caret would meet. */
function enteredAt(inOrder: readonly StandingLine[], first: StandingLine, goal: number): StandingLine {
  if (first.row === undefined) return first;
  const row = inOrder.filter(each => each.row === first.row);
  const closest = Math.min(...row.map(each => aside(each, goal)));
  return row.find(each => aside(each, goal) === closest)!;
}

/** How far the caret's goal lies beside a line's cell or column. */
function aside({ line }: StandingLine, goal: number): number {
  const [left, right] = span(line);
  return Math.max(left - 2 - goal, goal - right - 2, 0);
}

/** The first line beyond a height where the text goes on for a caret that comes from another line. */
function nearest(
  lines: readonly StandingLine[],
  by: 1 | -1,
  edge: number,
  goal: number,
  from: StandingLine,
): StandingLine | undefined {
  const own = lines.filter(each => each !== from && !isBeside(from, each));
  const ahead = linesBeyond(own, by, edge);
  const [closest] = ahead;
  if (!closest) return undefined;
  // Columns are entered where their text begins, or from below where it ends, however far the others reach.
  const isAhead = new Set(ahead);
  const isEntry = (each: StandingLine) => isAhead.has(each) && (each === closest || isBeside(closest, each));
  const entry = by > 0 ? own.find(isEntry)! : own.findLast(isEntry)!;
  const inColumn = (each: StandingLine) => !isBeside(entry, each);
  return met(lines.filter(inColumn), ahead.filter(inColumn), goal);
}

/** The lines beyond a height, the closest first. */
const linesBeyond = (lines: readonly StandingLine[], by: 1 | -1, edge: number): readonly StandingLine[] =>
  lines
    .map(each => ({ each, far: (edgeOf(each, by > 0 ? -1 : 1) - edge) * by }))
    .filter(({ far }) => far >= -1)
    .sort((one, other) => one.far - other.far)
    .map(({ each }) => each);

/** The first of some lines that the caret would meet; beside a table that is narrower, its nearest cell. */
function met(
  lines: readonly StandingLine[],
  ahead: readonly StandingLine[],
  goal: number,
): StandingLine | undefined {
  for (const each of ahead) {
    if (aside(each, goal) === 0) return each;
    const row = each.line.cell ? lines.filter(other => isInRow(each, other)) : [each];
    const closest = Math.min(...row.map(other => aside(other, goal)));
    if (aside(each, goal) === closest) return each;
  }
  return undefined;
}

/** Whether two cells begin at one height of a row, also of a table within it. */
const isInRow = (one: StandingLine, other: StandingLine) =>
  one.row === other.row && one.line.cell?.y === other.line.cell?.y;

/** The first of some lines in the column that the caret's goal lies in, or in that of the line that it comes from. */
function straightAhead(
  lines: readonly StandingLine[],
  ahead: readonly StandingLine[],
  goal: number,
  from?: StandingLine,
): StandingLine | undefined {
  const column = ahead.find(each => aside(each, goal) === 0) ?? from;
  return met(lines, column ? ahead.filter(each => !isBeside(column, each)) : ahead, goal);
}

/** The beginning or the end of the line that the caret stands in. */
export function lineEdge(
  pages: WordPages,
  position: TextPosition,
  edge: 'start' | 'end',
  near: number,
): TextPosition | undefined {
  const found = lineOf(pages, position, near);
  if (!found) return undefined;
  const { placed } = found.line;
  const { from, to } = lineOffsets(placed);
  if (edge === 'start') return storedPlace(placed.paragraph, from);
  const atLineEnd = !placed.line.last && !placed.line.manualBreak;
  return { ...storedPlace(placed.paragraph, to), ...(atLineEnd && { atLineEnd }) };
}

/** How far from the page's left edge the caret stands. */
export const caretX = (pages: WordPages, position: TextPosition, near: number): number =>
  caretBox(pages, position, near)?.x ?? 0;

/** Where a page's own text begins; nothing on one that has none. */
export function topOfPage(pages: WordPages, index: number): TextPosition | undefined {
  const line = pageLines(pages.page(index)).find(({ story, repeated }) => !story && !repeated);
  return line && storedPlace(line.placed.paragraph, lineOffsets(line.placed).from);
}
