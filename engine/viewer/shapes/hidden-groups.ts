// Whether a shape is hidden on its slide, by itself or with a group around it.
import type { SlideShape } from '#pptx/deck-model/shape.ts';

const mostLevels = 64;

type GroupIndex = ReadonlyMap<string, SlideShape>;

const groupLookups = new WeakMap<readonly SlideShape[], GroupIndex>();

const keyOf = (sourceLayer: string | undefined, id: number) => `${sourceLayer ?? ''}\0${id}`;

/** The shapes of a list by layer and id; of several with one id, the first. */
function groupLookup(shapes: readonly SlideShape[]): GroupIndex {
  let index = groupLookups.get(shapes);
  if (index === undefined) {
    const entries = shapes.toReversed().map(shape => [keyOf(shape.sourceLayer, shape.id), shape] as const);
    groupLookups.set(shapes, (index = new Map(entries)));
  }
  return index;
}

/** `shapes` are all shapes of the part; a group that isn't among them hides nothing. */
export function isShapeHiddenOnSlide(shape: SlideShape, shapes: readonly SlideShape[]): boolean {
  let visited: SlideShape | undefined = shape;
  for (let level = 0; visited && level < mostLevels; level++) {
    if (visited.hidden) return true;
    if (visited.parentGroupId === undefined) return false;
    visited = groupLookup(shapes).get(keyOf(visited.sourceLayer, visited.parentGroupId));
  }
  return false;
}
