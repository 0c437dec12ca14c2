// Reads an XML text into its lossless tree.
import { BROKEN, EMPTY, END, START, XmlTokens } from '#core/xml/tokens.ts';
import { documentName, type LosslessNode } from './node.ts';

/**
 * The lossless tree of a text, under a "#document" node; several top-level elements are allowed. Fails with
 * "Invalid XML nesting", "Invalid XML element" or "Unclosed XML element", and checks nothing else.
 */
export function parseLossless(xml: string): LosslessNode {
  const root: LosslessNode = { name: documentName, open: '', close: '', children: [] };
  const open = [root];
  let top = root;
  const tokens = new XmlTokens(xml);
  for (let kind = tokens.next(); kind; kind = tokens.next()) {
    if (kind === BROKEN) throw new Error('Invalid XML element');
    const token = xml.slice(tokens.start, tokens.end);
    if (kind === START || kind === EMPTY) {
      const name = xml.slice(tokens.start + 1, tokens.nameEnd);
      if (name === '') throw new Error('Invalid XML element');
      const node: LosslessNode = { name, open: token, close: '', children: [] };
      top.children.push(node);
      if (kind === START) open.push((top = node));
    } else if (kind === END) {
      if (open.length === 1 || xml.slice(tokens.start + 2, tokens.nameEnd).trim() !== top.name) {
        throw new Error('Invalid XML nesting');
      }
      top.close = token;
      open.pop();
      top = open.at(-1)!;
    } else {
      top.children.push(token);
    }
  }
  if (open.length > 1) throw new Error('Unclosed XML element');
  return root;
}
