// Members of turned and mirrored groups, placed as they are seen.

/** Left, top, width and height. */
export type Frame = readonly [x: number, y: number, width: number, height: number];

export interface Turn {
  /** Degrees, clockwise. */
  readonly rotation: number;
  readonly flipH: boolean;
  readonly flipV: boolean;
}

export interface GroupTurn extends Turn {
  /** The group frame's center. */
  readonly center: readonly [x: number, y: number];
}

export interface TurnedFrame extends Turn {
  readonly frame: Frame;
}

export const noTurn: Turn = Object.freeze({ rotation: 0, flipH: false, flipV: false });

export const fullCircle = (degrees: number): number => ((degrees % 360) + 360) % 360;

export const frameCenter = ([x, y, width, height]: Frame): readonly [number, number] => [
  x + width / 2,
  y + height / 2,
];

/** A member's frame and turn through its groups' turns, the innermost first. */
export function inGroupTransforms(
  transforms: readonly GroupTurn[],
  frame: Frame,
  turn: Turn = noTurn,
): TurnedFrame {
  let [x, y] = frameCenter(frame);
  let { rotation, flipH, flipV } = turn;
  for (const group of transforms) {
    const [gx, gy] = group.center;
    const dx = (x - gx) * (group.flipH ? -1 : 1);
    const dy = (y - gy) * (group.flipV ? -1 : 1);
    const angle = (group.rotation * Math.PI) / 180;
    x = gx + dx * Math.cos(angle) - dy * Math.sin(angle);
    y = gy + dx * Math.sin(angle) + dy * Math.cos(angle);
    const mirrored = group.flipH !== group.flipV;
    rotation = group.rotation + (mirrored ? -rotation : rotation);
    flipH = flipH !== group.flipH;
    flipV = flipV !== group.flipV;
  }
  const [, , width, height] = frame;
  return {
    frame: [x - width / 2, y - height / 2, width, height],
    rotation: fullCircle(rotation),
    flipH,
    flipV,
  };
}

const turned = (x: number, y: number, degrees: number): readonly [number, number] => {
  const angle = (degrees * Math.PI) / 180;
  const [sin, cos] = [Math.sin(angle), Math.cos(angle)];
  return [x * cos - y * sin, x * sin + y * cos];
};

/** A shift within a group, as it is seen from outside. */
export const shiftOutOfGroup = ({ rotation, flipH, flipV }: Turn, x: number, y: number) =>
  turned(flipH ? -x : x, flipV ? -y : y, rotation);

/** A shift that is seen, as the innermost of the groups around it has it; they come from there outwards. */
export function shiftInGroups(groups: readonly Turn[], x: number, y: number): readonly [number, number] {
  let [across, down] = [x, y];
  for (const { rotation, flipH, flipV } of groups.toReversed()) {
    [across, down] = turned(across, down, -rotation);
    if (flipH) across = -across;
    if (flipV) down = -down;
  }
  return [across, down];
}

/** The turn that a member has itself when it is seen turned so; what isn't named stays. */
export function turnInGroups(groups: readonly Turn[], seen: Partial<Turn>): Partial<Turn> {
  const { rotation, flipH, flipV } = seen;
  const isMirrored = (side: 'flipH' | 'flipV') => groups.filter(group => group[side]).length % 2 === 1;
  const own = (degrees: number, group: Turn) =>
    group.flipH === group.flipV ? degrees - group.rotation : group.rotation - degrees;
  return {
    ...(rotation !== undefined && { rotation: groups.reduceRight(own, rotation) }),
    ...(flipH !== undefined && { flipH: flipH !== isMirrored('flipH') }),
    ...(flipV !== undefined && { flipV: flipV !== isMirrored('flipV') }),
  };
}
