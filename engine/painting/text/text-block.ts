// How much room lines of text take together.
import { boundsOf, invert, mapBox, multiply, transformAffine } from '#painting/scene/affine.ts';
import type { Box, Matrix, Primitive, TextPrimitive } from '#types/scene.ts';

/** The box of all lines together, in a plane that lies on the page; nothing where there are none. */
export function textBlock(text: readonly Primitive[], plane: Matrix): Box | undefined {
  const back = invert(plane);
  const lines = text.filter(item => item.kind === 'text');
  if (!back || lines.length === 0) return undefined;
  const boxes = lines.map(line => mapBox(multiply(back, transformAffine(line.transform)), lineBox(line)));
  return boundsOf(
    boxes.flatMap(({ x, y, width, height }) => [[x, y] as const, [x + width, y + height] as const]),
  );
}

const lineBox = ({ x, y, font: { size }, layoutWidth = 0 }: TextPrimitive): Box => ({
  x,
  y: y - size,
  width: layoutWidth,
  height: 1.25 * size,
});
