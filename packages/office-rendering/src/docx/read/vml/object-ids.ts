// The ids of older shapes, which the model, laid-out pages and the editor share.
import type { XmlNode } from '#core/xml/node.ts';

const pictOrdinals = new WeakMap<XmlNode, ReadonlyMap<XmlNode, number>>();

/** The part, "#vml:", the number of the picture element in the part and the shape's place in it. */
export function vmlObjectId(part: string, root: XmlNode, pict: XmlNode, shape: XmlNode): string | undefined {
  let ordinals = pictOrdinals.get(root);
  if (ordinals === undefined) {
    const found = new Map<XmlNode, number>();
    const visit = (node: XmlNode) => {
      if (node.name === 'pict') found.set(node, found.size);
      for (const each of node.children) visit(each);
    };
    visit(root);
    pictOrdinals.set(root, (ordinals = found));
  }
  const number = ordinals.get(pict);
  const place = pict.children.filter(each => each.name !== '#text').indexOf(shape);
  return number === undefined || place < 0 ? undefined : `${part}#vml:${number}.${place}`;
}
