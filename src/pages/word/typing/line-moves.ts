// Moves that follow the lines as they stand on the pages: up, down, to a line's ends, a screen further.
import type { LaidPage } from '#docx/layout/page.ts';
import { storedPlace } from '#docx/layout/places/joined-text.ts';
import { lineOffsets } from '#docx/layout/places/line-offsets.ts';
import { type PageLine, pageLines } from '#docx/layout/places/page-lines.ts';
import { isSameStory, positionOn } from '#docx/layout/places/pointed-text.ts';
import { caretBox, type FoundLine, lineOf, type TextPosition } from '#docx/layout/places/text-places.ts';
import type { WordPages } from '#docx/layout/word-pages.ts';

/** The place above or below; `goal` is how far from the page's left edge the caret would like to be. */
export function lineMove(
  pages: WordPages,
  position: TextPosition,
  by: 1 | -1,
  goal: number,
  near: number,
): TextPosition | undefined {
  const found = lineOf(pages, position, near);
  if (!found) return undefined;
  const own = goalIn(pages.page(found.page), found.line, goal);
  const next = lineAhead(pages, found, by, own) ?? lineOverleaf(pages, found, by, own);
  if (!next) return undefined;
  const x = isBeside(found.line, next) ? own - span(found.line)[0] + span(next)[0] : own;
  return positionOn(next, { x, y: next.y + next.placed.line.height / 2 }, pages.measure);
}

/** In another column than the one that the caret came from, the goal is as far from that column's edge. */
function goalIn(page: LaidPage, line: PageLine, goal: number): number {
  if (line.cell || aside(line, goal) === 0) return goal;
  const other = linesLike(page, line).find(each => isBeside(line, each) && aside(each, goal) === 0);
  return other ? goal - span(other)[0] + span(line)[0] : goal;
}

/**
 * The lines of a story that a caret can stand in: what a heading row repeats belongs to an earlier page, and the text of
 * inserted files to those.
 */
const linesLike = (page: LaidPage, { story }: PageLine) =>
  pageLines(page).filter(
    line =>
      !line.repeated &&
      isSameStory(line.story, story) &&
      !line.placed.paragraph.source.address.includes('/altChunk/'),
  );

function lineAhead(
  pages: WordPages,
  { page, line: from }: FoundLine,
  by: 1 | -1,
  goal: number,
): PageLine | undefined {
  const lines = linesLike(pages.page(page), from);
  const next = lines[lines.indexOf(from) + by];
  const beside = next && isBeside(from, next) ? next : undefined;
  // At a column's end the text goes on at the other end of the column beside it.
  if (beside && (beside.y - from.y) * by < 0) return beside;
  const edge = by > 0 ? from.y + from.placed.line.height : from.y;
  const own = nearest(lines, by, edge, goal, from);
  // Below the last column, the text may go on in the first one of further columns.
  return beside && (!own || (own.y - beside.y) * by > 1) ? beside : own;
}

/** Pages without a line, such as those before a chapter that begins on the right, are passed over. */
function lineOverleaf(
  pages: WordPages,
  { page: index, line: from }: FoundLine,
  by: 1 | -1,
  goal: number,
): PageLine | undefined {
  if (from.story) return undefined;
  for (let other = index + by; other >= 0 && other < pages.count; other += by) {
    const page = pages.page(other);
    const lines = linesLike(page, from);
    const first = by > 0 ? lines[0] : lines.at(-1);
    if (first)
      return isBeside(from, first) ? first : nearest(lines, by, by > 0 ? 0 : page.height, goal, from);
  }
  return undefined;
}

/** What a line's cell or column covers from left to right. */
const span = ({ cell, x, placed }: PageLine) =>
  cell ? ([cell.x, cell.x + cell.width] as const) : ([x, x + placed.width] as const);

/** Whether two lines of the text stand in columns beside one another. */
function isBeside(from: PageLine, other: PageLine): boolean {
  const [[left, right], [otherLeft, otherRight]] = [span(from), span(other)];
  return !from.cell && (otherLeft >= right || otherRight <= left);
}

/** How far the caret's goal lies beside a line's cell or column. */
function aside(line: PageLine, goal: number): number {
  const [left, right] = span(line);
  return Math.max(left - 2 - goal, goal - right - 2, 0);
}

/** The first line beyond a height that the caret would meet; beside a table that is narrower, its nearest cell. */
function nearest(
  lines: readonly PageLine[],
  by: 1 | -1,
  edge: number,
  goal: number,
  from: PageLine,
): PageLine | undefined {
  const ahead = lines
    .map(line => ({
      line,
      far: by > 0 ? line.y - edge : edge - (line.y + line.placed.line.height),
    }))
    .filter(({ line, far }) => far >= -1 && line !== from && !isBeside(from, line))
    .sort((one, other) => one.far - other.far);
  for (const { line } of ahead) {
    if (aside(line, goal) === 0) return line;
    const row = line.cell ? lines.filter(({ cell }) => cell?.y === line.cell!.y) : [line];
    if (row.some(each => aside(each, goal) === 0)) continue;
    const closest = Math.min(...row.map(each => aside(each, goal)));
    if (aside(line, goal) === closest) return line;
  }
  return undefined;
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
