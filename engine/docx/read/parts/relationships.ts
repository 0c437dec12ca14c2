// A part's relationships, read once for each version of them.
import { remembered } from '#core/lists/remembered.ts';
import type { OfficePackage } from '#core/package/office-package.ts';
import {
  type ResolvedRelationship,
  relationshipsIn,
  relationshipsPart,
} from '#core/package/relationships.ts';
import type { XmlNode } from '#core/xml/node.ts';

const relationshipsOf = remembered((tree: XmlNode, part: string) => relationshipsIn(tree, part));
const none: readonly ResolvedRelationship[] = Object.freeze([]);

/** The records of a part's relationships: the same list as long as their part doesn't change. */
export function cachedRelationships(pkg: OfficePackage, part: string): readonly ResolvedRelationship[] {
  const name = relationshipsPart(part);
  return pkg.has(name) ? relationshipsOf(pkg.xml(name), part) : none;
}

/** The relationship with an id; nothing for an empty or unknown one. */
export function relationshipOf(
  pkg: OfficePackage,
  part: string,
  id: string | undefined,
): ResolvedRelationship | undefined {
  return id ? cachedRelationships(pkg, part).find(each => each.id === id) : undefined;
}
