// Where a drawn object stands: its upright box, and how that is turned and mirrored about its center.
import type { Box, Transform } from '#types/scene.ts';

export interface ShapeFrame extends Box {
  /** Degrees, clockwise. */
  readonly rotation?: number;
  readonly flipH?: boolean;
  readonly flipV?: boolean;
}

/** The plane in which an object is drawn. Objects that stand upright are drawn on the page itself. */
export interface ShapePlane {
  /** The object's box in that plane. */
  readonly box: Box;
  readonly transform?: Transform;
}

export function planeOf(frame: ShapeFrame): ShapePlane {
  const { x, y, width, height, rotation = 0, flipH, flipV } = frame;
  if (rotation % 360 === 0 && !flipH && !flipV) return { box: { x, y, width, height } };
  return {
    box: { x: -width / 2, y: -height / 2, width, height },
    transform: {
      x: x + width / 2,
      y: y + height / 2,
      rotation,
      ...(flipH && { scaleX: -1 }),
      ...(flipV && { scaleY: -1 }),
    },
  };
}

/** A direction of the page as the plane sees it: turned back, then mirrored back. */
export function intoPlane(
  { transform }: ShapePlane,
  [x, y]: readonly [number, number],
): readonly [number, number] {
  if (!transform) return [x, y];
  const angle = (-transform.rotation * Math.PI) / 180;
  const [cos, sin] = [Math.cos(angle), Math.sin(angle)];
  return [(x * cos - y * sin) * (transform.scaleX ?? 1), (x * sin + y * cos) * (transform.scaleY ?? 1)];
}

/** By how much the page seems turned in the object's own plane, which may be mirrored. */
export const turnWithin = ({ rotation = 0, scaleX = 1, scaleY = 1 }: Partial<Transform> = {}): number =>
  scaleX * scaleY < 0 ? -rotation : rotation;
