// Stores the pictures that a change of a look brings along with the part that shows them.
import type { RegisterPicture } from '#drawing/write/fill.ts';
import type { FillWithPicture } from '#shapes/format/object-format.ts';
import { type Picture, pictureFillFallbackImage, pictureFillImage } from './picture-data.ts';

/** What is needed of the writer of a package's parts. */
export interface PictureParts {
  readonly addOnce: (wanted: string, bytes: Uint8Array, contentType: string) => string;
  /** The id of the part's relationship of that kind. */
  readonly relate: (from: string, kind: string, target: string) => string;
}

/** Stores a picture in the folder, if none there is the same, and gives the id by which the part `owner` names it. */
export function storePicture(
  parts: PictureParts,
  owner: string,
  folder: string,
  { bytes, extension, contentType }: Picture,
): string {
  return parts.relate(owner, 'image', parts.addOnce(`${folder}image1.${extension}`, bytes, contentType));
}

/** For the part `owner`; its new pictures go into the folder. */
export function pictureRegister(parts: PictureParts, owner: string, folder: string): RegisterPicture {
  const add = (picture: Picture) => storePicture(parts, owner, folder, picture);
  return (fill: FillWithPicture) => {
    const picture = pictureFillImage(fill.imageData ?? '', fill.imageContentType);
    if (picture.extension !== 'svg') return { relationshipId: add(picture) };
    const standIn = fill.imageFallbackData && pictureFillFallbackImage(fill.imageFallbackData);
    return { ...(standIn && { relationshipId: add(standIn) }), svgRelationshipId: add(picture) };
  };
}
