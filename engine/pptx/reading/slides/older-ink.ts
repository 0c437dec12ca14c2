// What was drawn by pen in programs of 2007: older shapes in a part of their own, for which no element of the slide stands.
import { attr, child, descendants, type XmlNode } from '#core/xml/node.ts';
import type { SlideShape } from '#pptx/deck-model/shape.ts';
import { readShapes, type ShapeSurroundings } from '#pptx/reading/shapes/read-shapes.ts';
import { element } from '#shapes/older/elements.ts';
import { vmlShapeProperties } from '#shapes/older/shape-look.ts';
import { vmlLength, vmlStyleOf } from '#shapes/older/style.ts';
import { emuPerPoint } from '#types/units.ts';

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

/** The stroke as slides store shapes of their own. */
function drawnShape(shape: XmlNode, at: number): XmlNode {
  const [left, top, width, height] = ['left', 'top', 'width', 'height'].map(
    side => vmlLength(vmlStyleOf(shape).get(side)) ?? 0,
  ) as [number, number, number, number];
  const emu = (points: number) => String(Math.round(points * emuPerPoint));
  const place = element('xfrm', {}, [
    element('off', { x: emu(left), y: emu(top) }),
    element('ext', { cx: emu(width), cy: emu(height) }),
  ]);
  const look = vmlShapeProperties(shape, undefined, width, height).children.filter(
    each => each.name !== 'xfrm',
  );
  const name = element('cNvPr', { id: String(at + 1), name: attr(shape, 'id') });
  return element('sp', {}, [element('nvSpPr', {}, [name]), element('spPr', {}, [place, ...look])]);
}
