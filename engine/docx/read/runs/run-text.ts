// The characters that the children of a run show.
import { attr, textContent, type XmlNode } from '#core/xml/node.ts';

/** A run child's visible characters; nothing for a child that shows none. */
export function runText(node: XmlNode): string | undefined {
  switch (node.name) {
    case 't':
      return textContent(node);
    case 'softHyphen':
      return '\u00AD';
    case 'tab':
    case 'ptab':
      return '\t';
    case 'noBreakHyphen':
      return '\u2011';
    case 'cr':
      return '\n';
    case 'br':
      return pageOrColumn(node) ? undefined : '\n';
    default:
      return undefined;
  }
}

/** What a break element ends besides the line. */
export function pageOrColumn(node: XmlNode): 'page' | 'column' | undefined {
  const type = attr(node, 'type');
  return type === 'page' || type === 'column' ? type : undefined;
}
