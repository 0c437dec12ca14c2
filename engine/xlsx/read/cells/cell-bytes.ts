// Small readers over the UTF-8 bytes of a worksheet, for what stands in nearly every cell.
import { decodeXmlEntities } from '#core/xml/entities.ts';

const decoder = new TextDecoder();
const tens = Array.from({ length: 23 }, (_, power) => 10 ** power);

/** The number written in the bytes, exactly as the language's own reader has it; NaN for other text. */
export function numberIn(bytes: Uint8Array, start: number, end: number): number {
  // Up to 15 digits and a power of ten up to 22 are exact doubles, so one division rounds correctly.
  let at = start;
  const negative = bytes[at] === 45;
  if (negative) at++;
  let digits = 0;
  let value = 0;
  let places = 0;
  let point = false;
  for (; at < end; at++) {
    const digit = bytes[at] - 48;
    if (digit >= 0 && digit <= 9) {
      value = value * 10 + digit;
      if (value > 0) digits++;
      if (point) places++;
    } else if (digit === -2 && !point) point = true;
    else break;
  }
  if (at === end && digits <= 15 && places <= 22 && end > start + (negative ? 1 : 0)) {
    const size = places === 0 ? value : value / tens[places];
    return negative ? -size : size;
  }
  const text = decoder.decode(bytes.subarray(start, end)).trim();
  return text === '' ? Number.NaN : Number(text);
}

/** The whole number written in the bytes, 0 where there is none. */
export function integerIn(bytes: Uint8Array, start: number, end: number): number {
  let value = 0;
  for (let at = start; at < end; at++) {
    const digit = bytes[at] - 48;
    if (digit < 0 || digit > 9) return 0;
    value = value * 10 + digit;
  }
  return value;
}

/** The decoded text of an element's content or an attribute's value. */
export function textIn(bytes: Uint8Array, start: number, end: number): string {
  const text = end - start < 32 ? shortText(bytes, start, end) : decoder.decode(bytes.subarray(start, end));
  if (text.includes('<')) return withoutMarkup(text);
  return decodeXmlEntities(text.includes('\r') ? text.replace(/\r\n?/g, '\n') : text);
}

function shortText(bytes: Uint8Array, start: number, end: number): string {
  let text = '';
  for (let at = start; at < end; at++) {
    if (bytes[at] > 127) return decoder.decode(bytes.subarray(start, end));
    text += String.fromCharCode(bytes[at]);
  }
  return text;
}

function withoutMarkup(text: string): string {
  return text
    .split(/(<!\[CDATA\[[\s\S]*?\]\]>|<!--[\s\S]*?-->|<\?[\s\S]*?\?>)/)
    .map(piece => {
      if (/^<(?:!--|\?)/.test(piece)) return '';
      return piece.startsWith('<![CDATA[') ? piece.slice(9, -3) : decodeXmlEntities(piece);
    })
    .join('');
}
