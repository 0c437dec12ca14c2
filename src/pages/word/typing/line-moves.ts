// Moves that follow the lines as they stand on the pages: up, down, to a line's ends, a screen further.
import { storedPlace } from '#docx/layout/places/joined-text.ts';
import { lineOffsets } from '#docx/layout/places/line-offsets.ts';
import { pageLines } from '#docx/layout/places/page-lines.ts';
import { positionOn } from '#docx/layout/places/pointed-text.ts';
import { caretBox, lineOf, type TextPosition } from '#docx/layout/places/text-places.ts';
import type { WordPages } from '#docx/layout/word-pages.ts';
import { isBeside, linesLike, type StandingLine } from './standing-lines.ts';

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
  const further = linesBeyond(lines, by, edgeOf(from, by)).filter(({ top }) => (top - from.top) * by > 0);
  const next =
    straightAhead(lines, further, goal, from) ??
    onNextPage(pages, found, by, (others, edge) =>
      straightAhead(others, linesBeyond(others, by, edge), goal),
    );
  return next && placeOn(pages, next, goal);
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

/** In another column than the one that the caret came from, the goal is as far from that column's edge. */
function goalIn(lines: readonly StandingLine[], from: StandingLine, goal: number): number {
  const covers = ({ left, right }: StandingLine) => goal >= left - 2 && goal <= right + 2;
  if (covers(from)) return goal;
  const other = lines.find(each => isBeside(from, each) && covers(each));
  return other ? goal - other.left + from.left : goal;
}

const placeOn = (pages: WordPages, { line, top, bottom }: StandingLine, x: number): TextPosition =>
  positionOn(line, { x, y: (top + bottom) / 2 }, pages.measure);

/** Where a line ends in the direction of a move. */
const edgeOf = ({ top, bottom }: StandingLine, by: 1 | -1) => (by > 0 ? bottom : top);

/** A table is passed through by what stands below one another, all other text as it is read. */
function lineAhead(
  lines: readonly StandingLine[],
  from: StandingLine,
  by: 1 | -1,
  goal: number,
): StandingLine | undefined {
  const at = lines.indexOf(from);
  const rest = by > 0 ? lines.slice(at + 1) : lines.slice(0, at).reverse();
  // Turned text has its own up and down.
  if (from.line.plane && rest[0]?.line.plane === from.line.plane) return rest[0];
  const inTable = lines.filter(each => from.table && each.table === from.table && !isBeside(from, each));
  const ahead = linesBeyond(inTable, by, edgeOf(from, by)).filter(each => each !== from);
  const others = rest.filter(({ row }) => row === undefined || row !== from.row);
  return met(inTable, ahead, goal) ?? entered(others, by, from, goal);
}

/** Pages without a line, such as those before a chapter that begins on the right, are passed over. */
const lineOverleaf = (pages: WordPages, found: FoundStanding, by: 1 | -1, goal: number) =>
  onNextPage(pages, found, by, lines => entered(by > 0 ? lines : lines.toReversed(), by, found.from, goal));

/** The first of some lines in their order, or the cell of its row that the caret would meet. */
function entered(
  inOrder: readonly StandingLine[],
  by: 1 | -1,
  from: StandingLine,
  goal: number,
): StandingLine | undefined {
  // What stands beside other text is entered from above or below it.
  const isPassed = ({ aside }: StandingLine) =>
    aside !== undefined && aside !== from.aside && outside(aside, goal) > 0;
  const first = inOrder.find(each => !isPassed(each));
  if (first?.row === undefined) return first;
  const row = inOrder.filter(each => each.row === first.row);
  const own = isBeside(from, first) ? goal - from.left + first.left : goal;
  return met(row, linesBeyond(row, by), own);
}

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

/** How far the caret's goal lies beside something. */
const outside = ({ left, right }: Pick<StandingLine, 'left' | 'right'>, goal: number): number =>
  Math.max(left - 2 - goal, goal - right - 2, 0);

/** The lines beyond a height, the closest first; all of them without one. */
const linesBeyond = (lines: readonly StandingLine[], by: 1 | -1, edge?: number): readonly StandingLine[] =>
  lines
    .map(each => ({ each, far: edgeOf(each, by > 0 ? -1 : 1) * by }))
    .filter(({ far }) => edge === undefined || far >= edge * by - 1)
    .sort((one, other) => one.far - other.far)
    .map(({ each }) => each);

/** The first of some lines that the caret would meet; beside a table that is narrower, its nearest cell. */
function met(
  lines: readonly StandingLine[],
  ahead: readonly StandingLine[],
  goal: number,
): StandingLine | undefined {
  for (const each of ahead) {
    if (outside(each.own, goal) === 0) return each;
    const row = each.line.cell ? lines.filter(other => isInRow(each, other)) : [each];
    const closest = Math.min(...row.map(other => outside(other.own, goal)));
    if (outside(each.own, goal) === closest) return each;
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
  const column = ahead.find(each => outside(each.own, goal) === 0) ?? from;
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
