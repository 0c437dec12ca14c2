// Between which values files keep what text says of itself. Others are refused: who opens the file would have to mend it.

export type Bounds = readonly [least: number, most: number];

export const textBounds = {
  /** Points. */
  marginPt: [0, 4032],
  indentPt: [-4032, 4032],
  spacingPt: [0, 1584],
  letterSpacingPt: [-4000, 4000],
  kerningPt: [0, 4000],
  outlinePt: [0, 1584],
  bulletPt: [1, 4000],
  /** Percent. */
  spacingPct: [0, 13_200],
  bulletPct: [25, 400],
  firstNumber: [1, 32_767],
} as const satisfies Readonly<Record<string, Bounds>>;

export const isWithin = (value: number, [least, most]: Bounds): boolean => value >= least && value <= most;
