// Text and values in stored markup.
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
