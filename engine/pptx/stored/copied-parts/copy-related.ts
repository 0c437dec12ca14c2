// Brings along what a copied piece of a slide refers to, from its own deck or from another.
import { decodeSlideXmlEntities, escapeXml } from '#core/xml/entities.ts';
import { EMPTY, START, XmlTokens } from '#core/xml/tokens.ts';
import { packageContentTypes } from '#pptx/stored/links/content-types.ts';
import { copyContentTypeOverride, ensureContentTypeDefault } from '#pptx/stored/links/edit-content-types.ts';
import {
  emptyRelationships,
  insertRelationshipXml,
  nextRelatedPartPath,
  nextRelationshipId,
  patchRelationshipTargets,
  setRelationshipTarget,
} from '#pptx/stored/links/edit-relationships.ts';
import { relativeTarget, relsPathFor, resolveRelationshipTarget } from '#pptx/stored/links/part-paths.ts';
import { partRelationships, type RelationshipRecord } from '#pptx/stored/links/relationships.ts';
import { patchXmlAttribute } from '#pptx/stored/markup/attributes.ts';
import { type Splice, spliced } from '#pptx/stored/markup/splice.ts';
import { identicalMediaPart, identicalPart } from '#pptx/stored/media/identical-part.ts';
import { canonicalPartPath, getPartXml, type PartMap, setPartXml } from '#pptx/stored/package/part-map.ts';
import { relationshipPrefixes } from '#pptx/stored/unused-parts/cited-ids.ts';
import { diagramDrawingRelationshipId } from '#pptx/stored/unused-parts/release.ts';
import { deferSlideLink } from './slide-links.ts';

/** Where copied markup comes from and where it goes. */
export interface CopyRoute {
  readonly parts: PartMap;
  /** The part that the markup goes into. */
  readonly destination: string;
  readonly sourceParts: PartMap;
  readonly source: string;
  /** Whether the source is the same presentation, so that its slides are known by their numbers. */
  readonly samePresentation?: boolean;
}

/**
 * The markup with every relationship that it names made one of its new part. Parts are copied with all that they need,
 * but a picture that the presentation holds already is shared, and links to slides find the slides' copies.
 */
export function copyReferencedRelationships(xml: string, route: CopyRoute): string {
  const { parts, destination, sourceParts, source } = route;
  const records = new Map(partRelationships(sourceParts, source).map(record => [record.id, record]));
  const copies = new Map<string, string>();
  const ids = new Map<string, string>();
  const newId = (record: RelationshipRecord): string => {
    let id = ids.get(record.id);
    if (id === undefined) {
      const target = targetOfCopy(route, record, copies);
      id = addRecord(parts, destination, record, target);
      ids.set(record.id, id);
    }
    return id;
  };
  const copied = withNewIds(xml, relationshipPrefixes(xml), id => {
    const record = records.get(id);
    return record && newId(record);
  });
  for (const record of records.values()) {
    const data =
      ids.has(record.id) && record.type.endsWith('/diagramData')
        ? copies.get(resolved(source, record))
        : undefined;
    if (data !== undefined) copyDiagramDrawing(route, data, records, newId);
  }
  return copied;
}

function withNewIds(
  xml: string,
  prefixes: ReadonlySet<string>,
  newId: (id: string) => string | undefined,
): string {
  const tokens = new XmlTokens(xml);
  const splices: Splice[] = [];
  for (let kind = tokens.next(); kind; kind = tokens.next()) {
    if (kind !== START && kind !== EMPTY) continue;
    for (let at = 0; at < tokens.attributesLength; at += 4) {
      const [from, to, start, end] = tokens.attributes.slice(at, at + 4) as [number, number, number, number];
      const [prefix, local] = xml.slice(from, to).split(':');
      if (local === undefined || !prefixes.has(prefix!)) continue;
      const id = newId(decodeSlideXmlEntities(xml.slice(start, end)));
      if (id !== undefined) splices.push({ start, end, text: escapeXml(id) });
    }
  }
  return spliced(xml, splices);
}

function resolved(part: string, { target }: RelationshipRecord): string {
  return canonicalPartPath(resolveRelationshipTarget(part, target));
}

/** Adds a relationship of the source's kind to the destination part, and gives its id. */
function addRecord(
  parts: PartMap,
  part: string,
  record: RelationshipRecord,
  target: string | undefined,
): string {
  const rels = relsPathFor(part);
  const text = getPartXml(parts, rels) ?? emptyRelationships;
  const id = nextRelationshipId(text);
  const element = patchXmlAttribute(record.xml.replace(/^<[^\s:]+:/, '<'), 'Id', id);
  const written =
    target === undefined ? element : setRelationshipTarget(element, relativeTarget(part, target));
  setPartXml(parts, rels, insertRelationshipXml(text, written));
  return id;
}

