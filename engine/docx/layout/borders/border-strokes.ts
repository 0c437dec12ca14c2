// The strokes of a border: how many there are, how thick, and how far apart. Tables, cells, paragraphs and pages
// share them.
import type { DrawnBorder, WordBorder } from '#docx/model/borders.ts';
import type { LinePrimitive } from '#types/scene.ts';
import type { BorderGeometry } from './border-line.ts';
import { waveLines } from './wave-border.ts';

export type BorderEdge = 'top' | 'bottom' | 'left' | 'right';

export function isPaintedBorder(border: WordBorder | undefined): border is DrawnBorder {
  return border !== undefined && border !== null && border.kind !== 'none' && border.width > 0;
}

/** A stroke's distance from the border's upper or left side, and its thickness. */
interface Stroke {
  readonly at: number;
  readonly width: number;
}

/** Points between the strokes of unequal borders by the gap that their names speak of. */
function unequalGap(style: string, width: number): number {
  if (style.endsWith('SmallGap')) return 0.75;
  return style.endsWith('MediumGap') ? Math.max(0.75, width / 2) : Math.max(1.5, width);
}

function strokesOf({ style, width }: DrawnBorder): readonly Stroke[] {
  if (style === 'double') return stacked(width, width, width);
  if (style === 'triple') return stacked(width, width, width, width, width);
  if (/^th(in|ick)Th(in|ick)/.test(style)) {
    const gap = unequalGap(style, width);
    const thin = Math.min(0.75, width);
    if (style.startsWith('thinThickThin')) return stacked(thin, gap, width, gap, thin);
    return style.startsWith('thinThick') ? stacked(thin, gap, width) : stacked(width, gap, thin);
  }
  if (style === 'threeDEmboss' || style === 'threeDEngrave') return stacked(width * 2);
  return stacked(width);
}

/** Strokes and gaps in turn. */
function stacked(...bands: readonly number[]): Stroke[] {
  const strokes: Stroke[] = [];
  let at = 0;
  for (const [index, width] of bands.entries()) {
    if (index % 2 === 0) strokes.push({ at, width });
    at += width;
  }
  return strokes;
}

/** The room that a border takes across its edge; 0 for one that isn't drawn. */
export function borderExtent(border: WordBorder | undefined): number {
  if (!isPaintedBorder(border)) return 0;
  if (border.style === 'wave') return border.width + 2.3;
  if (border.style === 'doubleWave') return 2 * border.width + 3.75;
  const last = strokesOf(border).at(-1)!;
  return last.at + last.width;
}

/** Dashes and gaps in multiples of the line's width. */
const dashes: Readonly<Record<string, readonly number[]>> = {
  dotted: [1, 1],
  dashed: [4, 4],
  dashSmallGap: [4, 1.5],
  dotDash: [4, 2, 1, 2],
  dotDotDash: [4, 2, 1, 2, 1, 2],
  dashDotStroked: [4, 2, 1, 2],
};

/**
 * The lines of a border along a straight edge. With `edge` they lie inside the box whose edge it is, else the border's
 * middle lies on the edge.
 */
export function tableBorderLines(
  border: WordBorder | undefined,
  geometry: BorderGeometry,
  edge?: BorderEdge,
): LinePrimitive[] {
  if (!isPaintedBorder(border)) return [];
  const { x1, y1, x2, y2, source } = geometry;
  const isHorizontal = y1 === y2;
  const extent = borderExtent(border);
  const start = edge === undefined ? -extent / 2 : edge === 'top' || edge === 'left' ? 0 : -extent;
  const { color, style } = border;
  if (style === 'wave' || style === 'doubleWave') {
    return waveLines({ ...geometry }, start + extent / 2, isHorizontal, color, style === 'doubleWave');
  }
  const pattern = dashes[style]?.map(length => length * border.width);
  return strokesOf(border).map(({ at, width }) => {
    const middle = start + at + width / 2;
    return {
      kind: 'line',
      x1: isHorizontal ? x1 : x1 + middle,
      x2: isHorizontal ? x2 : x2 + middle,
      y1: isHorizontal ? y1 + middle : y1,
      y2: isHorizontal ? y2 + middle : y2,
      color,
      width,
      snapToPixels: true,
      ...(pattern && { dash: pattern }),
      ...(source && { source }),
    };
  });
}

/** Borders have up to three strokes; one in waves is made of many short ones. */
const mostStrokes = 3;

/**
 * The lines of the four borders of a box, as `tableBorderLines` gives them. Where two borders of several strokes meet, each
 * stroke goes around the corner with its like: a double frame is one within the other, and no grid.
 */
export function joinedCorners(
  lines: Readonly<Record<BorderEdge, readonly LinePrimitive[]>>,
): LinePrimitive[] {
  // From the outside in.
  const { top, left } = lines;
  const [bottom, right] = [lines.bottom.toReversed(), lines.right.toReversed()];
  const like = (own: readonly LinePrimitive[], other: readonly LinePrimitive[], at: number) =>
    own.length > 1 && own.length <= mostStrokes && own.length === other.length ? other[at] : undefined;
  const across = (own: readonly LinePrimitive[]) =>
    own.map((line, at) => {
      const [from, to] = [like(own, left, at), like(own, right, at)];
      return {
        ...line,
        ...(from && { x1: from.x1 - from.width / 2 }),
        ...(to && { x2: to.x1 + to.width / 2 }),
      };
    });
  const upright = (own: readonly LinePrimitive[]) =>
    own.map((line, at) => {
      const [from, to] = [like(own, top, at), like(own, bottom, at)];
      return {
        ...line,
        ...(from && { y1: from.y1 - from.width / 2 }),
        ...(to && { y2: to.y1 + to.width / 2 }),
      };
    });
  return [...across(top), ...across(bottom), ...upright(left), ...upright(right)];
}
