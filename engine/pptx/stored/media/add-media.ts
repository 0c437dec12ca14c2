// Adds pictures to a presentation.
import { ensureContentTypeDefault } from '#pptx/stored/links/edit-content-types.ts';
import { addRelationship, nextRelatedPartPath } from '#pptx/stored/links/edit-relationships.ts';
import { resolveRelationshipTarget } from '#pptx/stored/links/part-paths.ts';
import { RELATIONSHIP_TYPE } from '#pptx/stored/links/relationship-types.ts';
import { partRelationships } from '#pptx/stored/links/relationships.ts';
import type { PartMap } from '#pptx/stored/package/part-map.ts';
import type { Picture } from '#shapes/pictures/picture-data.ts';
import { identicalMediaPart } from './identical-part.ts';

/**
 * Adds a picture for a part and gives the id by which the part names it. With `shareIdentical` a picture that the
 * presentation holds already is taken.
 */
export function addMediaPart(
  parts: PartMap,
  owner: string,
  picture: Picture,
  { shareIdentical = false }: { readonly shareIdentical?: boolean } = {},
): string {
  const known = shareIdentical ? identicalMediaPart(parts, picture.bytes, picture.extension) : undefined;
  const linked = known && imageRelationshipTo(parts, owner, known);
  return (
    linked ?? addRelationship(parts, owner, RELATIONSHIP_TYPE.image, known ?? storeMedia(parts, picture))
  );
}

function storeMedia(parts: PartMap, { bytes, extension, contentType }: Picture): string {
  const name = allocateMediaPartName(parts, extension);
  parts.set(name, bytes);
  ensureContentTypeDefault(parts, extension, contentType);
  return name;
}

/** A name for a new picture that no part has. */
function allocateMediaPartName(parts: PartMap, extension: string): string {
  return nextRelatedPartPath(parts, `/ppt/media/image.${extension.toLowerCase()}`);
}

/** The id by which a part names a picture already. */
export function imageRelationshipTo(parts: PartMap, owner: string, media: string): string | undefined {
  return partRelationships(parts, owner).find(
    ({ type, target, external }) =>
      type === RELATIONSHIP_TYPE.image &&
      !external &&
      resolveRelationshipTarget(owner, target).toLowerCase() === media.toLowerCase(),
  )?.id;
}
