// Reads which shapes got a translation that is too long for them.
import { attr, child, numberAttr, type XmlNode } from '#core/xml/node.ts';

export const overflowUri = '{6B0D7C52-94E1-4F3A-A8D5-2C71E0B9463F}';

/** How many characters the translation has; `extensions` are those of the shape's `cNvPr`. */
export function readTranslationOverflow(extensions: readonly XmlNode[]): number | undefined {
  const found = extensions.find(each => attr(each, 'uri').toUpperCase() === overflowUri);
  return found && numberAttr(child(found, 'translationOverflow'), 'translatedCharCount');
}
