// What was drawn by pen in programs of 2007: older shapes in a part of their own, for which no element of the slide stands.
import { child, descendants, type XmlNode } from '#core/xml/node.ts';
import type { SlideShape } from '#pptx/deck-model/shape.ts';
import { shapeFromOlder } from '#pptx/reading/shapes/older-shapes.ts';
import { readShapes, type ShapeSurroundings } from '#pptx/reading/shapes/read-shapes.ts';
import { element } from '#shapes/older/elements.ts';
import { vmlLength, vmlStyleOf } from '#shapes/older/style.ts';

/** The strokes lie over the slide's shapes, and can only be looked at. */
export function readOlderInk(surroundings: ShapeSurroundings): readonly SlideShape[] {
  const { package: source, path } = surroundings.context;
  const drawings = source.links(path).filter(({ kind, external }) => kind === 'vmlDrawing' && !external);
  const strokes = drawings
    .flatMap(({ target }) => descendants(source.tree(target), 'shape'))
    .filter(shape => child(shape, 'ink'));
  const shapes = readShapes(element('spTree', {}, strokes.map(drawnShape)), surroundings);
  return shapes.map(shape => ({ ...shape, sourceLayer: 'ink' }));
}

function drawnShape(shape: XmlNode, at: number): XmlNode {
  const [x, y, width, height] = ['left', 'top', 'width', 'height'].map(
    side => vmlLength(vmlStyleOf(shape).get(side)) ?? 0,
  ) as [number, number, number, number];
  return shapeFromOlder(shape, { x, y, width, height }, at + 1);
}
