// The units in which files, screens and pages count lengths.

/** English Metric Units: files of all kinds store lengths of drawings in them. */
export const emuPerPoint = 12_700;
/** Pixels of 1/96 inch, whatever the screen. */
export const emuPerPixel = 9525;
export const emuPerMillimeter = 36_000;

export const pointsPerPixel = 72 / 96;
export const pixelsPerPoint = 96 / 72;

/** Points in a unit of length. */
export const pointsByUnit: Readonly<Record<string, number>> = {
  pt: 1,
  in: 72,
  cm: 72 / 2.54,
  mm: 7.2 / 2.54,
  pc: 12,
  pi: 12,
  px: 0.75,
};
