// Character and entity references of XML, read and written.

const references = /&(?:#x([0-9a-f]+)|#(\d+)|(amp|apos|gt|lt|quot));/gi;
const named: Readonly<Record<string, string>> = { amp: '&', apos: "'", gt: '>', lt: '<', quot: '"' };

/**
 * The text with the five named entities and all character references replaced; what refers to nothing (an unknown
 * name, a number above U+10FFFF) stays as written. Never fails.
 */
export function decodeXmlEntities(text: string): string {
  return replaceReferences(text, () => true);
}

/** As `decodeXmlEntities`, but references to U+0000 and to surrogates stay as written too. */
export function decodeSlideXmlEntities(text: string): string {
  return replaceReferences(text, code => code !== 0 && (code < 0xd800 || code > 0xdfff));
}

function replaceReferences(text: string, allowed: (code: number) => boolean): string {
  if (!text.includes('&')) return text;
  return text.replace(references, (whole, hex?: string, decimal?: string, name?: string) => {
    if (name !== undefined) return named[name] ?? whole;
    const code = hex === undefined ? Number.parseInt(decimal!, 10) : Number.parseInt(hex, 16);
    return code <= 0x10ffff && allowed(code) ? String.fromCodePoint(code) : whole;
  });
}

const escapes: Readonly<Record<string, string>> = {
  '&': '&amp;',
  '<': '&lt;',
  '>': '&gt;',
  '"': '&quot;',
  '\r': '&#13;',
  '\n': '&#10;',
  '\t': '&#9;',
};

/** Text for an element's content. A carriage return becomes a reference, or the next reader would lose it. */
export function escapeText(text: string): string {
  return /[&<>\r]/.test(text) ? text.replace(/[&<>\r]/g, character => escapes[character]!) : text;
}

/** Text for an attribute's value in double quotes; line ends and tabs become references, so that they last. */
export function escapeXml(text: string): string {
  return /[&<>"\r\n\t]/.test(text) ? text.replace(/[&<>"\r\n\t]/g, character => escapes[character]!) : text;
}
