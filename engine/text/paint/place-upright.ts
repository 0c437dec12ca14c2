// Puts text that was drawn upright where its shape stands.
import { multiply, transformAffine } from '#painting/scene/affine.ts';
import { translateWithClip } from '#painting/scene/move-primitive.ts';
import type { ShapeFrame } from '#painting/scene/shape-frame.ts';
import type { Matrix, Primitive, Transform } from '#types/scene.ts';

/**
 * Puts what was drawn in a shape's upright plane where the shape stands. Text turns with its shape but is never
 * mirrored: a shape that is upside down has upside-down text.
 */
export function placeUpright(
  primitives: readonly Primitive[],
  { x, y, width, height, rotation = 0, flipV }: ShapeFrame,
  ownTurn = 0,
): Primitive[] {
  const turn = (((rotation + (flipV ? 180 : 0) + ownTurn) % 360) + 360) % 360;
  if (turn === 0) return primitives.map(primitive => translateWithClip(primitive, x, y));
  const center = { x: x + width / 2, y: y + height / 2, rotation: turn };
  const plane = multiply(transformAffine(center), [1, 0, 0, 1, -width / 2, -height / 2]);
  return primitives.map(primitive => turned(primitive, plane, turn));
}

/** Clips lie on the page and can't turn, so turned shapes are drawn without them. */
function turned({ clip: _, ...primitive }: Primitive, plane: Matrix, turn: number): Primitive {
  const { transform } = primitive;
  return {
    ...primitive,
    transform: transform ? inPlane(transform, plane, turn) : originOf(plane, turn),
  } as Primitive;
}

const originOf = ([, , , , x, y]: Matrix, rotation: number): Transform => ({ x, y, rotation });

function inPlane(transform: Transform, [a, b, c, d, e, f]: Matrix, turn: number): Transform {
  const { x, y, rotation } = transform;
  return { ...transform, x: a * x + c * y + e, y: b * x + d * y + f, rotation: rotation + turn };
}
