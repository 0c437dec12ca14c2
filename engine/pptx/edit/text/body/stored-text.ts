// The text of a stored paragraph as the pieces that hold it, each with its place among the characters.
import { setChild } from '#core/lossless/child-order.ts';
import { cloneTree, create, opened } from '#core/lossless/edit.ts';
import { elements, first, textContent } from '#core/lossless/find.ts';
import { type LosslessNode, localName, serialize } from '#core/lossless/node.ts';
import { escapeText } from '#core/xml/entities.ts';
import { parseXmlText } from '#core/xml/parse.ts';
import { sanitizeXmlText } from '#pptx/stored/markup/text.ts';
import { equationText } from '#text/reading/equation-markup.ts';

/** The character that stands for a line break inside a paragraph. */
export const lineBreak = '\v';

/** A run, line break, field or equation. */
export interface StoredPiece {
  readonly node: LosslessNode;
  readonly kind: 'run' | 'break' | 'field' | 'object';
  readonly text: string;
  /** Where its text begins in the paragraph's. */
  readonly start: number;
  readonly end: number;
}

const kinds: Readonly<Record<string, StoredPiece['kind']>> = { r: 'run', br: 'break', fld: 'field' };

/** The pieces of a paragraph that hold text, in order. */
export function storedPieces(paragraph: LosslessNode): StoredPiece[] {
  let at = 0;
  return elements(paragraph)
    .filter(node => !['pPr', 'endParaRPr', 'extLst'].includes(localName(node)))
    .map(node => {
      const kind = kinds[localName(node)] ?? 'object';
      const text =
        kind === 'break'
          ? lineBreak
          : localName(node) === 'm'
            ? equationText(parseXmlText(serialize(node)))
            : runText(node);
      const start = at;
      at += text.length;
      return { node, kind, text, start, end: at };
    });
}

function runText(run: LosslessNode): string {
  const content = first(run, 't');
  return content === undefined ? '' : textContent(content);
}

/** A run, or several with line breaks between them, all in the same look. */
export function brokenRuns(text: string, properties: LosslessNode | undefined): readonly LosslessNode[] {
  const look = () => (properties ? [cloneTree(properties)] : []);
  return text
    .split(/\r\n|[\r\n\v]/)
    .flatMap((piece, at) => [
      ...(at > 0 ? [create('a:br', {}, look())] : []),
      ...(piece || !/[\r\n\v]/.test(text)
        ? [create('a:r', {}, [...look(), create('a:t', {}, [escapeText(sanitizeXmlText(piece))])])]
        : []),
    ]);
}

/** Puts a text in the place of the one that a run or field holds. */
export function setText(run: LosslessNode, text: string): void {
  const content = first(run, 't');
  const written = escapeText(sanitizeXmlText(text));
  if (content === undefined) setChild(run, create('a:t', {}, [written]));
  else opened(content).children = [written];
}
