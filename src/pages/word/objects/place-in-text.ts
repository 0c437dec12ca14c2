// Floating objects count their place from the column and the top of the paragraph on which they hang.
import type { LaidPage } from '#docx/layout/page.ts';
import { type PageLine, pageLines } from '#docx/layout/places/page-lines.ts';
import type { TextPosition } from '#docx/layout/places/text-places.ts';
import type { WordRooms } from '#pages/word/word-rooms.ts';
import type { ShownObject } from './object-places.ts';

interface Point {
  readonly x: number;
  readonly y: number;
}

/**
 * The place itself, or the next paragraph that begins on this page where its own began on an earlier one: an object stands
 * on the page on which its paragraph begins. Text would not flow around an object that hangs on a frame, such as a drop cap.
 */
export function beginningOn(page: LaidPage, place: TextPosition): TextPosition {
  const lines = pageLines(page);
  const at = lines.findIndex(({ placed }) => placed.paragraph.source.address === place.paragraph.address);
  const line = lines[at];
  const bears = ({ placed: { first, paragraph } }: PageLine) =>
    first && !paragraph.style.frame && !paragraph.style.dropCap;
  if (!line || bears(line)) return place;
  const next = lines
    .slice(at)
    .find(each => bears(each) && !each.cell && each.story?.address === line.story?.address);
  return next ? { paragraph: next.placed.paragraph.source, offset: 0 } : place;
}

/** A point of a page as an object counts it that hangs on this paragraph; nothing where the page shows none of it. */
export function placeInText(page: LaidPage, address: string, { x, y }: Point): Point | undefined {
  const line = pageLines(page).find(({ placed }) => placed.paragraph.source.address === address);
  if (!line) return undefined;
  const { first, anchorAbove, paragraph } = line.placed;
  const above = first ? (anchorAbove ?? paragraph.style.before) : 0;
  return { x: x - line.x, y: y - line.y + above };
}

/** A drawing that leaves the line stays where it is: this is its place from the column and its paragraph's top. */
export function ownPlace(view: WordRooms, { frame, anchor }: ShownObject): Point {
  const page = view.pages.pages.page(view.objects.page);
  const { x, y } = placeInText(page, anchor.address, frame) ?? { x: 0, y: 0 };
  return { x: Math.max(0, x), y: Math.max(0, y) };
}
