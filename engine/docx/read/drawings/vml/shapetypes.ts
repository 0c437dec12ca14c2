// The types that older shapes of a part refer to.
import { remembered } from '#core/lists/remembered.ts';
import { attr, attrIfAny, type XmlNode } from '#core/xml/node.ts';
import { objectsOf } from '#docx/read/drawings/drawn-objects.ts';

/** The shape types of a part by id; the first of an id wins. */
const shapetypesIn = remembered((root: XmlNode): ReadonlyMap<string, XmlNode> => {
  const index = new Map<string, XmlNode>();
  for (const type of objectsOf(root, 'shapetype')) {
    const id = attr(type, 'id');
    if (id && !index.has(id)) index.set(id, type);
  }
  return index;
});

/** The type that a shape names: defined beside it, else anywhere in the part. */
export function vmlShapetype(shape: XmlNode, pict: XmlNode, root: XmlNode): XmlNode | undefined {
  const id = attrIfAny(shape, 'type')?.replace(/^#/, '');
  if (!id) return undefined;
  const own = pict.children.find(each => each.name === 'shapetype' && attr(each, 'id') === id);
  if (own) return own;
  return shapetypesIn(root).get(id);
}
