// Shapes on the move whose motion paths stay where they are: shown so at once, as the edit has it (`#pptx/edit/animations`).
import { shiftedPath } from '#pptx/animations/paths/motion-path.ts';
import type { DeckModel } from '#pptx/deck-model/deck.ts';
import type { Slide } from '#pptx/deck-model/slide.ts';

export function withLockedPaths(
  before: Slide,
  after: Slide,
  { width, height }: DeckModel['dimensions'],
): Slide {
  if (!before.animations?.some(({ pathLocked }) => pathLocked)) return after;
  const middleOn = ({ shapes }: Slide, id: number) => {
    const shape = shapes.find(each => each.id === id);
    return shape && { x: shape.left + shape.width / 2, y: shape.top + shape.height / 2 };
  };
  const animations = before.animations.map(effect => {
    const [from, to] = [middleOn(before, effect.shapeId), middleOn(after, effect.shapeId)];
    if (!effect.pathLocked || !from || !to) return effect;
    const path = shiftedPath(effect.path ?? '', { x: (from.x - to.x) / width, y: (from.y - to.y) / height });
    return path ? { ...effect, path } : effect;
  });
  return { ...after, animations };
}
