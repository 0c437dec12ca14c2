// Reads the XML of a presentation's part into a tree, also when the part is damaged.
//
// The node form is the one that all readers of drawings walk. Names carry no prefix, so it doesn't matter how a file
// binds its namespaces; where a tag has an attribute twice, once of its own and once of the relationships' namespace
// (`id` and `r:id`), the second keeps an `r:` in front.
import { decodeSlideXmlEntities } from '#core/xml/entities.ts';
import { attrIfAny, type XmlNode } from '#core/xml/node.ts';
import { BROKEN, CDATA, EMPTY, END, START, TEXT, XmlTokens } from '#core/xml/tokens.ts';

export interface PartTree {
  /** The document element; nothing when the text holds no element at all. */
  readonly root?: XmlNode;
  /** The text breaks the rules of XML; the tree holds what could be read. */
  readonly malformed: boolean;
}

interface OpenNode {
  readonly qualifiedName: string;
  readonly children: XmlNode[];
}

const noChildren: readonly XmlNode[] = Object.freeze([]);
const noAttributes: Readonly<Record<string, string>> = Object.freeze({});

/** The tree of a part's text. Never fails. */
export function parsePartTree(text: string): PartTree {
  const tokens = new XmlTokens(text);
  const open: OpenNode[] = [];
  let root: XmlNode | undefined;
  let malformed = false;
  for (let kind = tokens.next(); kind; kind = tokens.next()) {
    if (kind === START || kind === EMPTY) {
      const qualifiedName = text.slice(tokens.start + 1, tokens.nameEnd);
      const children: XmlNode[] = kind === EMPTY ? (noChildren as XmlNode[]) : [];
      const node = { name: localName(qualifiedName), attributes: attributesOf(tokens), children, text: '' };
      malformed ||= tokens.oddTag;
      if (open.length > 0) open.at(-1)!.children.push(node);
      else if (root === undefined) root = node;
      else malformed = true;
      if (kind === START) open.push({ qualifiedName, children });
    } else if (kind === END) {
      const name = text.slice(tokens.start + 2, tokens.nameEnd);
      if (open.at(-1)?.qualifiedName === name) open.pop();
      else {
        malformed = true;
        const at = open.findLastIndex(each => each.qualifiedName === name);
        if (at >= 0) open.length = at;
      }
    } else if (kind === TEXT || kind === CDATA) {
      const parent = open.at(-1);
      if (parent !== undefined) addText(parent.children, textOf(tokens, kind));
    } else if (kind === BROKEN) {
      malformed = true;
      break;
    }
  }
  malformed ||= open.length > 0 || root === undefined;
  return { ...(root && { root }), malformed };
}

function textOf(tokens: XmlTokens, kind: number): string {
  const { text, start, end } = tokens;
  if (kind === CDATA) return text.slice(start + 9, end - 3);
  return decodeSlideXmlEntities(text.slice(start, end));
}

function addText(children: XmlNode[], text: string): void {
  const last = children.at(-1);
  const before = last?.name === '#text' ? last.text : undefined;
  if (before !== undefined) children.pop();
  children.push({
    name: '#text',
    attributes: noAttributes,
    children: noChildren,
    text: (before ?? '') + text.replace(/\r\n?/g, '\n'),
  });
}

function attributesOf({ text, attributes, attributesLength }: XmlTokens): Readonly<Record<string, string>> {
  if (attributesLength === 0) return noAttributes;
  const record: Record<string, string> = {};
  for (let at = 0; at < attributesLength; at += 4) {
    const qualifiedName = text.slice(attributes[at], attributes[at + 1]);
    const name = localName(qualifiedName);
    const value = decodeSlideXmlEntities(text.slice(attributes[at + 2], attributes[at + 3]));
    if (!Object.hasOwn(record, name)) record[name] = value;
    else if (name !== qualifiedName) record[`r:${name}`] = value;
    else {
      record[`r:${name}`] = record[name]!;
      record[name] = value;
    }
  }
  return record;
}

function localName(qualifiedName: string): string {
  return qualifiedName.slice(qualifiedName.indexOf(':') + 1);
}

/** The relationship that an element names with its `r:id`. */
export function relationshipIdOf(node: XmlNode | undefined): string | undefined {
  return attrIfAny(node, 'r:id') ?? attrIfAny(node, 'id');
}
