// Equations among the stored text of slides, which programs before 2010 see as plain letters.
import { attributeEntries } from '#core/lossless/attributes.ts';
import { create } from '#core/lossless/edit.ts';
import { elements, first, textContent, walk } from '#core/lossless/find.ts';
import { type LosslessNode, localName, serialize } from '#core/lossless/node.ts';
import { parseLossless } from '#core/lossless/parse.ts';
import { escapeText } from '#core/xml/entities.ts';
import { findShape, parseElement } from '#pptx/edit/shapes/edit-shape.ts';
import { spliced } from '#pptx/stored/markup/splice.ts';
import { checkedEquation } from '#text/reading/equation-markup.ts';

const namespace = 'http://schemas.microsoft.com/office/drawing/2010/main';
const compatibility = 'http://schemas.openxmlformats.org/markup-compatibility/2006';

/** The element of an equation that comes from elsewhere. */
export function newEquation(markup: string): LosslessNode {
  return first(parseLossless(`<a14:m xmlns:a14="${namespace}">${checkedEquation(markup)}</a14:m>`))!;
}

/** The properties of an equation's letters; those of its formulas have the same name in another namespace. */
export function lettersIn(equation: LosslessNode): readonly LosslessNode[] {
  const prefix = (node: LosslessNode) => node.name.slice(0, node.name.indexOf(':') + 1);
  return [...walk(equation, 'r'), ...walk(equation, 'ctrlPr')].flatMap(owner =>
    elements(owner, 'rPr').filter(each => prefix(each) !== prefix(owner)),
  );
}

/** The part's text with a copy for older programs beside an object that now has equations and had none before. */
export function withEquationCopy(text: string, id: string): string {
  const owner = findShape(text, id);
  if (!owner || owner.alternate || !owner.frame.xml.includes(`<a14:m xmlns:a14="${namespace}"`)) return text;
  const { xml, start, end } = owner.frame;
  const copy = parseElement(xml);
  replaceEquations(copy);
  const choice = `<mc:Choice xmlns:a14="${namespace}" Requires="a14">${xml}</mc:Choice>`;
  const both = `${choice}<mc:Fallback>${serialize(copy)}</mc:Fallback>`;
  return spliced(text, [
    {
      start,
      end,
      text: `<mc:AlternateContent xmlns:mc="${compatibility}">${both}</mc:AlternateContent>`,
    },
  ]);
}

function replaceEquations(node: LosslessNode): void {
  const prefix = node.name.slice(0, node.name.indexOf(':') + 1);
  node.children = node.children.map(each => {
    if (typeof each === 'string') return each;
    const isEquation =
      localName(each) === 'm' && attributeEntries(each).some(([, value]) => value === namespace);
    if (!isEquation) {
      replaceEquations(each);
      return each;
    }
    return create(`${prefix}r`, {}, [create(`${prefix}t`, {}, [escapeText(textContent(each))])]);
  });
}
