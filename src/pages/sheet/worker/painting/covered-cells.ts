// Where charts and filled shapes hide the cells, and with them the marks of these.
import type { Box, PathCommand, PathPrimitive, Primitive } from '#types/scene.ts';
import type { SheetObjects } from './cells-layer.ts';

/** An outline in pixels of the sheet; its commands count from the corner of its box. */
export interface CoveredArea extends Box {
  readonly commands: readonly PathCommand[];
}

const known = new WeakMap<SheetObjects, readonly CoveredArea[]>();

/** Found once for each list of objects, since every picture of a scrolled sheet asks. */
export function coveredAreas(objects: SheetObjects): readonly CoveredArea[] {
  let areas = known.get(objects);
  if (!areas) known.set(objects, (areas = coveredIn(objects)));
  return areas;
}

const coveredIn = ({ drawn, scale }: SheetObjects): readonly CoveredArea[] =>
  drawn.flatMap(({ box, primitives }) => {
    const ground = primitives.find(each => covers(each, box));
    return ground ? [scaled(ground, scale)] : [];
  });

const scaled = ({ x, y, width, height, commands }: PathPrimitive, scale: number): CoveredArea => ({
  x: x * scale,
  y: y * scale,
  width: width * scale,
  height: height * scale,
  commands: commands.map(
    ([name, ...places]) => [name, ...places.map(place => place * scale)] as unknown as PathCommand,
  ),
});

/** Half of its line may lie around an object. */
const aroundFill = 2;

function covers(primitive: Primitive, box: Box): primitive is PathPrimitive {
  if (primitive.kind !== 'path' || primitive.transform || primitive.blend) return false;
  const { commands, x, y, width, height } = primitive;
  return (
    commands.filter(([name]) => name === 'M').length === 1 &&
    isOpaque(primitive) &&
    x <= box.x + aroundFill &&
    y <= box.y + aroundFill &&
    x + width >= box.x + box.width - aroundFill &&
    y + height >= box.y + box.height - aroundFill
  );
}

function isOpaque({ fill = '', gradient, softEdge, blur }: PathPrimitive): boolean {
  const colors = gradient ? gradient.stops.map(({ color }) => color) : [fill];
  return !softEdge && !blur && colors.every(color => /^#[\da-f]{6}$/i.test(color));
}
