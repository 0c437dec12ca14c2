// Affine maps in canvas order [a, b, c, d, e, f]: (x, y) goes to (a·x + c·y + e, b·x + d·y + f).
import type { Box, Matrix, Transform } from '#types/scene.ts';

export const identity: Matrix = [1, 0, 0, 1, 0, 0];

/** Mirrored by the scales, then skewed, turned, and moved to the origin. */
export function transformAffine(transform: Transform | undefined): Matrix {
  if (!transform) return identity;
  const angle = (transform.rotation * Math.PI) / 180;
  const cos = Math.cos(angle);
  const sin = Math.sin(angle);
  const { x, y, skew = 0, scaleX = 1, scaleY = 1 } = transform;
  return [cos * scaleX, sin * scaleX, (skew * cos - sin) * scaleY, (skew * sin + cos) * scaleY, x, y];
}

/** The transform that does what the map does; nothing for a map that flattens the plane. */
export function affineTransform([a, b, c, d, x, y]: Matrix): Transform | undefined {
  const scaleX = Math.hypot(a, b);
  const scaleY = (a * d - b * c) / scaleX;
  if (!scaleY || !Number.isFinite(scaleY)) return undefined;
  const skew = (a * c + b * d) / (scaleX * scaleY);
  return { x, y, rotation: (Math.atan2(b, a) * 180) / Math.PI, skew, scaleX, scaleY };
}

/** The map that does `inner` first and `outer` on its result. */
export function multiply(outer: Matrix, inner: Matrix): Matrix {
  const [a, b, c, d, e, f] = outer;
  const [g, h, i, j, k, l] = inner;
  return [a * g + c * h, b * g + d * h, a * i + c * j, b * i + d * j, a * k + c * l + e, b * k + d * l + f];
}

/** Nothing for a map that flattens the plane. */
export function invert([a, b, c, d, e, f]: Matrix): Matrix | undefined {
  const determinant = a * d - b * c;
  if (!determinant || !Number.isFinite(determinant)) return undefined;
  const [p, q, r, s] = [d / determinant, -b / determinant, -c / determinant, a / determinant];
  return [p, q, r, s, -(p * e + r * f), -(q * e + s * f)];
}

export function mapPoint([a, b, c, d, e, f]: Matrix, x: number, y: number): [number, number] {
  return [a * x + c * y + e, b * x + d * y + f];
}

/** The upright box around the mapped box. */
export function mapBox(matrix: Matrix, { x, y, width, height }: Box): Box {
  return boundsOf([
    mapPoint(matrix, x, y),
    mapPoint(matrix, x + width, y),
    mapPoint(matrix, x, y + height),
    mapPoint(matrix, x + width, y + height),
  ]);
}

export function boundsOf(points: readonly (readonly [number, number])[]): Box {
  const xs = points.map(point => point[0]);
  const ys = points.map(point => point[1]);
  const [x, y] = [Math.min(...xs), Math.min(...ys)];
  return { x, y, width: Math.max(...xs) - x, height: Math.max(...ys) - y };
}

export function grow({ x, y, width, height }: Box, by: number): Box {
  return { x: x - by, y: y - by, width: width + 2 * by, height: height + 2 * by };
}

/** Whether they share more than an edge. */
export const boxesOverlap = (one: Box, other: Box): boolean =>
  one.x < other.x + other.width &&
  other.x < one.x + one.width &&
  one.y < other.y + other.height &&
  other.y < one.y + one.height;

/** What both boxes cover; its sides are never below 0. Without a clip, the box itself. */
export function intersectBox(clip: Box | undefined, box: Box): Box {
  if (!clip) return { x: box.x, y: box.y, width: box.width, height: box.height };
  const x = Math.max(clip.x, box.x);
  const y = Math.max(clip.y, box.y);
  return {
    x,
    y,
    width: Math.max(0, Math.min(clip.x + clip.width, box.x + box.width) - x),
    height: Math.max(0, Math.min(clip.y + clip.height, box.y + box.height) - y),
  };
}

/** The upright box around one that is turned about its middle. */
export function aroundTurned({ x, y, width, height }: Box, degrees: number): Box {
  const angle = (degrees * Math.PI) / 180;
  const [cos, sin] = [Math.abs(Math.cos(angle)), Math.abs(Math.sin(angle))];
  const [across, down] = [width * cos + height * sin, width * sin + height * cos];
  return { x: x + (width - across) / 2, y: y + (height - down) / 2, width: across, height: down };
}
