// What the groups around a shape do to it: they hide it, and turn it with the whole diagram.
import { remembered } from '#core/lists/remembered.ts';
import { onFace } from '#painting/space/solid.ts';
import type { SlideShape } from '#pptx/deck-model/shape.ts';
import type { Primitive } from '#types/scene.ts';
import { frameOf } from '#viewer/context/shape-frame.ts';

const mostLevels = 64;

type GroupIndex = ReadonlyMap<string, SlideShape>;

const keyOf = (sourceLayer: string | undefined, id: number) => `${sourceLayer ?? ''}\0${id}`;

/** The shapes of a list by layer and id; of several with one id, the first. */
const groupLookup = remembered((shapes: readonly SlideShape[]): GroupIndex => {
  const entries = shapes.toReversed().map(shape => [keyOf(shape.sourceLayer, shape.id), shape] as const);
  return new Map(entries);
});

/** `shapes` are all shapes of the part; a group that isn't among them hides nothing. */
export const isShapeHiddenOnSlide = (shape: SlideShape, shapes: readonly SlideShape[]): boolean =>
  withGroups(shape, shapes).some(({ hidden }) => hidden);

/** What was drawn of a shape, as it is seen in its diagram. */
export function seenInDiagram(
  primitives: Primitive[],
  shape: SlideShape,
  shapes: readonly SlideShape[],
): readonly Primitive[] {
  if (shape.parentGroupId === undefined) return primitives;
  const around = withGroups(shape, shapes).find(({ diagram }) => diagram?.scene);
  return around ? onFace(primitives, frameOf(around), around.diagram?.scene) : primitives;
}

/** The shape and the groups around it, from within. */
function* withGroups(shape: SlideShape, shapes: readonly SlideShape[]): Generator<SlideShape, void> {
  let visited: SlideShape | undefined = shape;
  for (let level = 0; visited && level < mostLevels; level++) {
    yield visited;
    if (visited.parentGroupId === undefined) return;
    visited = groupLookup(shapes).get(keyOf(visited.sourceLayer, visited.parentGroupId));
  }
}
