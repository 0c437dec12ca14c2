// Where the strongest light of a 3-D scene comes from, as somebody sees it who looks at a shape from the front.
import type { ThreeD } from '#drawing/model/effects.ts';

/** How far each direction turns the lights, clockwise. */
const turns: Readonly<Record<string, number>> = {
  t: 0,
  tr: 45,
  r: 90,
  br: 135,
  b: 180,
  bl: 225,
  l: 270,
  tl: 315,
};

/** Three lights have the strongest to the left of where all others have theirs. */
const keyLight: Readonly<Record<string, number>> = { threePt: -35 };

/** Degrees clockwise from above. A scene whose lights were turned by hand has no direction beside that. */
export function lightAcross({
  lightRig = 'threePt',
  lightRigDirection = 't',
  lightRigRotation,
}: ThreeD): number {
  const turn = lightRigRotation?.revDeg ?? turns[lightRigDirection] ?? 0;
  return (keyLight[lightRig] ?? 0) + turn;
}
