// The ids of older shapes, which the model, laid-out pages and the editor share.
import { descendants, type XmlNode } from '#core/xml/node.ts';

const pictOrdinals = new WeakMap<XmlNode, ReadonlyMap<XmlNode, number>>();
const pictsByBlock = new WeakMap<XmlNode, readonly XmlNode[]>();

/** Listed once for each block, since an edit leaves most of them alone. */
function pictsBelow(root: XmlNode): readonly XmlNode[] {
  return root.children.flatMap(container =>
    container.children.flatMap(block => {
      let found = pictsByBlock.get(block);
      if (found === undefined) {
        const own = block.name === 'pict' ? [block] : [];
        pictsByBlock.set(block, (found = [...own, ...descendants(block, 'pict')]));
      }
      return found;
    }),
  );
}

/** A picture element's number in its part. */
export function pictNumber(root: XmlNode, pict: XmlNode): number | undefined {
  let ordinals = pictOrdinals.get(root);
  if (ordinals === undefined) {
    ordinals = new Map(pictsBelow(root).map((each, number) => [each, number]));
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
