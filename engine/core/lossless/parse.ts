// Reads an XML text into its lossless tree.
import { MalformedXmlError } from '#core/xml/errors.ts';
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

/** The element that a text holds, to be changed. */
export function parseElement(xml: string): LosslessNode {
  const element = parseLossless(xml).children.find(each => typeof each !== 'string');
  if (element === undefined) throw new MalformedXmlError('The text holds no element');
  return element;
}

/** A tag's text and the name in it. Equal tags share one, which halves what a document takes in memory. */
interface Tag {
  readonly written: string;
  readonly name: string;
}

/** Longer tags are seldom met twice. */
const longestSharedTag = 64;
const mostSharedTags = 8192;

/** Takes the tokens of one text in order; after the last, `tree` gives the document node. */
export class LosslessReader {
  readonly #tokens: XmlTokens;
  readonly #open: LosslessNode[] = [];
  /** Where the children of each open element begin in `#finished`. */
  readonly #firstChild: number[] = [];
  /** The children of all open elements, one run after the other: so each element gets a list of just its length. */
  readonly #finished: (LosslessNode | string)[] = [];
  #count = 0;
  readonly #tags = new Map<string, Tag>();

  constructor(tokens: XmlTokens) {
    this.#tokens = tokens;
  }

  /** Takes the token that the scanner stands on. */
  take(kind: number): void {
    if (kind === BROKEN) throw new MalformedXmlError('Invalid XML element');
    if (kind === START || kind === EMPTY) {
      const { written, name } = this.#tag(1);
      if (name === '') throw new MalformedXmlError('Invalid XML element');
      const node: LosslessNode = { name, open: written, close: '', children: [] };
      this.#finished[this.#count++] = node;
      if (kind === EMPTY) return;
      this.#open.push(node);
      this.#firstChild.push(this.#count);
    } else if (kind === END) {
      const { written, name } = this.#tag(2);
      const node = this.#open.pop();
      if (node?.name !== name.trim()) throw new MalformedXmlError('Invalid XML nesting');
      node.close = written;
      node.children = this.#childrenFrom(this.#firstChild.pop()!);
    } else {
      this.#finished[this.#count++] = this.#tokens.text.slice(this.#tokens.start, this.#tokens.end);
    }
  }

  /** The tag that the scanner stands on; its name begins after `nameAt` characters. */
  #tag(nameAt: number): Tag {
    const { text, start, end, nameEnd } = this.#tokens;
    const written = text.slice(start, end);
    const known = this.#tags.get(written);
    if (known !== undefined) return known;
    const tag = { written, name: text.slice(start + nameAt, nameEnd) };
    if (written.length <= longestSharedTag && this.#tags.size < mostSharedTags) this.#tags.set(written, tag);
    return tag;
  }

  #childrenFrom(first: number): (LosslessNode | string)[] {
    const children = this.#finished.slice(first, this.#count);
    this.#count = first;
    return children;
  }

  /** The document node. Fails with "Unclosed XML element". */
  tree(): LosslessNode {
    if (this.#open.length > 0) throw new MalformedXmlError('Unclosed XML element');
    return { name: documentName, open: '', close: '', children: this.#childrenFrom(0) };
  }
}
