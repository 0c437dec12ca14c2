// Makes nodes as the reader of a stored part would.
import type { XmlNode } from '#core/xml/node.ts';

/** An element with its attributes and children. */
export function element(
  name: string,
  attributes: Readonly<Record<string, string | number>> = {},
  children: readonly XmlNode[] = [],
): XmlNode {
  const texts = Object.entries(attributes).map(([key, value]) => [key, String(value)]);
  return { name, attributes: Object.fromEntries(texts), children, text: '' };
}
