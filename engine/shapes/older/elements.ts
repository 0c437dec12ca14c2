// Makes the DrawingML elements that older shapes are turned into.
import type { XmlNode } from '#core/xml/node.ts';

export const element = (
  name: string,
  attributes: XmlNode['attributes'] = {},
  children: readonly XmlNode[] = [],
): XmlNode => ({ name, attributes, children, text: '' });