/** The part that a copied relationship leads to; nothing for one out of the package. */
function targetOfCopy(
  route: CopyRoute,
  record: RelationshipRecord,
  copies: Map<string, string>,
): string | undefined {
  if (record.external) return undefined;
  const { parts, sourceParts, source, samePresentation = false } = route;
  const target = resolved(source, record);
  if (record.type.endsWith('/slide')) {
    return deferSlideLink(parts, { parts: sourceParts, path: target, samePresentation });
  }
  return cloneRelatedPartGraph(route, target, copies);
}

/**
 * Copies a part with everything that it leads to, under free names, and gives its new name. `copies` maps what was
 * copied before, which is not copied again.
 */
export function cloneRelatedPartGraph(
  route: Pick<CopyRoute, 'parts' | 'sourceParts' | 'samePresentation'>,
  part: string,
  copies = new Map<string, string>(),
): string {
  const { parts, sourceParts } = route;
  const known = copies.get(part);
  if (known !== undefined) return known;
  const bytes = sourceParts.get(part);
  // A relationship to a part that isn't there stays one.
  if (bytes === undefined) return part;
  const shared = sharedPart(route, part, bytes);
  const name = shared ?? nextRelatedPartPath(parts, part);
  copies.set(part, name);
  if (shared !== undefined) return shared;
  parts.set(name, bytes);
  copyContentType(route, part, name);
  const rels = getPartXml(sourceParts, relsPathFor(part));
  if (rels === undefined) return name;
  const targets = partRelationships(sourceParts, part).flatMap((record): [string, string][] => {
    const target = targetOfCopy({ ...route, source: part, destination: name }, record, copies);
    return target === undefined ? [] : [[record.id, relativeTarget(name, target)]];
  });
  setPartXml(parts, relsPathFor(name), patchRelationshipTargets(rels, new Map(targets)));
  return name;
}

const clip = /\.(mp4|m4v|mov|avi|wmv|mpe?g|mp3|m4a|wav|wma)$/i;

/** A part of the destination that can stand for one of the source: a picture, film or sound with the same bytes. */
function sharedPart(
  { parts, sourceParts }: Pick<CopyRoute, 'parts' | 'sourceParts'>,
  part: string,
  bytes: Uint8Array,
): string | undefined {
  if (parts.get(part) === bytes && part.startsWith('/ppt/media/')) return part;
  if (!part.toLowerCase().startsWith('/ppt/media/') || sourceParts.has(relsPathFor(part))) return undefined;
  const extension = part.slice(part.lastIndexOf('.') + 1).toLowerCase();
  if (!clip.test(part)) return identicalMediaPart(parts, bytes, extension);
  return identicalPart(
    parts,
    bytes,
    name => name.toLowerCase().endsWith(`.${extension}`),
    name => !parts.has(relsPathFor(name)),
  );
}

function copyContentType(
  { parts, sourceParts }: Pick<CopyRoute, 'parts' | 'sourceParts'>,
  part: string,
  copy: string,
) {
  copyContentTypeOverride(parts, part, copy, sourceParts);
  const extension = /\.([^./]+)$/.exec(part)?.[1]?.toLowerCase();
  const type = packageContentTypes(sourceParts).defaults.find(
    each => each.extension === extension,
  )?.contentType;
  if (extension !== undefined && type !== undefined) ensureContentTypeDefault(parts, extension, type);
}

/** A diagram's drawing hangs on the slide, but only the diagram's data names it: it comes along under a new id. */
function copyDiagramDrawing(
  { parts, sourceParts }: CopyRoute,
  data: string,
  records: ReadonlyMap<string, RelationshipRecord>,
  newId: (record: RelationshipRecord) => string,
): void {
  const id = diagramDrawingRelationshipId(parts, data);
  const record = id === undefined ? undefined : records.get(id);
  if (record === undefined || record.external || sourceParts.size === 0) return;
  const xml = getPartXml(parts, data)!;
  const renamed = xml.replace(/<(?:[^\s:>]+:)?dataModelExt\b[^>]*>/, tag =>
    patchXmlAttribute(tag, 'relId', newId(record)),
  );
  setPartXml(parts, data, renamed);
}
