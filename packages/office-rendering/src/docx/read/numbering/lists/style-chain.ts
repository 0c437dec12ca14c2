// The list that a style puts its paragraphs in.
import { attr, attrIfAny, child, children, type XmlNode } from '#core/xml/node.ts';
import { valOf } from '#docx/read/markup.ts';

export interface StyleNumbering {
  readonly numId?: string;
  readonly level?: string;
}

/**
 * Answers are kept for each parsed styles tree and go away with it. A tree that is changed in
 * place would keep its old answers, so changed styles need a new root node.
 */
const answers = new WeakMap<XmlNode, Map<string, StyleNumbering>>();

/** The list and level that a paragraph style gives, through the styles it is based on. No id: the default style. */
export function styleChainNumPr(
  stylesRoot: XmlNode | undefined,
  styleId: string | undefined,
): StyleNumbering {
  if (stylesRoot === undefined) return {};
  let known = answers.get(stylesRoot);
  if (known === undefined) answers.set(stylesRoot, (known = new Map()));
  let answer = known.get(styleId ?? '');
  if (answer === undefined) known.set(styleId ?? '', (answer = chainNumPr(stylesRoot, styleId)));
  return answer;
}

function chainNumPr(stylesRoot: XmlNode, styleId: string | undefined): StyleNumbering {
  // A style without a type counts as a paragraph style, so character, table and numbering styles
  // can't enter the chain, even through `basedOn`.
  const styles = children(stylesRoot, 'style').filter(
    style => attr(style, 'type', 'paragraph') === 'paragraph',
  );
  const byId = (id: string | undefined) => styles.find(style => attrIfAny(style, 'styleId') === id);
  const seen = new Set<XmlNode>();
  let numId: string | undefined;
  let level: string | undefined;
  let style = styleId ? byId(styleId) : styles.find(each => attr(each, 'default') === '1');
  // Styles that are based on each other in a circle would loop forever; a style met a second time
  // ends the walk.
  while (style !== undefined && !seen.has(style)) {
    seen.add(style);
    const numPr = child(child(style, 'pPr'), 'numPr');
    // Id and level are inherited separately, and the style nearest to the paragraph wins. If a
    // style sets only level 1 and its base sets list 5 at level 0, the answer is list 5, level 1.
    // An empty value counts as none, but "0" is a non-empty string and stops the search for an id.
    numId ??= valOf(numPr, 'numId') || undefined;
    level ??= valOf(numPr, 'ilvl') || undefined;
    const base = valOf(style, 'basedOn');
    style = base === undefined ? undefined : byId(base);
  }
  return { ...(numId !== undefined && { numId }), ...(level !== undefined && { level }) };
}

/** The list that a numbering style stands for. */
export function numberingStyleNumId(stylesRoot: XmlNode | undefined, styleId: string): string | undefined {
  // Only the numbering style itself is looked at; `basedOn` isn't followed here.
  const style = children(stylesRoot, 'style').find(
    each => attr(each, 'type') === 'numbering' && attr(each, 'styleId') === styleId,
  );
  return valOf(child(child(style, 'pPr'), 'numPr'), 'numId');
}
