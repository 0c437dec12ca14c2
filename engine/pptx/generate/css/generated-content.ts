// What rules put before and behind the text of elements, such as check marks and bars.
import type { StyleMap } from './declarations.ts';
import { descendantsOf, type HtmlElement } from './html-tree.ts';
import { type CssRule, type GeneratedPart, partStyle } from './rules.ts';

/** Puts it into the elements, as if the author had written it there. */
export function addGeneratedContent(root: HtmlElement, rules: readonly CssRule[]): void {
  if (!rules.some(({ part }) => part)) return;
  for (const element of descendantsOf(root))
    for (const part of ['before', 'after'] as const) {
      const style = partStyle(element, rules, part);
      const text = contentOf(style);
      if (text === undefined) continue;
      const made = generated(element, part, style, text);
      if (part === 'before') element.children.unshift(made);
      else element.children.push(made);
    }
}

/** Nothing where there is none; an empty text still has a box. */
function contentOf({ content }: StyleMap): string | undefined {
  const pieces = content?.match(/"(?:[^"\\]|\\.)*"|'(?:[^'\\]|\\.)*'/gs);
  return pieces
    ?.map(piece => piece.slice(1, -1))
    .join('')
    .replace(/\\([\da-f]{1,6})\s?|\\(.)/gi, (_, code?: string, letter?: string) =>
      code ? String.fromCodePoint(Number.parseInt(code, 16)) : letter!,
    );
}

function generated(
  parent: HtmlElement,
  part: GeneratedPart,
  { content: _, ...style }: StyleMap,
  text: string,
): HtmlElement {
  const declarations = Object.entries(style).map(([name, value]) => `${name}:${value}`);
  const children = text === '' ? [] : [text];
  const { start, end } = parent;
  return { tagName: `::${part}`, attrs: { style: declarations.join(';') }, parent, children, start, end };
}
