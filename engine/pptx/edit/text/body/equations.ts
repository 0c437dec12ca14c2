import { type LosslessNode, serialize } from '#core/lossless/node.ts';
import { parseElement } from '#core/lossless/parse.ts';
import { findShape } from '#pptx/edit/shapes/edit-shape.ts';
import { storedAttribute } from '#pptx/stored/markup/attributes.ts';
import type { Namespaces, NativeElement } from '#pptx/stored/markup/element.ts';
import { spliced } from '#pptx/stored/markup/splice.ts';
import { scopeNativeFragment } from '#pptx/stored/shape-index/rescope.ts';
import { checkedEquation } from '#text/reading/equation-markup.ts';
import { writeOutEquations } from '#text/reading/written-out.ts';

const namespace = 'http://schemas.microsoft.com/office/drawing/2010/main';
const compatibility = 'http://schemas.openxmlformats.org/markup-compatibility/2006';

/** The element of an equation that comes from elsewhere. */
export function newEquation(markup: string): LosslessNode {
  return parseElement(`<a14:m xmlns:a14="${namespace}">${checkedEquation(markup)}</a14:m>`);
}

/**
 * The part's text with the copy for older programs that an object needs now: its formulas on one line, or nothing
 * when the last of them is gone. Another copy would go on showing the old formula, often as a picture.
 */
export function withEquationCopy(text: string, id: string): string {
  const owner = findShape(text, id);
  if (!owner) return text;
  const { alternate, frame } = owner;
  const hasEquations = frame.xml.includes('oMath');
  if (alternate && !/^<[^>]*>\s*<(?:\w+:)?Choice\b[^>]*\sRequires="a14"/.test(alternate.content.xml))
    return text;
  if (!alternate && !hasEquations) return text;
  const { start, end } = alternate?.content ?? frame;
  const outside = alternate ? bindingsAround(alternate.content) : frame.namespaces;
  const placedIn = (bindings: Namespaces) => scopeNativeFragment(frame.xml, bindings, frame.namespaces);
  if (!hasEquations) return spliced(text, [{ start, end, text: placedIn(outside) }]);
  const xml = placedIn({ ...outside, a14: namespace });
  const copy = parseElement(xml);
  writeOutEquations(copy);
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

/** What is bound where an element stands, without its own declarations. */
const bindingsAround = ({ xml, namespaces }: NativeElement): Namespaces =>
  Object.fromEntries(
    Object.entries(namespaces).filter(([prefix]) => storedAttribute(xml, `xmlns:${prefix}`) === undefined),
  );
