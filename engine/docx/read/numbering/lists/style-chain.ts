// The list that a style puts its paragraphs in.
import { attr, child, children, type XmlNode } from '#core/xml/node.ts';
import { valOf } from '#docx/read/markup.ts';

/** The list that a numbering style stands for. */
export function numberingStyleNumId(stylesRoot: XmlNode | undefined, styleId: string): string | undefined {
  const style = children(stylesRoot, 'style').find(
    each => attr(each, 'type') === 'numbering' && attr(each, 'styleId') === styleId,
  );
  return valOf(child(child(style, 'pPr'), 'numPr'), 'numId');
}
