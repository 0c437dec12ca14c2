// A shadow as people place it, to the right and down, and as files keep it: by distance and direction.
import { emuPerPoint } from '#types/units.ts';

interface Thrown {
  readonly distPt: number;
  /** Clockwise, from the right. */
  readonly dirDeg: number;
}

interface Offset {
  readonly right: number;
  readonly down: number;
}

/** Files count directions in these parts of a degree. */
const stepsPerDegree = 60_000;

const wholeStep = (degrees: number) => Math.round(degrees * stepsPerDegree) / stepsPerDegree;
const wholeEmu = (points: number) => Math.round(points * emuPerPoint) / emuPerPoint;

export function offsetOf({ distPt, dirDeg }: Thrown): Offset {
  const angle = (dirDeg * Math.PI) / 180;
  return { right: wholeEmu(distPt * Math.cos(angle)), down: wholeEmu(distPt * Math.sin(angle)) };
}

export const thrownTo = ({ right, down }: Offset): Thrown => ({
  distPt: wholeEmu(Math.hypot(right, down)),
  dirDeg: wholeStep(((Math.atan2(down, right) * 180) / Math.PI + 360) % 360),
});
