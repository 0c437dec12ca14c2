// The ids of older shapes, which the model, laid-out pages and the editor share.
import type { XmlNode } from '#core/xml/node.ts';
import { objectsOf } from '#docx/read/drawings/drawn-objects.ts';

const pictOrdinals = new WeakMap<XmlNode, ReadonlyMap<XmlNode, number>>();

/** A picture element's number in its part. */
export function pictNumber(root: XmlNode, pict: XmlNode): number | undefined {
  let ordinals = pictOrdinals.get(root);
  if (ordinals === undefined) {
    ordinals = new Map(objectsOf(root, 'pict').map((each, number) => [each, number]));
    pictOrdinals.set(root, ordinals);
  }
  return ordinals.get(pict);
}

/** The part, "#vml:", the number of the picture element in the part and the shape's place in it. */
export function vmlObjectId(part: string, root: XmlNode, pict: XmlNode, shape: XmlNode): string | undefined {
  const number = pictNumber(root, pict);
  const place = pict.children.filter(each => each.name !== '#text').indexOf(shape);
  return number === undefined || place < 0 ? undefined : `${part}#vml:${number}.${place}`;
}
