// Borders of paragraphs and tables that stand in the margin meet the border of the page, where the document asks for it.
import type { WordDocumentModel } from '#docx/model/document.ts';
import type { PageSettings, WordSection } from '#docx/model/section.ts';
import type { Primitive } from '#types/scene.ts';
import { borderExtent, isPaintedBorder } from './border-strokes.ts';

/** The middle of the page border's lines, and the edges of the text; all count from one place of the page. */
export interface PageAlignment {
  readonly left?: number;
  readonly right?: number;
  readonly textLeft: number;
  readonly textRight: number;
}

/** Counted from the page's left edge; nothing where borders stand wherever their text puts them. */
export function pageAlignment(
  { alignBordersAndEdges }: WordDocumentModel,
  { pageBorders }: WordSection,
  { width, left, right }: PageSettings,
): PageAlignment | undefined {
  if (!alignBordersAndEdges || pageBorders?.offsetFrom !== 'text') return undefined;
  const outside = (side: 'left' | 'right') => {
    const border = pageBorders[side];
    return isPaintedBorder(border) ? (border.space ?? 0) + borderExtent(border) / 2 : undefined;
  };
  const [toLeft, toRight] = [outside('left'), outside('right')];
  if (toLeft === undefined && toRight === undefined) return undefined;
  return {
    ...(toLeft !== undefined && { left: left - toLeft }),
    ...(toRight !== undefined && { right: width - right + toRight }),
    textLeft: left,
    textRight: width - right,
  };
}

/** The same, counted from `x`. */
export const alignmentFrom = (
  { left, right, textLeft, textRight }: PageAlignment,
  x: number,
): PageAlignment => ({
  ...(left !== undefined && { left: left - x }),
  ...(right !== undefined && { right: right - x }),
  textLeft: textLeft - x,
  textRight: textRight - x,
});

/** The lines of a table whose edges stand at 0 and `width`, with what stands in the margin moved to the page's border. */
export function alignedTableLines(
  lines: readonly Primitive[],
  { left, right, textLeft, textRight }: PageAlignment,
  width: number,
): readonly Primitive[] {
  const toLeft = left !== undefined && textLeft > 0.01 ? left : 0;
  const toRight = right !== undefined && textRight < width - 0.01 ? right - width : 0;
  if (toLeft === 0 && toRight === 0) return lines;
  return lines.map(line => {
    if (line.kind !== 'line') return line;
    const near = (x: number, edge: number) => Math.abs(x - edge) <= line.width + 0.5;
    const moved = (x: number) => (near(x, 0) ? x + toLeft : near(x, width) ? x + toRight : x);
    return { ...line, x1: moved(line.x1), x2: moved(line.x2) };
  });
}
