// Where charts and filled boxes hide the cells, and with them the marks of these.
import type { Box, Primitive } from '#types/scene.ts';
import type { SheetObjects } from './cells-layer.ts';

const known = new WeakMap<SheetObjects, readonly Box[]>();

/** In pixels of the sheet; found once for each list of objects, since every picture of a scrolled sheet asks. */
export function coveredBoxes(objects: SheetObjects): readonly Box[] {
  let boxes = known.get(objects);
  if (!boxes) known.set(objects, (boxes = coveredIn(objects)));
  return boxes;
}

const coveredIn = ({ drawn, scale }: SheetObjects): readonly Box[] =>
  drawn
    .filter(({ box, primitives }) => primitives.some(each => covers(each, box)))
    .map(({ box: { x, y, width, height } }) => ({
      x: x * scale,
      y: y * scale,
      width: width * scale,
      height: height * scale,
    }));

/** Half of its line may lie around an object. */
const aroundFill = 2;

function covers(primitive: Primitive, box: Box): boolean {
  if (primitive.kind !== 'path' || primitive.transform || primitive.blend) return false;
  const { fill = '', commands, x, y, width, height } = primitive;
  const isBox = commands.length === 5 && commands.every(([name]) => name !== 'C' && name !== 'Q');
  return (
    isBox &&
    /^#[\da-f]{6}$/i.test(fill) &&
    x <= box.x + aroundFill &&
    y <= box.y + aroundFill &&
    x + width >= box.x + box.width - aroundFill &&
    y + height >= box.y + box.height - aroundFill
  );
}
