// Reads the XML of a part into its read-only tree.
import { joinedBytes, type PartBytes } from '#core/bytes/spliced-bytes.ts';
import { decodeXmlEntities } from './entities.ts';
import { MalformedXmlError } from './errors.ts';
import type { XmlNode } from './node.ts';
import { BROKEN, CDATA, EMPTY, END, START, TEXT, XmlTokens } from './tokens.ts';

/**
 * Builds a tree of nodes in one pass over the tokens, which are offsets into the text. Elements
 * still open wait on a stack, and a new node goes into the children of the one on top. Character
 * data gathers in a run that becomes a single `#text` node once a tag starts or ends. Names lose
 * their prefix in the tree, and input that doesn't nest into one document element throws.
 */
const noChildren: readonly XmlNode[] = Object.freeze([]);
const noAttributes: Readonly<Record<string, string>> = Object.freeze({});

/** The tree of a part's bytes: its document element. Fails with `MalformedXmlError`. */
export function parseXml(bytes: PartBytes): XmlNode {
  return parseXmlText(new TextDecoder().decode(joinedBytes(bytes)));
}

/** The tree of an XML text, as `parseXml` gives it. */
export function parseXmlText(text: string): XmlNode {
  if (/<!(?:DOCTYPE|ENTITY)/i.test(text)) {
    throw new MalformedXmlError('OOXML DTD/entity declarations are not supported');
  }
  const tokens = new XmlTokens(text);
  const stack: { name: string; node: XmlNode; children: XmlNode[] }[] = [];
  let root: XmlNode | undefined;
  let run = '';
  const flush = () => {
    // Text outside the document element finds an empty stack and is dropped.
    if (run !== '')
      stack
        .at(-1)
        ?.children.push({ name: '#text', attributes: noAttributes, children: noChildren, text: run });
    run = '';
  };
  for (let kind = tokens.next(); kind; kind = tokens.next()) {
    // Line ends are unified before references are decoded, so a carriage return written as `&#13;`
    // survives: `a\r\nb&#13;` gives `a\nb\r`.
    if (kind === TEXT) run += decodeXmlEntities(text.slice(tokens.start, tokens.end).replace(/\r\n?/g, '\n'));
    else if (kind === CDATA) run += text.slice(tokens.start + 9, tokens.end - 3).replace(/\r\n?/g, '\n');
    else if (kind === BROKEN) throw new MalformedXmlError(`a tag at ${tokens.start} never ends`);
    else if (kind === START || kind === EMPTY) {
      flush();
      const name = text.slice(tokens.start + 1, tokens.nameEnd);
      const children: XmlNode[] = [];
      // The node shares its `children` array with the stack entry, which fills it later.
      const node = { name: localOf(name), attributes: attributesOf(tokens), children, text: '' };
      if (stack.length > 0) stack.at(-1)!.children.push(node);
      else if (root === undefined) root = node;
      else throw new MalformedXmlError('Expected one OOXML document element');
      if (kind === START) stack.push({ name, node, children });
    } else if (kind === END) {
      flush();
      const open = stack.pop();
      const name = text.slice(tokens.start + 2, tokens.nameEnd);
      // Compares names with their prefixes, so `</a:p>` can't end `<w:p>`.
      if (open?.name !== name)
        throw new MalformedXmlError(`</${name}> at ${tokens.start} ends no open element`);
    }
  }
  if (stack.length > 0) throw new MalformedXmlError(`<${stack.at(-1)!.name}> is never closed`);
  if (root === undefined) throw new MalformedXmlError('Expected one OOXML document element');
  return root;
}

function attributesOf(tokens: XmlTokens): Readonly<Record<string, string>> {
  const { text, attributes, attributesLength } = tokens;
  if (tokens.oddTag)
    throw new MalformedXmlError(`the attributes of the tag at ${tokens.start} can't be read`);
  if (attributesLength === 0) return noAttributes;
  const record: Record<string, string> = {};
  // Four offsets describe an attribute: start and end of its name, then of its value.
  for (let at = 0; at < attributesLength; at += 4) {
    const name = localOf(text.slice(attributes[at], attributes[at + 1]));
    record[name] = decodeXmlEntities(
      text.slice(attributes[at + 2], attributes[at + 3]).replace(/\r\n?/g, '\n'),
    );
  }
  return record;
}

function localOf(name: string): string {
  // Without a colon `indexOf` gives -1, and the slice from 0 keeps the whole name.
  return name.slice(name.indexOf(':') + 1);
}
