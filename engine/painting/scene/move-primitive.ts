// Moves primitives on the page. A primitive with a transform moves its origin alone, since all else is
// relative to it; clips stay, because callers place them for many primitives at once.
import type {
  Box,
  ImagePrimitive,
  PathCommand,
  PathPrimitive,
  Primitive,
  TextPrimitive,
} from '#types/scene.ts';
import { placedReflection } from './place-primitive.ts';

interface Placed {
  readonly x: number;
  readonly y: number;
}

const moved = <T extends Placed>(place: T, dx: number, dy: number): T => ({
  ...place,
  x: place.x + dx,
  y: place.y + dy,
});

/** The command with every point moved. */
function translateCommand(command: PathCommand, dx: number, dy: number): PathCommand {
  const [name, ...numbers] = command;
  if (name === 'Z') return command;
  return [name, ...numbers.map((value, index) => value + (index % 2 ? dy : dx))] as unknown as PathCommand;
}

/** A copy of the primitive elsewhere, without what hangs on it: tiles, shapes, patterns. */
function translatePrimitiveBox(primitive: Primitive, dx: number, dy: number): Primitive {
  if (primitive.transform) return { ...primitive, transform: moved(primitive.transform, dx, dy) };
  if (primitive.kind === 'line') {
    const { x1, y1, x2, y2 } = primitive;
    return { ...primitive, x1: x1 + dx, y1: y1 + dy, x2: x2 + dx, y2: y2 + dy };
  }
  if (primitive.kind === 'image' && primitive.clipPath) {
    const { clipPath } = primitive;
    const box = clipPath.box && moved(clipPath.box, dx, dy);
    return { ...moved(primitive, dx, dy), clipPath: { ...moved(clipPath, dx, dy), ...(box && { box }) } };
  }
  return moved(primitive, dx, dy);
}

/** A copy of the primitive elsewhere on the page, with all that belongs to it but its clip. */
export function translatePrimitive(primitive: Primitive, dx: number, dy: number): Primitive {
  const copy = translatePrimitiveBox(primitive, dx, dy);
  switch (copy.kind) {
    case 'image':
      return { ...copy, ...movedImageParts(copy, dx, dy), ...movedReflection(copy, dx, dy) };
    case 'rect':
    case 'path': {
      const { pattern } = copy;
      if (copy.transform) return copy;
      const mirrored = copy.kind === 'path' ? { ...copy, ...movedReflection(copy, dx, dy) } : copy;
      if (!pattern?.origin) return mirrored;
      return { ...mirrored, pattern: { ...pattern, origin: moved(pattern.origin, dx, dy) } };
    }
    case 'text':
      return copy.shapeReflection ? { ...copy, shapeReflection: movedMirror(copy, dx, dy) } : copy;
    default:
      return copy;
  }
}

/** A mirror stands where its object does; that of a turned one counts from the object's own origin. */
const movedReflection = ({ reflection, transform }: PathPrimitive | ImagePrimitive, dx: number, dy: number) =>
  reflection && !transform && { reflection: placedReflection(reflection, 1, dx, dy) };

/** The mirror of a shape's text leads from the text's own plane to the page. */
function movedMirror({ shapeReflection, transform }: TextPrimitive, dx: number, dy: number) {
  const { reflection, matrix, clip } = shapeReflection!;
  const [a, b, c, d, e, f] = matrix;
  const [backX, backY] = transform ? [0, 0] : [a * dx + c * dy, b * dx + d * dy];
  return {
    reflection: transform ? reflection : placedReflection(reflection, 1, dx, dy),
    matrix: [a, b, c, d, e + dx - backX, f + dy - backY] as const,
    ...(clip && { clip: moved(clip, dx, dy) }),
  };
}

/** The same for a primitive whose clip was made for it alone. */
export function translateWithClip(primitive: Primitive, dx: number, dy: number): Primitive {
  const copy = translatePrimitive(primitive, dx, dy);
  return copy.clip ? { ...copy, clip: moved(copy.clip, dx, dy) } : copy;
}

function movedImageParts(image: ImagePrimitive, dx: number, dy: number): Partial<ImagePrimitive> {
  const { shapeFrame, tile, shape, letters, transform } = image;
  const frame = shapeFrame && {
    shapeFrame: shapeFrame.transform
      ? { ...shapeFrame, transform: moved(shapeFrame.transform, dx, dy) }
      : moved(shapeFrame, dx, dy),
  };
  if (transform) return { ...frame };
  return {
    ...frame,
    ...(tile && { tile: moved(tile, dx, dy) }),
    ...(shape && { shape: shape.map(command => translateCommand(command, dx, dy)) }),
    ...(letters && { letters: moved(letters, dx, dy) }),
  };
}

/** The same for many, of which those that shared a clip share one again. */
export function translatedWithClips(
  primitives: readonly Primitive[],
  dx: number,
  dy: number,
): readonly Primitive[] {
  if (dx === 0 && dy === 0) return primitives;
  let [from, to]: (Box | undefined)[] = [];
  return primitives.map(primitive => {
    const copy = translatePrimitive(primitive, dx, dy);
    const { clip } = copy;
    if (!clip) return copy;
    if (clip !== from) [from, to] = [clip, moved(clip, dx, dy)];
    return { ...copy, clip: to };
  });
}
