// How a solid chart is seen. In its own space x runs from 0 to 1 across the categories, y is height, and z runs from
// the front to the back.
import type { SolidView } from '#charts/model/chart.ts';
import type { Point } from '#charts/paint/brush.ts';

export interface SpacePoint {
  readonly x: number;
  readonly y: number;
  readonly z: number;
}

export interface SpaceSize {
  readonly height: number;
  readonly depth: number;
}

export interface Camera {
  /** On a page of any scale; y grows downwards. */
  project(point: SpacePoint): Point;
  /** How far away a point is; larger is further. */
  distance(point: SpacePoint): number;
  /** One sees more of the right sides of things than of the left ones. */
  readonly isFromRight: boolean;
  readonly isFromAbove: boolean;
}

const radians = (degrees: number) => (degrees * Math.PI) / 180;

export function cameraOf(view: SolidView, size: SpaceSize): Camera {
  const turn = ((((view.turn + 180) % 360) + 360) % 360) - 180;
  const tilt = Math.min(Math.max(view.tilt, -90), 90);
  return view.isOblique ? obliqueCamera(tilt, turn) : turnedCamera(tilt, turn, view.perspective, size);
}

/** The front keeps its right angles, and what lies behind it is shifted. */
function obliqueCamera(tilt: number, turn: number): Camera {
  const [right, up] = [Math.sin(radians(turn)), Math.sin(radians(tilt))];
  return {
    project: ({ x, y, z }) => ({ x: x + z * right, y: -(y + z * up) }),
    distance: ({ x, y, z }) => z - (x * right + y * up) * 1e-3,
    isFromRight: turn >= 0,
    isFromAbove: tilt >= 0,
  };
}

function turnedCamera(tilt: number, turn: number, perspective: number, { height, depth }: SpaceSize): Camera {
  const [sinTurn, cosTurn] = [Math.sin(radians(turn)), Math.cos(radians(turn))];
  const [sinTilt, cosTilt] = [Math.sin(radians(tilt)), Math.cos(radians(tilt))];
  // The chart fills the field of view, which is told in half degrees.
  const field = radians(Math.min(Math.max(perspective / 2, 0.1), 120));
  const away = Math.hypot(1, height, depth) / 2 / Math.tan(field / 2);
  const seen = (point: SpacePoint) => {
    const [x, y, z] = [point.x - 0.5, point.y - height / 2, point.z - depth / 2];
    const back = z * cosTurn - x * sinTurn;
    return {
      right: x * cosTurn + z * sinTurn,
      up: y * cosTilt + back * sinTilt,
      far: back * cosTilt - y * sinTilt,
    };
  };
  return {
    project: point => {
      const { right, up, far } = seen(point);
      const factor = away / Math.max(away + far, away / 100);
      return { x: right * factor, y: -up * factor };
    },
    distance: point => seen(point).far,
    isFromRight: turn >= 0,
    isFromAbove: tilt >= 0,
  };
}
