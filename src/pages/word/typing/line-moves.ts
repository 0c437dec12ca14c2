// Moves that follow the lines as they stand on the pages: up, down, to a line's ends, a screen further.
import { lineOffsets } from '#docx/layout/places/line-offsets.ts';
import { type PageLine, pageLines } from '#docx/layout/places/page-lines.ts';
import {
  caretBox,
  type FoundLine,
  isSameStory,
  lineOf,
  positionOn,
  type TextPosition,
} from '#docx/layout/places/text-places.ts';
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
  const next = found && (lineBeside(pages, found, by, goal) ?? neighborLine(pages, found, by));
  return next && positionOn(next, { x: goal, y: next.y + next.placed.line.height / 2 }, pages.measure);
}

/** The nearest line above or below on the same page that the caret would meet. */
function lineBeside(
  pages: WordPages,
  { page, line: from }: FoundLine,
  by: 1 | -1,
  goal: number,
): PageLine | undefined {
  let nearest: PageLine | undefined;
  let distance = Number.POSITIVE_INFINITY;
  for (const line of pageLines(pages.page(page))) {
    const { placed, x, y, cell } = line;
    const down = by > 0 ? y - (from.y + from.placed.line.height) : from.y - (y + placed.line.height);
    const [left, right] = cell ? [cell.x, cell.x + cell.width] : [x, x + placed.width];
    if (down < -1 || down >= distance || goal < left - 2 || goal > right + 2) continue;
    if (!isSameStory(line.story, from.story) || line === from) continue;
    nearest = line;
    distance = down;
  }
  return nearest;
}

/** The line before or after in reading order, on this page or the next one. */
function neighborLine(
  pages: WordPages,
  { page, index, line: from }: FoundLine,
  by: 1 | -1,
): PageLine | undefined {
  const isSame = (line: PageLine) => isSameStory(line.story, from.story);
  const lines = pageLines(pages.page(page));
  const beside = by > 0 ? lines.slice(index + 1).find(isSame) : lines.slice(0, index).findLast(isSame);
  if (beside || from.story) return beside;
  const other = page + by;
  if (other < 0 || other >= pages.count) return undefined;
  const further = pageLines(pages.page(other));
  return by > 0 ? further.find(isSame) : further.findLast(isSame);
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
  if (edge === 'start') return { paragraph: position.paragraph, offset: from };
  const atLineEnd = !placed.line.last && !placed.line.manualBreak;
  return { paragraph: position.paragraph, offset: to, ...(atLineEnd && { atLineEnd }) };
}

/** How far from the page's left edge the caret stands. */
export const caretX = (pages: WordPages, position: TextPosition, near: number): number =>
  caretBox(pages, position, near)?.x ?? 0;

/** Where a page's own text begins; nothing on one that has none. */
export function topOfPage(pages: WordPages, index: number): TextPosition | undefined {
  const line = pageLines(pages.page(index)).find(({ story, repeated }) => !story && !repeated);
  return line && { paragraph: line.placed.paragraph.source, offset: lineOffsets(line.placed).from };
}
