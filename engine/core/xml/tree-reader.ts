// Builds the read-only tree of an XML text from its tokens.
import { decodeEntities, isXmlCharacter, normalLineEnds } from './entities.ts';
import { MalformedXmlError } from './errors.ts';
import type { XmlNode } from './node.ts';
import { ChildEnds, setOutline } from './outline.ts';
import { BROKEN, CDATA, EMPTY, END, START, TEXT, type XmlTokens } from './tokens.ts';

const noChildren: readonly XmlNode[] = Object.freeze([]);
type Attributes = Readonly<Record<string, string>>;
const noAttributes: Attributes = Object.freeze({});

/** What is known of an element from its start tag alone; equal tags share one, as trees never change. */
interface Tag {
  readonly qualifiedName: string;
  readonly name: string;
  readonly attributes: Attributes;
}

/** Longer tags are seldom met twice. */
const longestSharedTag = 120;
const mostSharedTags = 8192;

/** Elements with so many children or so long a text, such as a row around a long cell, and those near the root get an outline. */
const manyChildren = 24;
const longText = 10_000;
const nearRoot = 2;

/** Takes the tokens of one text in order; after the last, `tree` gives the document element. */
export class TreeReader {
  readonly #tokens: XmlTokens;
  readonly #isAscii: () => boolean;
  readonly #tags = new Map<string, Tag>();
  readonly #open: Tag[] = [];
  /** For each open element: where its children begin in `#nodes`, where its span and where its content begin. */
  readonly #places: number[] = [];
  /** The finished children of all open elements, one run after the other, and where each ends in the text. */
  readonly #nodes: XmlNode[] = [];
  readonly #ends: number[] = [];
  #count = 0;
  /** Where the last node ended or the innermost open element's content began. */
  #spanStart = 0;
  #run = '';
  #root: XmlNode | undefined;
  #xml11 = false;
  #malformation: string | undefined;

  /** `isAscii` tells that the text so far holds ASCII only, so that its offsets are those of its bytes. */
  constructor(tokens: XmlTokens, isAscii: () => boolean) {
    this.#tokens = tokens;
    this.#isAscii = isAscii;
  }

  /** Why the tree is malformed although it could be read; the first reason met. */
  get malformation(): string | undefined {
    return this.#malformation;
  }

