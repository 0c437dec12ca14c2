// How each border line is drawn, and which of two lines on one edge is seen.
import type { Border, BorderLine } from '#xlsx/model/style.ts';

interface Stroke {
  /** The strongest line of two neighbors is drawn. */
  readonly rank: number;
  /** Where the line's bars lie, in thin lines from the edge: from, to. */
  readonly bars: readonly (readonly [number, number])[];
  /** Lengths drawn and left out, in thin lines. */
  readonly dash?: readonly number[];
}

const thin = [[-1, 0]] as const;
const medium = [[-2, 0]] as const;

const strokes: Readonly<Record<BorderLine, Stroke>> = {
  hair: { rank: 1, bars: thin, dash: [1, 1] },
  dotted: { rank: 2, bars: thin, dash: [2, 2] },
  dashDotDot: { rank: 3, bars: thin, dash: [9, 3, 3, 3, 3, 3] },
  dashDot: { rank: 4, bars: thin, dash: [9, 3, 3, 3] },
  dashed: { rank: 5, bars: thin, dash: [3, 1] },
  thin: { rank: 6, bars: thin },
  mediumDashDotDot: { rank: 7, bars: medium, dash: [9, 3, 3, 3, 3, 3] },
  slantDashDot: { rank: 8, bars: medium, dash: [11, 1, 5, 1] },
  mediumDashDot: { rank: 9, bars: medium, dash: [9, 3, 3, 3] },
  mediumDashed: { rank: 10, bars: medium, dash: [9, 3] },
  medium: { rank: 11, bars: medium },
  thick: { rank: 12, bars: [[-2, 1]] },
  double: {
    rank: 13,
    bars: [
      [-2, -1],
      [0, 1],
    ],
  },
};

export const strokeOf = (line: BorderLine): Stroke => strokes[line] ?? strokes.thin;

/** The line that shows on an edge: the stronger one, and of equal ones that of the upper or left cell. */
export function strongerBorder(first: Border | undefined, second: Border | undefined): Border | undefined {
  if (!first || !second) return first ?? second;
  return strokeOf(first.line).rank >= strokeOf(second.line).rank ? first : second;
}

/** How many points a line adds to the height of its row: 0, 1 or 2. */
export function borderLevel(border: Border | undefined): 0 | 1 | 2 {
  if (!border) return 0;
  const { rank } = strokeOf(border.line);
  return rank >= 12 ? 2 : rank >= 7 ? 1 : 0;
}
