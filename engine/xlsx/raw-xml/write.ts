// Writes the tree of `element.ts` as XML.
import { escapeText, escapeXml } from '#core/xml/entities.ts';
import type { RawDocument, RawElement, RawNode } from './element.ts';

const usualDeclaration = '<?xml version="1.0" encoding="UTF-8" standalone="yes"?>';

/** The text of a document: its declaration on a line of its own, or the usual one where it has none. */
export function serializeRawXml({ declaration, root }: RawDocument): string {
  // The text is written as UTF-8 whatever the part was read from.
  const line = declaration.replace(/(encoding=)(["'])[^"']*\2/, '$1"UTF-8"') || usualDeclaration;
  return `${line}\n${serializeRawElement(root)}`;
}

/** The markup of one element; without children it closes itself. */
export function serializeRawElement(element: RawElement): string {
  const pieces: string[] = [];
  write(element, pieces);
  return pieces.join('');
}

function write(node: RawNode, pieces: string[]): void {
  if (typeof node === 'string') pieces.push(escapeText(node));
  else if ('verbatim' in node) pieces.push(node.verbatim);
  else {
    pieces.push('<', node.name);
    for (const [name, value] of node.attrs) pieces.push(' ', name, '="', escapeXml(value), '"');
    if (node.children.length === 0) {
      pieces.push('/>');
      return;
    }
    pieces.push('>');
    for (const child of node.children) write(child, pieces);
    pieces.push('</', node.name, '>');
  }
}
