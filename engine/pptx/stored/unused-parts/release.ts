// Drops the relationships that only removed markup has named.
import { dropFromOlderDrawings } from '#pptx/stored/drawing/older-drawings.ts';
import { patchRelationshipTargets } from '#pptx/stored/links/edit-relationships.ts';
import { relsPathFor, resolveRelationshipTarget } from '#pptx/stored/links/part-paths.ts';
import { parseRelationshipsXml, type RelationshipRecord } from '#pptx/stored/links/relationships.ts';
import { changeDeckParts } from '#pptx/stored/package/deck-store.ts';
import { getPartXml, type PartMap, setPartXml } from '#pptx/stored/package/part-map.ts';
import { referencedRelationshipIds, relationshipPrefixes } from './cited-ids.ts';
import { releasePart } from './prune.ts';

/**
 * Drops the relationships of a part that the removed markup named and what remains of the part doesn't. Their targets
 * go at the end of the batch (`pruneUnreferencedParts`) unless something else leads to them. Objects of other programs
 * leave the older drawing, too.
 */
export function releaseDeletedShapeRelationships(
  parts: PartMap,
  owner: string,
  removed: string,
  remaining: string,
): void {
  if (/<(?:[^\s:>]+:)?(?:oleObj|control)\s/.test(removed))
    changeDeckParts(parts, staged => dropFromOlderDrawings(staged, owner.slice(1), removed, remaining));
  const text = getPartXml(parts, relsPathFor(owner));
  const prefixes = relationshipPrefixes(remaining, removed);
  const kept = referencedRelationshipIds(remaining, prefixes);
  const released = referencedRelationshipIds(removed, prefixes).difference(kept);
  if (text === undefined || released.size === 0) return;
  const records = parseRelationshipsXml(text);
  const drawings = (ids: ReadonlySet<string>) =>
    diagramDrawings(
      parts,
      owner,
      records.filter(each => ids.has(each.id)),
    );
  const alsoReleased = drawings(released).difference(drawings(kept)).difference(kept);
  dropRelationships(parts, owner, released.union(alsoReleased));
}

function isDiagramData({ type, external }: RelationshipRecord): boolean {
  return type.endsWith('/diagramData') && !external;
}

/** The ids of the drawings that diagrams name in their data: programs draw from these without laying anything out. */
function diagramDrawings(parts: PartMap, owner: string, records: readonly RelationshipRecord[]): Set<string> {
  const ids = records.filter(isDiagramData).map(each => {
    return diagramDrawingRelationshipId(parts, resolveRelationshipTarget(owner, each.target));
  });
  return new Set(ids.filter(id => id !== undefined));
}

/** The relationship id, of the slide, by which a diagram's data names its drawing. */
export function diagramDrawingRelationshipId(parts: PartMap, data: string): string | undefined {
  const xml = getPartXml(parts, data) ?? '';
  return /<(?:[^\s:>]+:)?dataModelExt\b[^>]*?\srelId\s*=\s*["']([^"']+)["']/.exec(xml)?.[1];
}

function dropRelationships(parts: PartMap, owner: string, ids: ReadonlySet<string>): void {
  const text = getPartXml(parts, relsPathFor(owner));
  if (text === undefined || ids.size === 0) return;
  for (const { id, target, external } of parseRelationshipsXml(text)) {
    if (ids.has(id) && !external) releasePart(parts, resolveRelationshipTarget(owner, target));
  }
  const left = patchRelationshipTargets(text, new Map(Array.from(ids, id => [id, null])));
  if (left !== text) setPartXml(parts, relsPathFor(owner), left);
}
