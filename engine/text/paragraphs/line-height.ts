// How high the lines of slides are, and where their baselines lie.
import type { SlideTextLine } from '#drawing/model/text.ts';
import type { TextSpan } from '#text/model/text-layout.ts';

/**
 * The height of a single line beside its font size. Slides don't ask the typeface: shapes that were fitted to their
 * text are equally high for all of them.
 */
const singleLine = 1.2;

/** How much of a line stands above the baseline. */
const ascentShare = 0.81;

export interface LineSpacing {
  /** The fraction of its spacing that a body takes away to fit its text. */
  readonly reduction: number;
}

export interface LineMeasure {
  readonly height: number;
  readonly baseline: number;
}

/** `size` is that of the largest text on the line. */
export function lineMeasure(size: number, paragraph: SlideTextLine, { reduction }: LineSpacing): LineMeasure {
  const { lineSpacingPt: exact, lineSpacingPct: percent = 100 } = paragraph;
  if (exact !== undefined) return { height: exact, baseline: exact * ascentShare };
  const single = size * singleLine;
  const ascent = single * ascentShare;
  const wanted = percent / 100;
  const kept = Math.max(0, wanted - reduction);
  // Wider lines are higher above their text, in proportion; narrower ones lose their height above it.
  const baseline = wanted >= 1 ? ascent * wanted : ascent - (1 - wanted) * single;
  return { height: single * kept, baseline: wanted > 0 ? (baseline * kept) / wanted : 0 };
}

/** The size that a line's height counts with: that of its largest text, blanks included. */
export function largestSize(spans: Iterable<TextSpan>): number {
  let size = 0;
  for (const span of spans) size = Math.max(size, span.lineSize);
  return size;
}

/** Space around a paragraph: in points, or in percent of a line of its text. */
export function paragraphSpace(
  points: number | undefined,
  percent: number | undefined,
  size: number,
): number {
  return points ?? ((percent ?? 0) / 100) * size * singleLine;
}
