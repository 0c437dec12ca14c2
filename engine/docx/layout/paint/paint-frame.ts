// The box around a paragraph's line: its shading, and the borders that the line touches.
import { isPaintedBorder, joinedCorners, tableBorderLines } from '#docx/layout/borders/border-strokes.ts';
import type { PlacedLine } from '#docx/layout/page.ts';
import type { WordBorder } from '#docx/model/borders.ts';
import type { Primitive } from '#types/scene.ts';

/**
 * So far the color of a line reaches below the next one, a pixel of the screen: where two only meet, the paper shows
 * between them.
 */
const OVERLAP = 0.75;

export function paintLineFrame(
  { line, width, paragraph, frame }: PlacedLine,
  x: number,
  y: number,
): Primitive[] {
  if (!frame) return [];
  const { style, source } = paragraph;
  const { borders, shading, shadingPattern } = style;
  const hanging = Math.min(0, style.firstLine);
  const [start, end] = style.bidi ? [style.right, style.left + hanging] : [style.left + hanging, style.right];
  const space = (border: WordBorder | undefined) =>
    isPaintedBorder(border) ? (border.space ?? 0) + border.width / 2 : 0;
  const { aligned } = frame;
  const [ownLeft, ownRight] = [start - space(borders?.left), width - end + space(borders?.right)];
  const left = x + (aligned && ownLeft < aligned.textLeft ? (aligned.left ?? ownLeft) : ownLeft);
  const right = x + (aligned && ownRight > aligned.textRight ? (aligned.right ?? ownRight) : ownRight);
  const top = y - frame.above;
  const bottom = y + line.height + frame.below;
  const painted: Primitive[] = [];
  if (shading || shadingPattern) {
    painted.push({
      kind: 'rect',
      x: left,
      y: top,
      width: right - left,
      height: bottom - top + (frame.goesOn ? OVERLAP : 0),
      source,
      ...(shading && { fill: shading }),
      ...(shadingPattern && { pattern: shadingPattern }),
    });
  }
  const vertical = { y1: top, y2: bottom, source };
  const horizontal = { x1: left, x2: right, source };
  const lines = {
    left: tableBorderLines(borders?.left, { ...vertical, x1: left, x2: left }),
    right: tableBorderLines(borders?.right, { ...vertical, x1: right, x2: right }),
    top: tableBorderLines(frame.top, { ...horizontal, y1: top, y2: top }, 'top'),
    bottom: tableBorderLines(frame.bottom, { ...horizontal, y1: bottom, y2: bottom }, 'bottom'),
  };
  return [...painted, ...joinedCorners(lines)];
}

/** The upright lines that a paragraph has at some of its tab stops. */
export function paintBarTabs({ line, width, paragraph }: PlacedLine, x: number, y: number): Primitive[] {
  const { style, source } = paragraph;
  return style.tabs.flatMap(({ alignment, position }): Primitive[] => {
    if (alignment !== 'bar') return [];
    const at = x + (style.bidi ? width - position : position);
    const ends = { x1: at, y1: y, x2: at, y2: y + line.height };
    return [{ kind: 'line', ...ends, color: '#000000', width: 0.5, snapToPixels: true, source }];
  });
}
