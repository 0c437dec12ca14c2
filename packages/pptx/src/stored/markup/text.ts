// Text and values in stored markup.
import { decodeSlideXmlEntities, normalLineEnds } from '#core/xml/entities.ts';
import { CDATA, TEXT, XmlTokens } from '#core/xml/tokens.ts';
import type { NativeElement } from './element.ts';

export {
  decodeSlideXmlEntities as decodeChartText,
  decodeSlideXmlEntities as xmlDecode,
  escapeText as xmlText,
  escapeXml as xmlAttr,
} from '#core/xml/entities.ts';

/** The text without the characters that XML can't hold. */
export function sanitizeXmlText(text: string): string {
  return text.toWellFormed().replace(/[\0-\b\v\f\x0e-\x1f\ufffe\uffff]/g, '');
}

/** The text as a pattern that matches it literally. */
export function escapeRegExp(text: string): string {
  return text.replace(/[\\^$.*+?()[\]{}|]/g, '\\$&');
}

/** The text that a leaf element holds; comments hold none. Fails on an element with children. */
export function workbookTextContent(element: NativeElement): string {
  if (element.children.length > 0) throw new Error('Chart workbook text has unsupported child elements');
  const inner = element.xml.slice(element.openingEnd - element.start, element.closingStart - element.start);
  const tokens = new XmlTokens(normalLineEnds(inner));
  let text = '';
  for (let kind = tokens.next(); kind; kind = tokens.next()) {
    if (kind === CDATA) text += tokens.text.slice(tokens.start + 9, tokens.end - 3);
    if (kind === TEXT) text += decodeSlideXmlEntities(tokens.text.slice(tokens.start, tokens.end));
  }
  return text;
}
