// Whether something from outside is a scene that the painter can take.
import type { Scene } from '#types/scene.ts';

const mostPrimitives = 1_000_000;
/** What each kind of primitive must hold as finite numbers. */
const numbersOf: Readonly<Record<string, readonly string[]>> = {
  text: ['x', 'y'],
  rect: ['x', 'y', 'width', 'height'],
  line: ['x1', 'y1', 'x2', 'y2', 'width'],
  path: ['x', 'y', 'width', 'height'],
  image: ['x', 'y', 'width', 'height'],
};

type Fields = Readonly<Record<string, unknown>>;

const isRecord = (value: unknown): value is Fields =>
  typeof value === 'object' && value !== null && !Array.isArray(value);

function isPrimitive(value: unknown): boolean {
  if (!isRecord(value)) return false;
  const numbers =
    typeof value.kind === 'string' && Object.hasOwn(numbersOf, value.kind) && numbersOf[value.kind];
  if (!numbers) return false;
  if (!numbers.every(name => Number.isFinite(value[name]))) return false;
  switch (value.kind) {
    case 'text':
      return typeof value.text === 'string' && isRecord(value.font) && typeof value.font.family === 'string';
    case 'path':
      return Array.isArray(value.commands) && value.commands.every(Array.isArray);
    case 'image':
      return typeof value.dataUri === 'string';
    default:
      return true;
  }
}

/** A page with a size, whose every primitive has its kind's place, size and content. */
export function isScene(value: unknown): value is Scene {
  if (!isRecord(value)) return false;
  const { width, height, primitives } = value;
  const hasSize = [width, height].every(side => Number.isFinite(side) && (side as number) > 0);
  return (
    hasSize &&
    Array.isArray(primitives) &&
    primitives.length <= mostPrimitives &&
    primitives.every(isPrimitive)
  );
}
