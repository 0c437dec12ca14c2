// Reads and patches attributes in a start tag's text; everything else in the tag stays as written.
import { decodeXmlEntities, escapeXml } from '#core/xml/entities.ts';
import { booleanOf } from '#core/xml/node.ts';
import { XmlTokens } from '#core/xml/tokens.ts';
import { type LosslessNode, withoutPrefix } from './node.ts';

/** An attribute as it stands in a start tag. */
interface Found {
  readonly name: string;
  /** Where the blanks before its name begin. */
  readonly start: number;
  readonly valueStart: number;
  readonly valueEnd: number;
}

/** One scanner for all tags: these are short, and there are many. */
const tag = new XmlTokens('');

function scan(open: string): void {
  tag.text = open;
  tag.end = 0;
  tag.next();
}

/** The first attribute with such a qualified name. */
function find(open: string, isIt: (name: string) => boolean): Found | undefined {
  scan(open);
  const { attributes } = tag;
  for (let at = 0; at < tag.attributesLength; at += 4) {
    const name = open.slice(attributes[at], attributes[at + 1]);
    if (!isIt(name)) continue;
    const start = at === 0 ? tag.nameEnd : attributes[at - 1]! + 1;
    return { name, start, valueStart: attributes[at + 2]!, valueEnd: attributes[at + 3]! };
  }
  return undefined;
}

const isDeclaration = (name: string) => name.startsWith('xmlns');

/**
 * An attribute's decoded value by its name without prefix, so that "val" reads `w:val`, or by its qualified name; nothing
 * when missing.
 */
export function attribute(node: LosslessNode | undefined, name: string): string | undefined {
  if (node === undefined || !node.open.includes(name)) return undefined;
  const { open } = node;
  const found = find(open, each => each === name || (withoutPrefix(each) === name && !isDeclaration(each)));
  return found && decodeXmlEntities(open.slice(found.valueStart, found.valueEnd));
}

/** True or false for an XML boolean ("1", "true", "on" and their opposites); nothing when missing or neither. */
export function booleanAttribute(node: LosslessNode | undefined, name: string): boolean | undefined {
  return booleanOf(attribute(node, name));
}

/** The attributes as pairs of qualified name and decoded value, in the order of the tag. */
export function attributeEntries(node: LosslessNode | undefined): [name: string, value: string][] {
  if (node === undefined) return [];
  const { open } = node;
  scan(open);
  const { attributes, attributesLength } = tag;
  return Array.from({ length: attributesLength / 4 }, (_, index) => {
    const [from, to, valueStart, valueEnd] = attributes.slice(index * 4, index * 4 + 4);
    return [open.slice(from, to), decodeXmlEntities(open.slice(valueStart, valueEnd))];
  });
}

/** The attributes' decoded values by qualified name. */
export function attributes(node: LosslessNode | undefined): Record<string, string> {
  return Object.fromEntries(attributeEntries(node));
}

/** The qualified name of the first attribute with that name without prefix. */
export function attributeName(node: LosslessNode, name: string): string | undefined {
  return find(node.open, each => withoutPrefix(each) === name)?.name;
}

/**
 * Sets one attribute by its qualified name: in its place when it is there, else at the tag's end. Without a value it is
 * removed.
 */
export function setAttribute(node: LosslessNode, name: string, value: string | number | undefined): void {
  if (value === undefined) {
    removeAttribute(node, name);
    return;
  }
  const { open } = node;
  const written = escapeXml(String(value));
  const found = open.includes(name) ? find(open, each => each === name) : undefined;
  if (found) {
    node.open = `${open.slice(0, found.valueStart - 1)}"${written}"${open.slice(found.valueEnd + 1)}`;
    return;
  }
  const end = open.length - (open.endsWith('/>') ? 2 : 1);
  node.open = `${open.slice(0, end)} ${name}="${written}"${open.slice(end)}`;
}

/** Removes the attribute of that qualified name with the blanks before it; whether there was one. */
export function removeAttribute(node: LosslessNode | undefined, name: string): boolean {
  if (node === undefined || !node.open.includes(name)) return false;
  const { open } = node;
  const found = find(open, each => each === name);
  if (found) node.open = open.slice(0, found.start) + open.slice(found.valueEnd + 1);
  return found !== undefined;
}