  /** The document element. Fails when there is none or it is never closed. */
  tree(): XmlNode {
    const unclosed = this.#open.at(-1);
    if (unclosed !== undefined) throw new MalformedXmlError(`<${unclosed.qualifiedName}> is never closed`);
    if (this.#root === undefined) throw new MalformedXmlError('Expected one OOXML document element');
    return this.#root;
  }

  /** Takes all tokens that the scanner has. */
  read(): void {
    for (let kind = this.#tokens.next(); kind; kind = this.#tokens.next()) this.take(kind);
  }

  /** Takes the token that the scanner stands on. */
  take(kind: number): void {
    const tokens = this.#tokens;
    switch (kind) {
      case TEXT:
        this.#text();
        return;
      case START: {
        this.#endRun();
        if (this.#open.length === deepestElement) throw new MalformedXmlError('OOXML nesting limit exceeded');
        this.#open.push(this.#tag());
        const contentStart = tokens.before + tokens.end;
        this.#places.push(this.#count, this.#spanStart, contentStart);
        this.#spanStart = contentStart;
        return;
      }
      case END:
        this.#endRun();
        this.#close();
        return;
      case EMPTY: {
        this.#endRun();
        const { name, attributes } = this.#tag();
        this.#add({ name, attributes, children: noChildren, text: '' }, tokens.before + tokens.end);
        return;
      }
      case CDATA:
        if (this.#open.length === 0) throw new MalformedXmlError('Expected one OOXML document element');
        this.#run += normalLineEnds(tokens.text.slice(tokens.start + 9, tokens.end - 3));
        return;
      case BROKEN:
        throw new MalformedXmlError(`the markup at ${tokens.before + tokens.start} never ends`);
      default:
        this.#other();
    }
  }

  #text(): void {
    const { text: whole, before, start, end } = this.#tokens;
    const text = whole.slice(start, end);
    if (this.#open.length === 0) {
      if (text.trim() !== '' && text !== '\ufeff') {
        throw new MalformedXmlError(`there is text outside the document element at ${before + start}`);
      }
    } else if (text.includes('&')) {
      this.#malformation ??= badReference(text, before + start, this.#xml11);
      this.#run += decodeEntities(normalLineEnds(text), this.#xml11);
    } else {
      this.#run += normalLineEnds(text);
    }
  }

  #other(): void {
    const { text, before, start, end } = this.#tokens;
    if (text.startsWith('<?', start)) {
      if (!text.endsWith('?>', end))
        throw new MalformedXmlError(`the markup at ${before + start} never ends`);
      const version = /^<\?xml\s[^>]*?version\s*=\s*["']([^"']*)/.exec(text.slice(start, end));
      if (version !== null) this.#xml11 = version[1] === '1.1';
    } else if (!text.startsWith('<!--', start)) {
      throw new MalformedXmlError('OOXML DTD/entity declarations are not supported');
    } else if (!text.endsWith('-->', end)) {
      throw new MalformedXmlError(`the markup at ${before + start} never ends`);
    }
  }

  /** Ends a run of character data: comments and CDATA sections don't part it, tags do. */
  #endRun(): void {
    if (this.#run === '') return;
    const text = this.#run;
    this.#run = '';
    const { before, start } = this.#tokens;
    this.#add({ name: '#text', attributes: noAttributes, children: noChildren, text }, before + start);
  }

  #close(): void {
    const { text, before, start, end, nameEnd } = this.#tokens;
    const tag = this.#open.pop();
    const written = tag?.qualifiedName;
    if (written?.length !== nameEnd - start - 2 || !text.startsWith(written, start + 2)) {
      throw new MalformedXmlError(`the end tag at ${before + start} ends no open element`);
    }
    const contentStart = this.#places.pop()!;
    const spanStart = this.#places.pop()!;
    const from = this.#places.pop()!;
    const count = this.#count - from;
    const children =
      count === 1 ? [this.#nodes[from]!] : count > 0 ? this.#nodes.slice(from, this.#count) : noChildren;
    const node: XmlNode = { name: tag!.name, attributes: tag!.attributes, children, text: '' };
    const isLong = before + end - spanStart >= longText;
    if (count >= manyChildren || isLong || this.#open.length < nearRoot) {
      const ends = new Int32Array(count);
      for (let index = 0; index < count; index++) ends[index] = this.#ends[from + index]! - spanStart;
      const [inBytes, contentEnd] = [this.#isAscii(), before + start - spanStart];
      setOutline(node, {
        contentStart: contentStart - spanStart,
        contentEnd,
        ends: new ChildEnds(ends),
        inBytes,
      });
    }
    this.#count = from;
    this.#add(node, before + end);
  }

  #add(node: XmlNode, end: number): void {
    if (this.#open.length > 0) {
      this.#ends[this.#count] = end;
      this.#nodes[this.#count++] = node;
      this.#spanStart = end;
    } else if (this.#root === undefined) this.#root = node;
    else throw new MalformedXmlError('Expected one OOXML document element');
  }

  #tag(): Tag {
    const { text, start, end, nameEnd } = this.#tokens;
    if (end - start > longestSharedTag) return this.#readTag(text.slice(start + 1, nameEnd));
    const written = text.slice(start, end);
    let tag = this.#tags.get(written);
    if (tag === undefined) {
      tag = this.#readTag(written.slice(1, nameEnd - start));
      if (this.#tags.size < mostSharedTags) this.#tags.set(written, tag);
    }
    return tag;
  }

  #readTag(qualifiedName: string): Tag {
    const { before, start, oddTag } = this.#tokens;
    if (!xmlName.test(qualifiedName))
      throw new MalformedXmlError(`the tag at ${before + start} has no XML name`);
    if (oddTag)
      throw new MalformedXmlError(`the attributes of <${qualifiedName}> at ${before + start} can't be read`);
    return { qualifiedName, name: localPart(qualifiedName), attributes: this.#attributes() };
  }

  #attributes(): Attributes {
    const { text, before, attributes, attributesLength } = this.#tokens;
    if (attributesLength === 0) return noAttributes;
    const record: Record<string, string> = {};
    for (let at = 0; at < attributesLength; at += 4) {
      const qualifiedName = text.slice(attributes[at]!, attributes[at + 1]!);
      const written = text.slice(attributes[at + 2]!, attributes[at + 3]!);
      const name = localPart(qualifiedName);
      if (!xmlName.test(qualifiedName)) throw new MalformedXmlError(`${qualifiedName} is no XML name`);
      if (record[name] !== undefined) this.#refuseRepeated(qualifiedName, at);
      if (written.includes('&'))
        this.#malformation ??= badReference(written, before + attributes[at + 2]!, this.#xml11);
      if (written.includes('<'))
        this.#malformation ??= `'<' stands in a value at ${before + attributes[at + 2]!}`;
      setAttribute(record, name, decodeEntities(normalLineEnds(written), this.#xml11));
    }
    return record;
  }

  #refuseRepeated(name: string, end: number): void {
    const { text, attributes } = this.#tokens;
    for (let at = 0; at < end; at += 4) {
      if (text.slice(attributes[at]!, attributes[at + 1]!) === name) {
        throw new MalformedXmlError(`a tag names the attribute ${name} twice`);
      }
    }
  }
}

/** No document nests like this; whoever walks a deeper tree would run out of stack. */
const deepestElement = 1000;

const xmlName = /^[A-Za-z_:\u00c0-\uffff][\w.:\-\u00b7\u00c0-\uffff]*$/;

function localPart(name: string): string {
  return name.slice(name.indexOf(':') + 1);
}

/** Sets an own property whatever its name; plain assignment would lose an attribute called `__proto__`. */
function setAttribute(record: Record<string, string>, name: string, value: string): void {
  if (name !== '__proto__') record[name] = value;
  else Object.defineProperty(record, name, { value, enumerable: true, configurable: true, writable: true });
}

const reference = /&(?:#x([0-9a-f]+)|#(\d+)|[a-z_][\w.-]*);/iy;

/** What is wrong with the first reference of a text that is none; `offset` is the text's place. */
function badReference(text: string, offset: number, xml11: boolean): string | undefined {
  for (let at = text.indexOf('&'); at >= 0; at = text.indexOf('&', at + 1)) {
    reference.lastIndex = at;
    const match = reference.exec(text);
    if (match === null) return `'&' at ${offset + at} starts no reference`;
    const [written, hex, decimal] = match;
    const code = hex === undefined ? Number.parseInt(decimal ?? '32', 10) : Number.parseInt(hex, 16);
    if (!isXmlCharacter(code, xml11)) return `'${written}' at ${offset + at} references no XML character`;
  }
  return undefined;
}
