// The text of HTML and text parts, whatever character set they are written in.

const CHARSET = /charset\s*=\s*["']?([\w-]+)/i;

/** The character set that a text or header names, in lower case. */
export const charsetOf = (text: string): string | undefined => CHARSET.exec(text)?.[1]?.toLowerCase();

/** Bytes in a character set of any of its usual names; unknown ones are read as UTF-8. */
export function decodeCharset(bytes: Uint8Array, label: string): string {
  try {
    return new TextDecoder(label).decode(bytes);
  } catch {
    return new TextDecoder().decode(bytes);
  }
}

/** The text of a part: by its byte order mark, else by the character set that its beginning declares. */
export function decodeText(bytes: Uint8Array): string {
  if (bytes[0] === 0xff && bytes[1] === 0xfe) return decodeCharset(bytes, 'utf-16le');
  if (bytes[0] === 0xfe && bytes[1] === 0xff) return decodeCharset(bytes, 'utf-16be');
  const text = new TextDecoder().decode(bytes);
  const charset = charsetOf(text.slice(0, 2048));
  // A declaration that could be read byte by byte can't be written in UTF-16, whatever it says.
  if (charset === undefined || /^utf-?8$|^utf-?16|^unicode$|^ucs-?2/.test(charset)) return text;
  return decodeCharset(bytes, charset);
}
