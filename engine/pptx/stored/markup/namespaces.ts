// Relationship ids of stored elements.
import { storedAttribute } from './attributes.ts';
import type { NativeElement } from './element.ts';

const relationships = 'http://schemas.openxmlformats.org/officeDocument/2006/relationships';

/** The relationship id of an element as written, under whichever prefix it stands. Fails when two prefixes give one. */
export function workbookRelationshipId(element: NativeElement): string | undefined {
  const xml = element.xml;
  const ids = Object.entries(element.namespaces)
    .filter(([prefix, namespace]) => prefix !== '' && namespace === relationships)
    .map(([prefix]) => storedAttribute(xml, `${prefix}:id`))
    .filter(id => id !== undefined);
  if (ids.length > 1) throw new Error('Ambiguous chart workbook relationship identity');
  return ids[0] ?? ('r' in element.namespaces ? undefined : storedAttribute(xml, 'r:id'));
}
