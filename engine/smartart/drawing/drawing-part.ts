// Drawn shapes as a saved drawing stores them, for programs that can't lay a diagram out.
import { create } from '#core/lossless/edit.ts';
import type { LosslessNode } from '#core/lossless/node.ts';
import { escapeText } from '#core/xml/entities.ts';
import type { XmlNode } from '#core/xml/node.ts';

/** All that stands around and beside the text and geometry of a shape; what is in them is common drawing markup. */
const own = new Set(['sp', 'nvSpPr', 'cNvPr', 'cNvSpPr', 'spPr', 'style', 'txBody', 'txXfrm']);
const links = new Set(['embed', 'link']);

/** The name that a drawing's part has for what the data calls by an id, such as a picture. */
export type LinkName = (id: string) => string;

/** A shape that `drawDiagram` gave. */
export function storedShape(shape: XmlNode, linkName: LinkName): LosslessNode {
  const stored = (node: XmlNode): LosslessNode | string => {
    if (node.name === '#text') return escapeText(node.text);
    const attributes = Object.entries(node.attributes).flatMap(([name, value]): [string, string][] => {
      if (links.has(name) || (name === 'id' && node.name.startsWith('hlink')))
        return [[`r:${name}`, value && linkName(value)]];
      // Declarations of namespaces stand among the attributes.
      return /^https?:/.test(value) ? [] : [[name, value]];
    });
    // Extensions have vocabularies of their own, whose prefixes aren't known here.
    const content = node.children.filter(({ name }) => name !== 'extLst').map(stored);
    const prefix = own.has(node.name) ? 'dsp' : 'a';
    return create(`${prefix}:${node.name}`, Object.fromEntries(attributes), content);
  };
  return stored(shape) as LosslessNode;
}

const office = 'http://schemas.microsoft.com/office/drawing/2008/diagram';

/** What the shapes of a drawing are written with. */
export const drawingNamespaces = {
  dgm: 'http://schemas.openxmlformats.org/drawingml/2006/diagram',
  dsp: office,
  a: 'http://schemas.openxmlformats.org/drawingml/2006/main',
  r: 'http://schemas.openxmlformats.org/officeDocument/2006/relationships',
};

/** The part before it has shapes. */
export const emptyDrawing = `<dsp:drawing ${Object.entries(drawingNamespaces)
  .filter(([prefix]) => prefix !== 'r')
  .map(([prefix, uri]) => `xmlns:${prefix}="${uri}"`)
  .join(
    ' ',
  )}><dsp:spTree><dsp:nvGrpSpPr><dsp:cNvPr id="0" name=""/><dsp:cNvGrpSpPr/></dsp:nvGrpSpPr><dsp:grpSpPr/></dsp:spTree></dsp:drawing>`;
