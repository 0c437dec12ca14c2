// Tells whether elements hold the same, however they are written.
import { attributeEntries } from './attributes.ts';
import { textContent } from './find.ts';
import type { LosslessNode } from './node.ts';

/** The same text for elements that mean the same: order and quotes of attributes and blanks between tags don't count. */
export function contentKey(node: LosslessNode | string): string {
  if (typeof node === 'string') return JSON.stringify(textContent(node).trim());
  const attributes = attributeEntries(node).sort(([one], [other]) => (one < other ? -1 : 1));
  const inside = node.children.map(contentKey).filter(key => key !== '""');
  return `<${node.name}${JSON.stringify(attributes)}${inside.join('')}>`;
}
