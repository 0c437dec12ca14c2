// Character and entity references of XML, read and written.

/** `&` and at most 32 characters before the `;`: a number, or one of the five names that XML itself declares. */
const references = /&(?:#x([0-9a-f]{1,30})|#(\d{1,31})|(amp|apos|gt|lt|quot));/gi;
const named: Readonly<Record<string, string>> = { amp: '&', apos: "'", gt: '>', lt: '<', quot: '"' };

/**
 * The text with the five named entities and all character references replaced; what refers to nothing (an unknown
 * name, a number above U+10FFFF) stays as written. Never fails.
 */
export function decodeXmlEntities(text: string): string {
  return replaceReferences(text, code => String.fromCodePoint(code));
}

/** As `decodeXmlEntities`, but references to U+0000 and to surrogates stay as written too. */
export function decodeSlideXmlEntities(text: string): string {
  return replaceReferences(text, (code, written) =>
    code === 0 || isSurrogate(code) ? written : String.fromCodePoint(code),
  );
}

/** As `decodeXmlEntities`, but references to characters that XML forbids give nothing. For parsed trees. */
export function decodeEntities(text: string, xml11 = false): string {
  return replaceReferences(text, code => (isXmlCharacter(code, xml11) ? String.fromCodePoint(code) : ''));
}

function replaceReferences(text: string, character: (code: number, written: string) => string): string {
  if (!text.includes('&')) return text;
  return text.replace(references, (written, hex?: string, decimal?: string, name?: string) => {
    if (name !== undefined) return named[name] ?? written;
    const code = hex === undefined ? Number.parseInt(decimal!, 10) : Number.parseInt(hex, 16);
    return code <= 0x10ffff ? character(code, written) : written;
  });
}

function isSurrogate(code: number): boolean {
  return code >= 0xd800 && code <= 0xdfff;
}

/** Whether a reference may name that character. */
export function isXmlCharacter(code: number, xml11: boolean): boolean {
  if (code < 32) return code === 9 || code === 10 || code === 13 || (xml11 && code > 0);
  return code <= 0x10ffff && !isSurrogate(code) && code !== 0xfffe && code !== 0xffff;
}

/** Carriage returns, alone or before a line feed, become line feeds, as XML reads them. */
export function normalLineEnds(text: string): string {
  return text.includes('\r') ? text.replace(/\r\n?/g, '\n') : text;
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

/** What no document may hold, not even as a reference, such as signs that come along from a terminal. */
const forbidden = /[^\t\n\r\u0020-\uD7FF\uE000-\uFFFD\u{10000}-\u{10FFFF}]/u;
const allForbidden = new RegExp(forbidden, 'gu');

/** The text without what XML has no place for. */
export const permitted = (text: string): string =>
  forbidden.test(text) ? text.replace(allForbidden, '') : text;

/**
 * Text for an element's content, without what XML has no place for. A carriage return becomes a reference, or the next
 * reader would lose it.
 */
export function escapeText(text: string): string {
  const held = permitted(text);
  return /[&<>\r]/.test(held) ? held.replace(/[&<>\r]/g, character => escapes[character]!) : held;
}

/**
 * Text for an attribute's value in double quotes, without what XML has no place for; line ends and tabs become
 * references, so that they last.
 */
export function escapeXml(text: string): string {
  const held = permitted(text);
  return /[&<>"\r\n\t]/.test(held) ? held.replace(/[&<>"\r\n\t]/g, character => escapes[character]!) : held;
}
