// The borders and shading around paragraphs. Neighbors with the same ones stand in one box.
import { borderExtent, isPaintedBorder } from '#docx/layout/borders/border-strokes.ts';
import type { PageAlignment } from '#docx/layout/borders/page-alignment.ts';
import type { DrawnBorder, ParagraphBorders } from '#docx/model/borders.ts';
import type { WordBlock } from '#docx/model/document.ts';
import type { WordParagraph } from '#docx/model/paragraph.ts';

/** What a line shows of its paragraph's box. */
export interface LineFrame {
  /** How far the box reaches above the line and below it. */
  readonly above: number;
  readonly below: number;
  /** Whether the next line stands in the same box. */
  readonly goesOn: boolean;
  readonly top?: DrawnBorder;
  readonly bottom?: DrawnBorder;
  /** Where the page's border stands, counted from the text column, if the box's sides meet it. */
  readonly aligned?: PageAlignment;
}

export interface ParagraphFrame {
  /** Room for the borders above the first line and below the last. */
  readonly above: number;
  readonly below: number;
  readonly joinsAbove: boolean;
  readonly joinsBelow: boolean;
}

/** Nothing for a paragraph without borders and shading. `previous` and `next` are its neighbors in the same column. */
export function paragraphFrame(
  previous: WordBlock | undefined,
  { style }: WordParagraph,
  next: WordBlock | undefined,
): ParagraphFrame | undefined {
  const { borders, shading, shadingPattern } = style;
  if (!borders && !shading && !shadingPattern) return undefined;
  const joinsAbove = sharesBox(previous, style);
  const joinsBelow = sharesBox(next, style);
  return {
    above: roomOf(joinsAbove ? borders?.between : borders?.top),
    below: joinsBelow ? 0 : roomOf(borders?.bottom),
    joinsAbove,
    joinsBelow,
  };
}

const roomOf = (border: ParagraphBorders['top']): number =>
  isPaintedBorder(border) ? borderExtent(border) + (border.space ?? 0) : 0;

/** Paragraphs without borders share a box when they are shaded alike: the room between them is shaded too. */
function sharesBox(other: WordBlock | undefined, style: WordParagraph['style']): boolean {
  if (other?.kind !== 'paragraph') return false;
  const { borders, left, right, firstLine, shading } = other.style;
  if (left !== style.left || right !== style.right) return false;
  if (Math.min(0, firstLine) !== Math.min(0, style.firstLine)) return false;
  if (!borders && !style.borders) return shading === style.shading;
  return borders === style.borders || JSON.stringify(borders) === JSON.stringify(style.borders);
}

/** What one line of the paragraph shows; `gap` is the space between it and the paragraph above. */
export function lineFrame(
  frame: ParagraphFrame,
  { style }: WordParagraph,
  isFirst: boolean,
  isLast: boolean,
  gap: number,
): LineFrame {
  const top = isFirst ? (frame.joinsAbove ? style.borders?.between : style.borders?.top) : undefined;
  const bottom = isLast && !frame.joinsBelow ? style.borders?.bottom : undefined;
  return {
    above: isFirst ? frame.above + (frame.joinsAbove ? gap : 0) : 0,
    below: isLast ? frame.below : 0,
    goesOn: !isLast || frame.joinsBelow,
    ...(isPaintedBorder(top) && { top }),
    ...(isPaintedBorder(bottom) && { bottom }),
  };
}

/** The last line of a column: its box is closed there, wherever the text goes on. */
export function closedFrame(frame: LineFrame, { style }: WordParagraph): LineFrame {
  const bottom = style.borders?.bottom;
  const closed = { ...frame, goesOn: false };
  return frame.bottom || !isPaintedBorder(bottom) ? closed : { ...closed, bottom, below: roomOf(bottom) };
}
