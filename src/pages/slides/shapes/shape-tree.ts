// Which shapes of a slide hold which: a read slide lists them all side by side.
import type { SlideShape } from '#pptx/deck-model/shape.ts';
import type { Slide } from '#pptx/deck-model/slide.ts';

/** The outermost group that holds a shape, or the shape itself. */
export function outermost(slide: Slide, shape: SlideShape): SlideShape {
  const group = shape.parentGroupId === undefined ? undefined : shapeById(slide, shape.parentGroupId);
  return group ? outermost(slide, group) : shape;
}

/** The diagram that a shape is part of: its shapes follow from its data, and nobody edits them one by one. */
export function diagramOf(slide: Slide, shape: SlideShape): SlideShape | undefined {
  const parent = shape.parentGroupId === undefined ? undefined : shapeById(slide, shape.parentGroupId);
  return parent?.shapeType === 'DIAGRAM' ? parent : parent && diagramOf(slide, parent);
}

export const shapeById = ({ shapes }: Slide, id: number): SlideShape | undefined =>
  shapes.find(shape => shape.id === id);

/** Everything inside a group, at any depth. */
export function membersOf(slide: Slide, group: SlideShape): readonly SlideShape[] {
  const own = slide.shapes.filter(shape => shape.parentGroupId === group.id);
  return own.flatMap(shape => [shape, ...membersOf(slide, shape)]);
}

/** The slide with a shape in the place of the one that has its id. */
export const withShape = (slide: Slide, shape: SlideShape): Slide => ({
  ...slide,
  shapes: slide.shapes.map(each => (each.id === shape.id ? shape : each)),
});

/** The shapes that paint something, members in the place of their groups. */
export const paintedShapes = (slide: Slide, chosen: readonly SlideShape[]): readonly SlideShape[] =>
  chosen
    .flatMap(shape => (shape.shapeType === 'GROUP' ? membersOf(slide, shape) : [shape]))
    .filter(({ shapeType, elementTag }) => shapeType !== 'GROUP' && elementTag !== 'p:graphicFrame');
