// A drawn diagram as the part in which files keep it for programs that can't draw it.
import { escapeText, escapeXml } from '#core/xml/entities.ts';
import type { XmlNode } from '#core/xml/node.ts';

/** All that stands around and beside the text and geometry of a shape; what is in them is common drawing markup. */
const own = new Set(['spTree', 'sp', 'nvSpPr', 'cNvPr', 'cNvSpPr', 'spPr', 'style', 'txBody', 'txXfrm']);
const namespaces =
  'xmlns:dsp="http://schemas.microsoft.com/office/drawing/2008/diagram" xmlns:dgm="http://schemas.openxmlformats.org/drawingml/2006/diagram" xmlns:a="http://schemas.openxmlformats.org/drawingml/2006/main"';
const treeHead = '<dsp:nvGrpSpPr><dsp:cNvPr id="0" name=""/><dsp:cNvGrpSpPr/></dsp:nvGrpSpPr><dsp:grpSpPr/>';

/** `tree` is what `drawDiagram` gives. */
export function drawingPart(tree: XmlNode | undefined): string {
  const shapes = tree?.children.map(written).join('') ?? '';
  return `<?xml version="1.0" encoding="UTF-8" standalone="yes"?>\n<dsp:drawing ${namespaces}><dsp:spTree>${treeHead}${shapes}</dsp:spTree></dsp:drawing>`;
}

function written(node: XmlNode): string {
  if (node.name === '' || node.text !== '') return escapeText(node.text);
  const name = `${own.has(node.name) ? 'dsp' : 'a'}:${node.name}`;
  // Shapes of a diagram that no program has laid out yet are nobody's; each needs a name all the same.
  const attributes =
    node.name === 'sp' && !node.attributes.modelId
      ? { modelId: `{${crypto.randomUUID().toUpperCase()}}` }
      : node.attributes;
  const texts = Object.entries(attributes).map(([key, value]) => ` ${key}="${escapeXml(value)}"`);
  const content = node.children.map(written).join('');
  return content === '' ? `<${name}${texts.join('')}/>` : `<${name}${texts.join('')}>${content}</${name}>`;
}
