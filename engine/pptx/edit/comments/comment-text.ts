// The text of a comment as it is stored.
import { attribute } from '#core/lossless/attributes.ts';
import { create } from '#core/lossless/edit.ts';
import { walk } from '#core/lossless/find.ts';
import type { LosslessNode } from '#core/lossless/node.ts';
import { escapeText } from '#core/xml/entities.ts';

/** A line feed begins a paragraph, U+000B a line within one. */
export function commentBody(text: string, lang: string): LosslessNode {
  const look = () => create('a:rPr', { lang });
  const paragraphs = text.split(/\r\n?|\n/).map(line => {
    if (line === '') return create('a:p', {}, [create('a:endParaRPr', { lang })]);
    const pieces = line.split('\v').map(piece => {
      const shown = piece.replace(/[\0-\x08\x0B\x0C\x0E-\x1F\uFFFE\uFFFF]/g, '');
      return shown ? [create('a:r', {}, [look(), create('a:t', {}, [escapeText(shown)])])] : [];
    });
    return create(
      'a:p',
      {},
      pieces.flatMap((runs, at) => (at > 0 ? [create('a:br', {}, [look()]), ...runs] : runs)),
    );
  });
  return create('p188:txBody', {}, [create('a:bodyPr'), create('a:lstStyle'), ...paragraphs]);
}

/** The language of the first text in an element. */
export const languageIn = (node: LosslessNode): string | undefined =>
  [...walk(node, 'rPr'), ...walk(node, 'endParaRPr')]
    .map(look => attribute(look, 'lang'))
    .find(lang => lang !== undefined);
