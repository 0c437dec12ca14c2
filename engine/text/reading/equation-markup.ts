// Writes an equation that stands in drawn text as markup of its own, which can be drawn, kept and put elsewhere.
import { escapeText, escapeXml } from '#core/xml/entities.ts';
import type { XmlNode } from '#core/xml/node.ts';
import { parseXmlText } from '#core/xml/parse.ts';
import { linearText } from '#math/input/linear-text.ts';

const mathNamespace = 'http://schemas.openxmlformats.org/officeDocument/2006/math';
const drawingNamespace = 'http://schemas.openxmlformats.org/drawingml/2006/main';

/** Inside an equation the same name means a matrix. */
export const holdsEquation = (node: XmlNode): boolean =>
  node.name === 'm' && node.children.some(each => each.name.startsWith('oMath'));

/** What an equation element holds, with its namespaces declared. */
export function equationMarkup(equation: XmlNode): string {
  const declared = ` xmlns:m="${mathNamespace}" xmlns:a="${drawingNamespace}"`;
  return equation.children
    .filter(each => each.name.startsWith('oMath'))
    .map(each => written(each, 'm', declared))
    .join('');
}

/** An equation that didn't come from this document, with nothing in it but what belongs there. */
export function checkedEquation(markup: string): string {
  return equationMarkup(parseXmlText(`<m>${markup}</m>`));
}

/** The text of an equation's run: its formula on one line. One that says nothing yet is a character all the same. */
export const equationText = (equation: XmlNode): string =>
  linearText(equation).replaceAll('\n', ' ') || '\ufffc';

/** The same of an equation's markup. */
export const textOfEquation = (markup: string): string => equationText(parseXmlText(`<m>${markup}</m>`));

/** Properties of formulas; those of letters have the same name, and trees keep no prefixes. */
const ofFormulas = new Set(['lit', 'nor', 'scr', 'sty', 'brk', 'aln']);

function isOfLetters({ name }: XmlNode, child: XmlNode): boolean {
  // What asks for an equation is a field of text.
  if (child.name === 'fld') return true;
  if (child.name !== 'rPr') return false;
  if (name === 'ctrlPr') return true;
  const isPlain = Object.entries(child.attributes).every(isDeclaration);
  return !isPlain || !child.children.every(each => ofFormulas.has(each.name) || each.name === '#text');
}

const isDeclaration = ([, value]: readonly [string, string]) => /^(?:https?|urn):/.test(value);

/** They need relationships of the part from which the equation comes. */
const bound = new Set(['hlinkClick', 'hlinkMouseOver', 'blipFill']);

function written(node: XmlNode, prefix: 'm' | 'a', declared = ''): string {
  if (node.name === '#text') return escapeText(node.text);
  const attributes = Object.entries(node.attributes)
    .filter(each => !isDeclaration(each))
    .map(([name, value]) => {
      const own = name === 'space' ? 'xml:space' : prefix === 'm' ? `m:${name}` : name;
      return ` ${own}="${escapeXml(value)}"`;
    });
  const inner = node.children
    .filter(each => !bound.has(each.name))
    .map(each => written(each, prefix === 'a' || isOfLetters(node, each) ? 'a' : 'm'))
    .join('');
  const tag = `${prefix}:${node.name}`;
  const open = `<${tag}${declared}${attributes.join('')}`;
  return inner === '' ? `${open}/>` : `${open}>${inner}</${tag}>`;
}
