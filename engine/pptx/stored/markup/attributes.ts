// Reads and patches the attributes of a start tag in its text.
import { decodeSlideXmlEntities, escapeXml } from '#core/xml/entities.ts';
import type { NativeElement } from './element.ts';

/** An attribute as written; `start` is where the blanks before its name begin. */
export interface AttributeMatch {
  readonly start: number;
  readonly end: number;
  readonly name: string;
  /** The value as written, without its quotes. */
  readonly value: string;
}

const tagName = /^<[\w.:-]+/;
const attributePattern = /\s+([A-Za-z_][\w.:-]*)\s*=\s*(?:"([^"]*)"|'([^']*)')/y;

/** The attributes of the start tag with which a text begins, in order; none when it begins with no tag. */
export function* attributeMatches(xml: string): Generator<AttributeMatch> {
  const name = tagName.exec(xml);
  if (name === null) return;
  for (let start = name[0].length; ; ) {
    attributePattern.lastIndex = start;
    const match = attributePattern.exec(xml);
    if (match === null) return;
    const end = start + match[0].length;
    yield { start, end, name: match[1]!, value: match[2] ?? match[3]! };
    start = end;
  }
}

/** The attribute of exactly that qualified name in the start tag with which a text begins. */
export function findStoredAttribute(xml: string, name: string): AttributeMatch | undefined {
  for (const match of attributeMatches(xml)) if (match.name === name) return match;
  return undefined;
}

/** An attribute's value as written, its references not decoded; nothing when it is missing. */
export function storedAttribute(xml: string, name: string): string | undefined {
  return findStoredAttribute(xml, name)?.value;
}

/** The decoded attributes of an element's start tag, namespace declarations included, as pairs in order. */
export function attributes(element: NativeElement): [name: string, value: string][] {
  return Array.from(attributeMatches(element.xml), ({ name, value }) => [
    name,
    decodeSlideXmlEntities(value),
  ]);
}

/** The decoded attributes of the start tag with which a text begins, by qualified name. */
export function readAttributes(xml: string): Record<string, string> {
  const read = Array.from(attributeMatches(xml), ({ name, value }) => [name, decodeSlideXmlEntities(value)]);
  return Object.fromEntries(read);
}

/**
 * The text with one attribute of its first tag set, or removed for null. A new attribute comes first in the tag; a
 * text that holds the value already comes back as it is.
 */
export function patchXmlAttribute(xml: string, name: string, value: string | null): string {
  const tag = tagName.exec(xml);
  if (tag === null) return xml;
  const found = findStoredAttribute(xml, name);
  if (found === undefined && value === null) return xml;
  const escaped = value === null ? undefined : escapeXml(value);
  if (found !== undefined && found.value === escaped) return xml;
  const written = escaped === undefined ? '' : ` ${name}="${escaped}"`;
  const start = found?.start ?? tag[0].length;
  return xml.slice(0, start) + written + xml.slice(found?.end ?? start);
}
