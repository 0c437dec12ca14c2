// Reads and patches attributes in a start tag's text; everything else in the tag stays as written.
import { decodeXmlEntities, escapeXml } from '#core/xml/entities.ts';
import { XmlTokens } from '#core/xml/tokens.ts';
import { type LosslessNode, withoutPrefix } from './node.ts';

/** An attribute as it stands in a start tag; `start` is where the blanks before its name begin. */
interface Found {
  readonly name: string;
  readonly value: string;
  readonly start: number;
  readonly valueStart: number;
  readonly end: number;
}

function* found(open: string): Generator<Found> {
  const tag = new XmlTokens(open);
  tag.next();
  let start = tag.nameEnd;
  for (let at = 0; at < tag.attributesLength; at += 4) {
    const [nameStart, nameEnd, valueStart, valueEnd] = tag.attributes.slice(at, at + 4) as [
      number,
      number,
      number,
      number,
    ];
    const end = valueEnd + 1;
    yield {
      name: open.slice(nameStart, nameEnd),
      value: open.slice(valueStart, valueEnd),
      start,
      valueStart,
      end,
    };
    start = end;
  }
}

/** An attribute's decoded value by its name without prefix, so that "val" reads `w:val`; nothing when missing. */
export function attribute(node: LosslessNode | undefined, name: string): string | undefined {
  if (node === undefined || !node.open.includes(name)) return undefined;
  for (const each of found(node.open)) {
    if (withoutPrefix(each.name) === name && !each.name.startsWith('xmlns'))
      return decodeXmlEntities(each.value);
  }
  return undefined;
}

/** The attributes as pairs of qualified name and decoded value, in the order of the tag. */
export function attributeEntries(node: LosslessNode): [name: string, value: string][] {
  return Array.from(found(node.open), each => [each.name, decodeXmlEntities(each.value)]);
}

/** The attributes' decoded values by qualified name. */
export function attributes(node: LosslessNode): Record<string, string> {
  return Object.fromEntries(attributeEntries(node));
}

/** The qualified name of the first attribute with that name without prefix. */
export function attributeName(node: LosslessNode, name: string): string | undefined {
  for (const each of found(node.open)) if (withoutPrefix(each.name) === name) return each.name;
  return undefined;
}

/** Sets one attribute by its qualified name: in its place when it is there, else at the tag's end. */
export function setAttribute(node: LosslessNode, name: string, value: string): void {
  const { open } = node;
  for (const each of found(open)) {
    if (each.name !== name) continue;
    node.open = `${open.slice(0, each.valueStart - 1)}"${escapeXml(value)}"${open.slice(each.end)}`;
    return;
  }
  const end = open.length - (open.endsWith('/>') ? 2 : 1);
  node.open = `${open.slice(0, end)} ${name}="${escapeXml(value)}"${open.slice(end)}`;
}

/** Removes the attribute of that qualified name with the blanks before it; nothing happens when it is missing. */
export function removeAttribute(node: LosslessNode, name: string): void {
  for (const each of found(node.open)) {
    if (each.name !== name) continue;
    node.open = node.open.slice(0, each.start) + node.open.slice(each.end);
    return;
  }
}
