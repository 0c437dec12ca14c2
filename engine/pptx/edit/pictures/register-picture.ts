// Stores the pictures that an edit brings along with the part that shows them.
import type { RegisterPicture } from '#drawing/write/fill.ts';
import { mediaPartOf } from '#pptx/reading/pictures/picture-store.ts';
import { addRelationship } from '#pptx/stored/links/edit-relationships.ts';
import { RELATIONSHIP_TYPE } from '#pptx/stored/links/relationship-types.ts';
import { addMediaPart, imageRelationshipTo } from '#pptx/stored/media/add-media.ts';
import type { PartMap } from '#pptx/stored/package/part-map.ts';
import type { FillWithPicture } from '#shapes/format/object-format.ts';
import { pictureFillFallbackImage, pictureFillImage } from '#shapes/pictures/picture-data.ts';

/**
 * For one part: adds a picture, or finds it when the presentation holds it already. A media key, as decks with their
 * pictures apart have it, means the picture in that part.
 */
export function pictureRegister(parts: PartMap, owner: string): RegisterPicture {
  const add = (picture: ReturnType<typeof pictureFillImage>) =>
    addMediaPart(parts, owner, picture, { shareIdentical: true });
  return (fill: FillWithPicture) => {
    const data = fill.imageData ?? '';
    const stored = mediaPartOf(data);
    if (stored !== undefined) {
      if (!parts.has(stored)) throw new Error(`Part not found: ${stored}`);
      const relationshipId =
        imageRelationshipTo(parts, owner, stored) ??
        addRelationship(parts, owner, RELATIONSHIP_TYPE.image, stored);
      return { relationshipId };
    }
    const picture = pictureFillImage(data, fill.imageContentType);
    if (picture.extension !== 'svg') return { relationshipId: add(picture) };
    const standIn = fill.imageFallbackData && pictureFillFallbackImage(fill.imageFallbackData);
    const relationshipId = standIn ? add(standIn) : undefined;
    return { ...(relationshipId && { relationshipId }), svgRelationshipId: add(picture) };
  };
}
