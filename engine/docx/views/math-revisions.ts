// Tracked changes within equations.
import { attrIfAny, type XmlNode } from '#core/xml/node.ts';

const records = new Set(['ins', 'del', 'moveFrom', 'moveTo']);

const known = new WeakMap<XmlNode, readonly string[]>();

/** Who changed something in an equation: text that reads as nothing special is the rule. */
export function mathAuthors(node: XmlNode): readonly string[] {
  let authors = known.get(node);
  if (!authors) {
    authors = node.children.flatMap(each => {
      const author = records.has(each.name) ? attrIfAny(each, 'author') : undefined;
      return [...(author === undefined ? [] : [author]), ...mathAuthors(each)];
    });
    known.set(node, authors);
  }
  return authors;
}

export const isChangedMath = (node: XmlNode): boolean => mathAuthors(node).length > 0;
