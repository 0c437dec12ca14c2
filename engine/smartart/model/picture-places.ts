// The shapes that the layout of a diagram keeps for pictures.
import { attr, booleanAttr, child, descendants, type XmlNode } from '#core/xml/node.ts';

/** By the model ids that shapes of the drawing have. */
export function picturePlaces(data: XmlNode, layout: XmlNode): ReadonlySet<string> {
  const names = new Set(
    descendants(layout, 'layoutNode')
      .filter(node => booleanAttr(child(node, 'shape'), 'blipPhldr') === true)
      .map(node => attr(node, 'name')),
  );
  const points = names.size > 0 ? descendants(data, 'pt') : [];
  return new Set(
    points
      .filter(point => names.has(attr(child(point, 'prSet'), 'presName', '-')))
      .map(point => attr(point, 'modelId')),
  );
}
