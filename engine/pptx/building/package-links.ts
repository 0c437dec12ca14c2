// How the parts of a presentation name each other, and how such links are made and taken away.
import { addRelationship, patchRelationshipTargets } from '#pptx/stored/links/edit-relationships.ts';
import { relsPathFor, resolveRelationshipTarget } from '#pptx/stored/links/part-paths.ts';
import { partRelationships } from '#pptx/stored/links/relationships.ts';
import { canonicalPartPath, getPartXml, type PartMap, setPartXml } from '#pptx/stored/package/part-map.ts';

/** A relationship with its target looked up. */
export interface Link {
  readonly id: string;
  /** The last segment of the type, such as `slideLayout`. */
  readonly kind: string;
  /** The whole type. */
  readonly type: string;
  readonly external: boolean;
  /** A part's path, or the address as written when external. */
  readonly target: string;
}

const officeTypes = 'http://schemas.openxmlformats.org/officeDocument/2006/relationships';

/** The relationships of a part in their order; "/" stands for the package itself. */
export function linksOf(parts: PartMap, part: string): Link[] {
  return partRelationships(parts, part).map(({ id, type, target, external }) => ({
    id,
    type,
    kind: type.slice(type.lastIndexOf('/') + 1),
    external,
    target: external ? target : canonicalPartPath(resolveRelationshipTarget(part, target)),
  }));
}

/** The part that the first relationship of that kind leads to; nothing when there is none in the package. */
export function linkedPart(parts: PartMap, part: string, kind: string): string | undefined {
  const link = linksOf(parts, part).find(each => each.kind === kind && !each.external);
  return link && parts.has(link.target) ? link.target : undefined;
}

/** Links a part to another, and gives the relationship's id. `kind` is the last segment of the type. */
export function addLink(parts: PartMap, part: string, kind: string, target: string): string {
  return addRelationship(parts, part, `${typesOf(parts)}/${kind}`, target);
}

/** Files of the strict form name their relationships by another address. */
function typesOf(parts: PartMap): string {
  const main = linksOf(parts, '/').find(link => link.kind === 'officeDocument');
  return main?.type.slice(0, main.type.lastIndexOf('/')) ?? officeTypes;
}

/** Takes relationships of a part away. What names them in the part itself is the caller's to change. */
export function removeLinks(parts: PartMap, part: string, ids: ReadonlySet<string>): void {
  const text = getPartXml(parts, relsPathFor(part));
  if (text === undefined) return;
  const changed = patchRelationshipTargets(text, new Map(Array.from(ids, id => [id, null])));
  if (changed !== text) setPartXml(parts, relsPathFor(part), changed);
}
