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
