// A presentation's package in memory: part names to bytes.
import { decodeXmlPart } from '#core/bytes/utf8-part.ts';

/**
 * Part name (with a leading slash, such as "/ppt/slides/slide1.xml") to bytes, in the order of the file. Bytes are
 * never changed in place: an edit stores a new array, so maps may share them.
 */
export type PartMap = Map<string, Uint8Array>;

/** A part's text, or nothing when the map has no such part. */
export function getPartXml(parts: PartMap, name: string): string | undefined {
  const bytes = parts.get(name);
  return bytes && decodeXmlPart(bytes);
}

/** Stores a text as the part's new bytes. */
export function setPartXml(parts: PartMap, name: string, xml: string): void {
  parts.set(name, new TextEncoder().encode(xml));
}

/**
 * The form in which part names are compared with the names that relationship targets give: escapes of plain
 * characters decoded, "." and ".." resolved, one leading slash.
 */
export function canonicalPartPath(path: string): string {
  const decoded = path.replace(/%[0-9a-f]{2}/gi, code => {
    const character = String.fromCharCode(Number.parseInt(code.slice(1), 16));
    return /[a-z0-9._~-]/i.test(character) ? character : code.toUpperCase();
  });
  const segments: string[] = [];
  for (const segment of decoded.split('/')) {
    if (segment === '..') segments.pop();
    else if (segment !== '' && segment !== '.') segments.push(segment);
  }
  return `/${segments.join('/')}`;
}
