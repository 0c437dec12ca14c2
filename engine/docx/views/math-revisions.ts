// Tracked changes within equations.
import { attrIfAny, type XmlNode } from '#core/xml/node.ts';

const records = new Set(['ins', 'del', 'moveFrom', 'moveTo']);

/** Whether an equation holds a change: text that reads as nothing special is the rule. */
export const isChangedMath = (node: XmlNode): boolean =>
  node.children.some(
    each => (records.has(each.name) && attrIfAny(each, 'author') !== undefined) || isChangedMath(each),
  );
