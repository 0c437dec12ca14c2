// XML parts written in UTF-16 are read as UTF-8, so that everybody else meets one encoding only.

const xmlPart = /\.(?:xml|rels|vml)$/i;

/** Whether bytes begin with a UTF-16 byte order mark. */
export function isUtf16(bytes: Uint8Array): boolean {
  return (bytes[0] === 0xff && bytes[1] === 0xfe) || (bytes[0] === 0xfe && bytes[1] === 0xff);
}

/**
 * The bytes of a part, encoded anew when it is an XML part in UTF-16, with a declaration that says so; all others as
 * they are.
 */
export function utf8XmlPart(name: string, bytes: Uint8Array): Uint8Array {
  if (!isUtf16(bytes) || !xmlPart.test(name)) return bytes;
  const text = decodeXmlPart(bytes).replace(
    /^(<\?xml\s[^>]*?encoding\s*=\s*["'])utf-16(?:[lb]e)?/i,
    '$1UTF-8',
  );
  return new TextEncoder().encode(text);
}

/** The text of an XML part in UTF-8 or, by its byte order mark, UTF-16. */
export function decodeXmlPart(bytes: Uint8Array): string {
  const encoding = !isUtf16(bytes) ? 'utf-8' : bytes[0] === 0xff ? 'utf-16le' : 'utf-16be';
  return new TextDecoder(encoding).decode(bytes);
}
