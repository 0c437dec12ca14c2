// Reads an XML text into its lossless tree.
import { BROKEN, EMPTY, END, START, XmlTokens } from '#core/xml/tokens.ts';
import { documentName, type LosslessNode } from './node.ts';

/**
 * The lossless tree of a text, under a "#document" node; several top-level elements are allowed. Fails with
 * "Invalid XML nesting", "Invalid XML element" or "Unclosed XML element", and checks nothing else.
 */
export function parseLossless(xml: string): LosslessNode {
  const tokens = new XmlTokens(xml);
  const reader = new LosslessReader(tokens);
  for (let kind = tokens.next(); kind; kind = tokens.next()) reader.take(kind);
  return reader.tree();
}

/** Takes the tokens of one text in order; after the last, `tree` gives the document node. */
export class LosslessReader {
  readonly #tokens: XmlTokens;
  readonly #open: LosslessNode[] = [{ name: documentName, open: '', close: '', children: [] }];
  #top = this.#open[0]!;

  constructor(tokens: XmlTokens) {
    this.#tokens = tokens;
  }

  /** Takes the token that the scanner stands on. */
  take(kind: number): void {
    const { text, start, end, nameEnd } = this.#tokens;
    if (kind === BROKEN) throw new Error('Invalid XML element');
    const token = text.slice(start, end);
    if (kind === START || kind === EMPTY) {
      const name = text.slice(start + 1, nameEnd);
      if (name === '') throw new Error('Invalid XML element');
      const node: LosslessNode = { name, open: token, close: '', children: [] };
      this.#top.children.push(node);
      if (kind === START) this.#open.push((this.#top = node));
    } else if (kind === END) {
      if (this.#open.length === 1 || text.slice(start + 2, nameEnd).trim() !== this.#top.name) {
        throw new Error('Invalid XML nesting');
      }
      this.#top.close = token;
      this.#open.pop();
      this.#top = this.#open.at(-1)!;
    } else {
      this.#top.children.push(token);
    }
  }

  /** The document node. Fails with "Unclosed XML element". */
  tree(): LosslessNode {
    if (this.#open.length > 1) throw new Error('Unclosed XML element');
    return this.#top;
  }
}
