// Maps of shadows and reflections: scaled and leaned about a point of the object's box, then moved away.
import type { Box, Matrix } from '#types/scene.ts';

interface ScaleAndSkew {
  readonly scaleX: number;
  readonly scaleY: number;
  /** Degrees. */
  readonly skewX: number;
  readonly skewY: number;
}

/** The box's point that an alignment such as `bl` (bottom left), `t` or `ctr` names. */
export function anchorOf({ x, y, width, height }: Box, alignment: string): readonly [number, number] {
  const across = alignment.endsWith('l') ? 0 : alignment.endsWith('r') && alignment !== 'ctr' ? 1 : 0.5;
  const down = alignment.startsWith('t') ? 0 : alignment.startsWith('b') ? 1 : 0.5;
  return [x + width * across, y + height * down];
}

/** Scales, then leans; the anchor goes exactly by the offset. */
export function anchoredScaleSkew(
  { scaleX, scaleY, skewX, skewY }: ScaleAndSkew,
  [anchorX, anchorY]: readonly [number, number],
  [offsetX, offsetY]: readonly [number, number],
): Matrix {
  const tangent = (degrees: number) => Math.tan((degrees * Math.PI) / 180);
  const b = tangent(skewY) * scaleX;
  const c = tangent(skewX) * scaleY;
  return [
    scaleX,
    b,
    c,
    scaleY,
    anchorX + offsetX - scaleX * anchorX - c * anchorY,
    anchorY + offsetY - b * anchorX - scaleY * anchorY,
  ];
}
