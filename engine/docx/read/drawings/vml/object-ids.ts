// The ids of older shapes, which the model, laid-out pages and the editor share.
import { remembered } from '#core/lists/remembered.ts';
import type { XmlNode } from '#core/xml/node.ts';
import { objectsOf } from '#docx/read/drawings/drawn-objects.ts';

const pictNumbersIn = remembered((root: XmlNode): ReadonlyMap<XmlNode, number> => {
  const numbered = (kind: 'object' | 'pict') =>
    objectsOf(root, kind).map((each, number) => [each, number] as const);
  return new Map([...numbered('pict'), ...numbered('object')]);
});

/** The number of an older picture, or of an embedded object, among those of its part. */
export function pictNumber(root: XmlNode, pict: XmlNode): number | undefined {
  return pictNumbersIn(root).get(pict);
}

/**
 * The part, "#vml:", the number of the picture element in the part and the shape's place in it; "#object:" for an
 * embedded object.
 */
export function vmlObjectId(part: string, root: XmlNode, pict: XmlNode, shape: XmlNode): string | undefined {
  const number = pictNumber(root, pict);
  const place = pict.children.filter(each => each.name !== '#text').indexOf(shape);
  return number === undefined || place < 0
    ? undefined
    : `${part}#${pict.name === 'object' ? 'object' : 'vml'}:${number}.${place}`;
}
