// Lengths of texts in UTF-8.

/** How many bytes a text takes; -1 when it holds half a surrogate pair, whose bytes depend on what follows. */
export function utf8Length(text: string): number {
  let length = text.length;
  for (let at = 0; at < text.length; at++) {
    const code = text.charCodeAt(at);
    if (code < 0x80) continue;
    if (code < 0x800) length++;
    else if (code < 0xd800 || code > 0xdfff) length += 2;
    else {
      const next = text.charCodeAt(++at);
      if (code > 0xdbff || !(next >= 0xdc00 && next <= 0xdfff)) return -1;
      length += 2;
    }
  }
  return length;
}
