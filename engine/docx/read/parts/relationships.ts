// Finds the link that an element of a part names.
import type { OfficePackage } from '#core/package/office-package.ts';
import type { ResolvedRelationship } from '#core/package/relationships.ts';

/** The relationship with an id; nothing for an empty or unknown one. */
export function relationshipOf(
  pkg: OfficePackage,
  part: string,
  id: string | undefined,
): ResolvedRelationship | undefined {
  return id ? pkg.relationships(part).find(each => each.id === id) : undefined;
}
