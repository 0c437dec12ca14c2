// Which relationships a piece of stored markup names.
import { decodeSlideXmlEntities } from '#core/xml/entities.ts';
import { EMPTY, START, XmlTokens } from '#core/xml/tokens.ts';

const relationshipsNamespace = /\/officeDocument\/(?:2006\/)?relationships$/;

/** The prefixes that the texts bind to the relationships namespace; "r" when they bind none. */
export function relationshipPrefixes(...texts: readonly string[]): Set<string> {
  const prefixes = new Set<string>();
  for (const text of texts) {
    for (const [, prefix, value] of text.matchAll(/\sxmlns:([^\s=]+)\s*=\s*["']([^"']*)["']/g)) {
      if (relationshipsNamespace.test(value!)) prefixes.add(prefix!);
    }
  }
  return prefixes.size > 0 ? prefixes : new Set(['r']);
}

/** Every relationship id that the text's elements name, under any of the prefixes. */
export function referencedRelationshipIds(xml: string, prefixes = relationshipPrefixes(xml)): Set<string> {
  const ids = new Set<string>();
  const tokens = new XmlTokens(xml);
  for (let kind = tokens.next(); kind; kind = tokens.next()) {
    if (kind !== START && kind !== EMPTY) continue;
    const { attributes, attributesLength } = tokens;
    for (let at = 0; at < attributesLength; at += 4) {
      const [start, end, valueStart, valueEnd] = attributes.slice(at, at + 4) as [
        number,
        number,
        number,
        number,
      ];
      const colon = xml.indexOf(':', start);
      if (colon < 0 || colon >= end || !prefixes.has(xml.slice(start, colon))) continue;
      ids.add(decodeSlideXmlEntities(xml.slice(valueStart, valueEnd)));
    }
  }
  ids.delete('');
  return ids;
}
