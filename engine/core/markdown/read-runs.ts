// The words of a line of Markdown, and how they look.
import type { Token } from 'marked';
import { decodeHtmlEntities } from '#core/xml/html-entities.ts';
import type { MarkdownLook, MarkdownRun } from './markdown.ts';

/**
 * Keys are in lower case, as `piecesOf` lowers a tag's name before it looks here. A tag that isn't
 * listed stays in the text as written.
 */
const tags: Readonly<Record<string, MarkdownLook>> = {
  sub: { raised: 'subscript' },
  sup: { raised: 'superscript' },
  u: { underlined: true },
  b: { bold: true },
  strong: { bold: true },
  i: { italic: true },
  em: { italic: true },
};

/** Pieces that look alike are one run. */
export function runsOf(tokens: readonly Token[] = []): readonly MarkdownRun[] {
  const runs: MarkdownRun[] = [];
  for (const run of piecesOf(tokens, {})) {
    const last = runs.at(-1);
    // An empty piece is never a run of its own, so like pieces on both sides of it still join.
    if (last && looksAlike(last, run)) runs[runs.length - 1] = { ...last, text: last.text + run.text };
    else if (run.text !== '') runs.push(run);
  }
  return runs;
}

/**
 * Formulas and notes stay apart even when they look alike: `[^1][^2]` would otherwise become one
 * note named "12". Testing `one` is enough, since the other must have the same keys to be equal.
 */
const looksAlike = ({ text: _, ...one }: MarkdownRun, { text: __, ...other }: MarkdownRun): boolean =>
  !one.formula && !one.note && JSON.stringify(one) === JSON.stringify(other);

function piecesOf(tokens: readonly Token[], look: MarkdownLook): readonly MarkdownRun[] {
  const pieces: MarkdownRun[] = [];
  for (let at = 0; at < tokens.length; at++) {
    const token = tokens[at]!;
    const tag = token.type === 'html' ? /^<(\w+)>$/.exec(token.raw)?.[1]?.toLowerCase() : undefined;
    // The closing tag must follow among the same siblings. Without one, `end` stays -1 and the tag
    // is kept as text, as in `<i>c`.
    const end =
      tag && tags[tag] ? tokens.findIndex((each, place) => place > at && each.raw === `</${tag}>`) : -1;
    if (end < 0) pieces.push(...pieceOf(token, look));
    else {
      pieces.push(...piecesOf(tokens.slice(at + 1, end), { ...look, ...tags[tag!] }));
      // Skips what was just read: in `H<sub>2</sub>O` the tag is at 1 and its end at 3, so the
      // loop goes on with `O` at 4.
      at = end;
    }
  }
  return pieces;
}

function pieceOf(token: Token, look: MarkdownLook): readonly MarkdownRun[] {
  switch (token.type) {
    case 'strong':
      return piecesOf(token.tokens!, { ...look, bold: true });
    case 'em':
      return piecesOf(token.tokens!, { ...look, italic: true });
    case 'del':
      return piecesOf(token.tokens!, { ...look, struck: true });
    case 'link':
      return piecesOf(token.tokens!, { ...look, link: decodeHtmlEntities(token.href) });
    // A picture from elsewhere isn't loaded: its words lead to it.
    case 'image':
      return [{ ...look, text: decodeHtmlEntities(token.text || token.href), link: token.href }];
    case 'codespan':
      return [{ ...look, text: token.text, code: true }];
    case 'formula':
      return [{ ...look, text: token.text, formula: true }];
    case 'note':
      return [{ ...look, text: token.text, note: true }];
    case 'br':
      return [{ ...look, text: '\u2028' }];
    case 'html':
      // Only a break tag turns into a line separator; other markup that reaches this point is
      // shown as written.
      return [{ ...look, text: /^<br\s*\/?>$/i.test(token.raw) ? '\u2028' : token.raw }];
    case 'escape':
      return [{ ...look, text: token.text }];
    default:
      if ('tokens' in token && token.tokens) return piecesOf(token.tokens, look);
      // Entities are decoded once, from the raw text: `&amp;lt;` gives `&lt;`. Indents of
      // continued lines go, but their line breaks stay.
      return [{ ...look, text: decodeHtmlEntities(token.raw.replace(/\n[ \t]+/g, '\n')) }];
  }
}
