// Which families the document carries fonts for, and the keys of those fonts.
import { remembered } from '#core/lists/remembered.ts';
import type { OfficePackage } from '#core/package/office-package.ts';
import { attr, attrIfAny, children, type XmlNode } from '#core/xml/node.ts';
import { relationshipOf } from '#docx/read/parts/relationships.ts';

/** Keys by lower-cased family name. */
export type EmbeddedFontKeys = Readonly<Record<string, readonly string[]>>;

const EMBEDS = new Set(['embedRegular', 'embedBold', 'embedItalic', 'embedBoldItalic']);

const isNullFontKey = (key: string) => /^\{?[0-]*\}?$/.test(key);

/** The faces that the document's font table embeds; empty when it embeds none. */
export function embeddedFontKeysOf(pkg: OfficePackage, documentPart: string): EmbeddedFontKeys {
  const table = pkg.related(documentPart, 'fontTable');
  if (table === undefined || !pkg.has(table)) return {};
  const keys: Record<string, string[]> = {};
  for (const font of children(pkg.xml(table), 'font')) {
    const family = attr(font, 'name').trim().toLowerCase();
    if (!family) continue;
    const own = font.children
      .filter(each => EMBEDS.has(each.name))
      .flatMap(each => embeddedKey(pkg, table, each) ?? []);
    if (own.length > 0) keys[family] = [...(keys[family] ?? []), ...own];
  }
  return keys;
}

function embeddedKey(pkg: OfficePackage, table: string, embed: XmlNode): string | undefined {
  const stored = attr(embed, 'fontKey');
  if (!isNullFontKey(stored)) return stored;
  const relationship = relationshipOf(pkg, table, attrIfAny(embed, 'id'));
  const version = relationship && !relationship.external ? pkg.partVersion(relationship.target) : undefined;
  if (!relationship || version === undefined) return undefined;
  return embeddedFaceKey(version, pkg, relationship.target);
}

/** A key made from a face's bytes, once for each version of its part: equal faces get equal keys. */
const embeddedFaceKey = remembered((_version: object, pkg: OfficePackage, part: string): string => {
  const bytes = pkg.partPeek(part);
  let hash = 0x811c9dc5;
  for (const byte of bytes) hash = Math.imul(hash ^ byte, 0x01000193);
  return `${bytes.length.toString(16)}-${(hash >>> 0).toString(16)}`;
});
