// XML parts in other encodings are read as UTF-8, so that everybody else meets one encoding only.

const xmlPart = /\.(?:xml|rels|vml)$/i;

/** Whether bytes begin with a UTF-16 byte order mark. */
export function isUtf16(bytes: Uint8Array): boolean {
  return (bytes[0] === 0xff && bytes[1] === 0xfe) || (bytes[0] === 0xfe && bytes[1] === 0xff);
}

/** So many bytes tell in which encoding a part is written. */
export const encodingHead = 128;

const declared = /^<\?xml\s[^>]*?\bencoding\s*=\s*["']([\w.:-]+)["']/;

/** The encoding of an XML part as decoders know it; nothing for UTF-8, which half a letter may end. */
export function otherEncoding(bytes: Uint8Array): string | undefined {
  if (isUtf16(bytes)) return bytes[0] === 0xff ? 'utf-16le' : 'utf-16be';
  // "<?"
  if (bytes[0] !== 0x3c || bytes[1] !== 0x3f) return undefined;
  const name = declared.exec(new TextDecoder('latin1').decode(bytes.subarray(0, encodingHead)))?.[1];
  if (name === undefined || /^(?:utf-?8|us-ascii|utf-?16.*)$/i.test(name)) return undefined;
  try {
    return new TextDecoder(name).encoding;
  } catch {
    return undefined;
  }
}

/** Careless writers declare one encoding and write in UTF-8 all the same. */
function isUtf8(bytes: Uint8Array): boolean {
  try {
    new TextDecoder('utf-8', { fatal: true }).decode(bytes, { stream: true });
    return true;
  } catch {
    return false;
  }
}

/** The bytes of a part: an XML part in another encoding is written anew, with a declaration that says so. */
export function utf8XmlPart(name: string, bytes: Uint8Array): Uint8Array {
  const encoding = xmlPart.test(name) ? otherEncoding(bytes) : undefined;
  if (encoding === undefined || (!isUtf16(bytes) && isUtf8(bytes))) return bytes;
  const text = new TextDecoder(encoding)
    .decode(bytes)
    .replace(/^(<\?xml\s[^>]*?\bencoding\s*=\s*["'])[^"']*/, '$1UTF-8');
  return new TextEncoder().encode(text);
}

/** The text of an XML part in UTF-8 or, by its byte order mark, UTF-16. */
export function decodeXmlPart(bytes: Uint8Array): string {
  return new TextDecoder(isUtf16(bytes) ? otherEncoding(bytes) : 'utf-8').decode(bytes);
}
