// Lengths of a deck, which count in pixels of 1/96 inch, as a person reads and writes them.
import { lengthText, readLength as readPoints } from '#pages/shared/lengths.ts';
import { pixelsPerPoint, pointsPerPixel } from '#types/units.ts';

export const shownLength = (units: number): string => lengthText(units * pointsPerPixel);

/** A typed length, also in another unit such as `12 pt`; nothing for any other text. */
export function readLength(text: string): number | undefined {
  const points = readPoints(text);
  return points === undefined ? undefined : points * pixelsPerPoint;
}
