// Equations on their way from one kind of document to another: formulas alone, without the looks of their letters, which
// are those of the document that they come to.
import { cloneTree, create } from '#core/lossless/edit.ts';
import { elements, first } from '#core/lossless/find.ts';
import type { LosslessNode } from '#core/lossless/node.ts';
import { parseElement } from '#core/lossless/parse.ts';
import { escapeText, escapeXml } from '#core/xml/entities.ts';
import { attrIfAny, child, childElements, textContent, type XmlNode } from '#core/xml/node.ts';
import { parseXmlText } from '#core/xml/parse.ts';
import type { MathWriting } from '#math/input/formula.ts';
import { linearText } from '#math/input/linear-text.ts';
import { plainLetter } from '#math/model/alphabets.ts';
import { addedContent, isPromptStyle, removedContent } from '#math/model/structures.ts';
import { lettersOf, setLetters } from './items.ts';

export const mathNamespace = 'http://schemas.openxmlformats.org/officeDocument/2006/math';

/** The markup of an `oMath` or `oMathPara` element without the properties of its letters, and with its changes carried out. */
export const carriedMath = (node: XmlNode): string => written(node, ` xmlns:m="${mathNamespace}"`);

/** Properties of formulas; those of letters have the same name, and trees keep no prefixes. */
const ofFormulas: ReadonlySet<string> = new Set(['lit', 'nor', 'scr', 'sty', 'brk', 'aln']);

const isLook = (node: XmlNode): boolean =>
  node.name === 'rPr' && !childElements(node).some(each => ofFormulas.has(each.name));

function written(node: XmlNode, declared = ''): string {
  if (node.name === '#text') return escapeText(node.text);
  const attributes = Object.entries(node.attributes)
    .filter(([, value]) => !/^(?:https?|urn):/.test(value))
    .map(([name, value]) => ` ${name === 'space' ? 'xml:space' : `m:${name}`}="${escapeXml(value)}"`);
  const inner = node.children.map(each => writtenChild(each)).join('');
  const open = `<m:${node.name}${declared}${attributes.join('')}`;
  return inner === '' ? `${open}/>` : `${open}>${inner}</m:${node.name}>`;
}

function writtenChild(node: XmlNode): string {
  if (removedContent.has(node.name) || isLook(node) || isPromptRun(node) || node.name === 'fld') return '';
  // What was put in counts like anything else.
  return addedContent.has(node.name) ? childElements(node).map(writtenChild).join('') : written(node);
}

const isPromptRun = (node: XmlNode): boolean =>
  node.name === 'r' &&
  childElements(node).some(look => isPromptStyle(attrIfAny(child(look, 'rStyle'), 'val')));

/** Deeper formulas would keep a document from opening. */
const deepest = 300;

const depthOf = (node: XmlNode): number => 1 + Math.max(0, ...node.children.map(depthOf));

/** The same as an element of another document; nothing for markup that is no equation. */
export function adoptedMath(
  markup: string,
  { letters, prefix = 'm' }: MathWriting,
): LosslessNode | undefined {
  const read = readMarkup(markup);
  if (!read) return undefined;
  const node = parseElement(carriedMath(read));
  const adopt = (each: LosslessNode): LosslessNode => {
    const name = each.name.slice('m:'.length);
    const children = each.children.map(inner => (typeof inner === 'string' ? inner : adopt(inner)));
    const own = { ...each, name: `${prefix}:${name}`, children };
    if (prefix !== 'm') {
      own.open = each.open.replace(/^<m:/, `<${prefix}:`).replaceAll(/(\s)m:(?=\w+=)/g, `$1${prefix}:`);
      own.close = each.close.replace('</m:', `</${prefix}:`);
    }
    if (name === 'ctrlPr') return create(own.name, {}, letters.control().map(cloneTree));
    if (name !== 'r') return own;
    const look = first(own, 'rPr');
    if (!look) setLetters(own, letters.stored(lettersOf(own).map(plainLetter).join('')));
    const text = elements(own, 't');
    return { ...own, children: [...(look ? [look] : []), ...letters.run().map(cloneTree), ...text] };
  };
  return adopt(node);
}

function readMarkup(markup: string): XmlNode | undefined {
  try {
    const node = parseXmlText(markup);
    const isEquation = (node.name === 'oMath' || node.name === 'oMathPara') && textContent(node) !== '';
    return isEquation && depthOf(node) <= deepest ? node : undefined;
  } catch {
    return undefined;
  }
}

/** The attribute in which HTML of our own carries an equation; its text says the formula on one line. */
export const equationAttribute = 'data-equation';

export function equationHtml(node: XmlNode, isDisplay = node.name === 'oMathPara'): string {
  const isWrapped = isDisplay && node.name !== 'oMathPara';
  const whole = isWrapped ? { name: 'oMathPara', attributes: {}, children: [node], text: '' } : node;
  return `<span ${equationAttribute}="${escapeXml(carriedMath(whole))}">${escapeText(linearText(node))}</span>`;
}
