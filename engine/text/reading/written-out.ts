// Text with equations as programs read it that know none: formulas on one line.
import { cloneTree, create } from '#core/lossless/edit.ts';
import { elements, first, walk } from '#core/lossless/find.ts';
import { type LosslessNode, localName, sameNamespace, serialize, tagPrefix } from '#core/lossless/node.ts';
import { escapeText } from '#core/xml/entities.ts';
import type { XmlNode } from '#core/xml/node.ts';
import { parseXmlText } from '#core/xml/parse.ts';
import { equationText } from './equation-markup.ts';

/** The properties of an equation's letters; those of its formulas have the same name in another namespace. */
export function lettersIn(equation: LosslessNode): readonly LosslessNode[] {
  return [...walk(equation, 'r'), ...walk(equation, 'ctrlPr')].flatMap(owner =>
    elements(owner, 'rPr').filter(each => tagPrefix(each) !== tagPrefix(owner)),
  );
}

/** Whether an element of a paragraph is an equation: a matrix inside one has the same name. */
export const isEquation = (node: LosslessNode): boolean =>
  localName(node) === 'm' && (first(node, 'oMathPara') ?? first(node, 'oMath')) !== undefined;

/** What only those who type formulas know as the operand, as a bracket that isn't seen, or as what stands below or above. */
const typedSigns: Readonly<Record<string, string>> = { '▒': ' ', '〖': '(', '〗': ')', '┬': '_', '┴': '^' };

/** An equation for people who read it in a text. */
export const readableEquation = (equation: XmlNode): string =>
  equationText(equation)
    .replaceAll('〖〗', '')
    .replace(/[▒〖〗┬┴]/g, sign => typedSigns[sign]!);

/** Puts a run of text in place of every equation below a node that may be changed; usually it looks as its letters did. */
export function writeOutEquations(
  node: LosslessNode,
  lookOf = (equation: LosslessNode): LosslessNode | undefined => lettersIn(equation)[0],
): void {
  node.children = node.children.map(each => {
    if (typeof each === 'string') return each;
    if (!isEquation(each)) {
      writeOutEquations(each, lookOf);
      return each;
    }
    const look = lookOf(each);
    const text = readableEquation(parseXmlText(serialize(each)));
    return create(sameNamespace(node, 'r'), {}, [
      ...(look ? [cloneTree(look)] : []),
      create(sameNamespace(node, 't'), {}, [escapeText(text)]),
    ]);
  });
}
