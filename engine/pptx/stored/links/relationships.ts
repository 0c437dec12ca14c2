// Reads relationship parts as they are stored.
import { type Relationship, readRelationship } from '#core/package/relationships.ts';
import { decodeSlideXmlEntities } from '#core/xml/entities.ts';
import { storedAttribute } from '#pptx/stored/markup/attributes.ts';
import { elementNamed } from '#pptx/stored/markup/element.ts';
import { getPartXml, type PartMap } from '#pptx/stored/package/part-map.ts';
import { relsPathFor, resolveRelationshipTarget } from './part-paths.ts';
import { RELATIONSHIP_TYPE } from './relationship-types.ts';

/** One relationship of a part. */
export interface RelationshipRecord extends Relationship {
  /** The element's exact text, by which an edit finds it again. */
  readonly xml: string;
}

export const relationshipsNamespace = 'http://schemas.openxmlformats.org/package/2006/relationships';

const parsed = new Map<string, readonly RelationshipRecord[]>();
const parsedLimit = 512;

/**
 * The relationships of a `.rels` text in order, read once for each text. Those without id, type or target mean nothing
 * and are passed over. Fails on two with one id, and on a text that is no relationships part.
 */
export function parseRelationshipsXml(text: string): readonly RelationshipRecord[] {
  let records = parsed.get(text);
  if (records === undefined) {
    records = Object.freeze(readRelationshipsXml(text).map(record => Object.freeze(record)));
    if (parsed.size >= parsedLimit) parsed.clear();
    parsed.set(text, records);
  }
  return records;
}

/** As `parseRelationshipsXml`, read afresh. */
function readRelationshipsXml(text: string): RelationshipRecord[] {
  if (text.trim() === '') return [];
  const root = elementNamed(text, 'Relationships', undefined, relationshipsNamespace, false);
  const records: RelationshipRecord[] = [];
  const ids = new Set<string>();
  for (const element of root.children) {
    if (element.localName !== 'Relationship') continue;
    const record = relationshipFromXml(element.xml);
    if (record === undefined) continue;
    if (ids.has(record.id)) throw new Error('Relationship identity is ambiguous');
    ids.add(record.id);
    records.push(record);
  }
  return records;
}

/** The record of one `Relationship` element's text; nothing when id, type or target is missing or empty. */
function relationshipFromXml(xml: string): RelationshipRecord | undefined {
  const link = readRelationship(name => decodeSlideXmlEntities(storedAttribute(xml, name) ?? ''));
  return link.id && link.type && link.target ? { ...link, xml } : undefined;
}

/** The relationships of a part; none when it has no relationships part. */
export function partRelationships(parts: PartMap, part: string): readonly RelationshipRecord[] {
  return parseRelationshipsXml(getPartXml(parts, relsPathFor(part)) ?? '');
}

/** The first relationship of a type. */
function findRelByType<T extends { readonly type: string }>(
  relationships: readonly T[],
  type: string,
): T | undefined {
  return relationships.find(record => record.type === type);
}

const lenient = new Map<string, readonly RelationshipRecord[]>();
const lenientLimit = 512;

/**
 * The relationships of a text as far as they can be read: several may have one id, and incomplete ones are left out.
 * Never fails. For readers; an edit takes `parseRelationshipsXml`.
 */
export function parseRelationships(text: string): readonly RelationshipRecord[] {
  let records = lenient.get(text);
  if (records === undefined) {
    const tags = text.match(/<(?:[^\s:>]+:)?Relationship\s(?:[^>"']|"[^"]*"|'[^']*')*>/g) ?? [];
    records = Object.freeze(tags.map(relationshipFromXml).filter(record => record !== undefined));
    if (lenient.size >= lenientLimit) lenient.clear();
    lenient.set(text, records);
  }
  return records;
}

/** The absolute name that the first relationship of a type gives; null when there is none. */
export function relationshipTargetByType(parts: PartMap, part: string, type: string): string | null {
  const found = findRelByType(parseRelationships(getPartXml(parts, relsPathFor(part)) ?? ''), type);
  return found === undefined ? null : resolveRelationshipTarget(part, found.target);
}

/** The layout of a slide, or that layout's master. Fails when the chain is broken. */
export function inheritedShapeSourcePart(parts: PartMap, slide: string, layer: 'layout' | 'master'): string {
  const layout = relationshipTargetByType(parts, slide, RELATIONSHIP_TYPE.slideLayout);
  if (layout === null) throw new Error(`Slide ${slide} has no slide layout relationship`);
  if (layer === 'layout') return layout;
  const master = relationshipTargetByType(parts, layout, RELATIONSHIP_TYPE.slideMaster);
  if (master === null) throw new Error(`Layout ${layout} has no slide master relationship`);
  return master;
}
