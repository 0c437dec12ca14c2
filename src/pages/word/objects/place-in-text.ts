// Floating objects count their place from the column and the top of the paragraph on which they hang.
import { pageLines } from '#docx/layout/places/page-lines.ts';
import type { WordView } from '#pages/word/view/word-view.ts';

interface Point {
  readonly x: number;
  readonly y: number;
}

/** A point of a page as an object counts it that hangs on this paragraph; nothing where the page shows none of it. */
export function placeInText(
  view: WordView,
  page: number,
  address: string,
  { x, y }: Point,
): Point | undefined {
  const lines = pageLines(view.pages.pages.page(page));
  const line = lines.find(({ placed }) => placed.paragraph.source.address === address);
  if (!line) return undefined;
  const { first, anchorAbove, paragraph } = line.placed;
  const above = first ? (anchorAbove ?? paragraph.style.before) : 0;
  return { x: x - line.x, y: y - line.y + above };
}
