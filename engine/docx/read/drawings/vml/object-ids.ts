// The ids of older shapes, which the model, laid-out pages and the editor share.
import type { XmlNode } from '#core/xml/node.ts';
import { objectsOf } from '#docx/read/drawings/drawn-objects.ts';

const pictOrdinals = new WeakMap<XmlNode, ReadonlyMap<XmlNode, number>>();

/** The number of an older picture, or of an embedded object, among those of its part. */
export function pictNumber(root: XmlNode, pict: XmlNode): number | undefined {
  let ordinals = pictOrdinals.get(root);
  if (ordinals === undefined) {
    const numbered = (kind: 'object' | 'pict') =>
      objectsOf(root, kind).map((each, number) => [each, number] as const);
    ordinals = new Map([...numbered('pict'), ...numbered('object')]);
    pictOrdinals.set(root, ordinals);
  }
  return ordinals.get(pict);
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
