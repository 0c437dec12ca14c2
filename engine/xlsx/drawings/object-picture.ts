// The picture that an object of a sheet shows, as its part holds it.
import type { OfficePackage } from '#core/package/office-package.ts';
import { attr, descendants } from '#core/xml/node.ts';
import { objectIdentity } from '#objects/placed/placed-drawing.ts';
import type { Sheet } from '#xlsx/model/sheet.ts';
import type { Workbook } from '#xlsx/model/workbook.ts';
import { objectNodes } from './object-nodes.ts';
import { pictureDataUri } from './picture-data.ts';

interface PictureBytes {
  readonly bytes: Uint8Array;
  readonly type: string;
}

/** A drawing (SVG), and not the picture that stands in for it. */
export function objectPicture(
  { package: source }: Workbook,
  { part }: Pick<Sheet, 'part'>,
  id: string,
): PictureBytes | undefined {
  const media = mediaOf(source, part, id, 'svgBlip') ?? mediaOf(source, part, id);
  return media ? pictureOfPart(source, media) : undefined;
}

/** The same, but of a drawing (SVG) the picture that stands in for it. */
export function plainPicture(
  { package: source }: Workbook,
  { part }: Pick<Sheet, 'part'>,
  id: string,
): PictureBytes | undefined {
  const media = mediaOf(source, part, id);
  return media ? pictureOfPart(source, media) : undefined;
}

/** What it was before its pixels were changed. */
export function originalPicture(
  { package: source }: Workbook,
  { part }: Pick<Sheet, 'part'>,
  id: string,
): PictureBytes | undefined {
  const media = mediaOf(source, part, id, 'imgLayer');
  return media ? pictureOfPart(source, media) : undefined;
}

export function pictureOfPart(source: OfficePackage, media: string): PictureBytes {
  const extension = media.slice(media.lastIndexOf('.') + 1).toLowerCase();
  const type =
    { jpg: 'jpeg', svg: 'svg+xml', emf: 'x-emf', wmf: 'x-wmf', wdp: 'vnd.ms-photo' }[extension] ?? extension;
  // Whoever gets them may hand them on to another thread, and the workbook would have none left.
  return { bytes: source.bytes(media).slice(), type: `image/${type}` };
}

/** The part that holds it, or the picture that stands in for a drawing. */
export const objectMedia = (
  { package: source }: Workbook,
  { part }: Pick<Sheet, 'part'>,
  id: string,
): string | undefined => mediaOf(source, part, id);

/** The same as the address by which scenes name it. */
export function objectPictureUri(
  { package: source }: Workbook,
  { part }: Pick<Sheet, 'part'>,
  id: string,
): string | undefined {
  const media = mediaOf(source, part, id);
  return media && pictureDataUri(source, media);
}

function mediaOf(
  source: OfficePackage,
  part: string,
  id: string,
  element: 'blip' | 'svgBlip' | 'imgLayer' = 'blip',
): string | undefined {
  const drawn = objectNodes(source, { part });
  const object = drawn?.nodes.find(each => attr(objectIdentity(each), 'id') === id);
  const link = attr(object && descendants(object, element)[0], 'embed');
  const links = drawn ? source.relationships(drawn.part) : [];
  const media = links.find(each => each.id === link && !each.external)?.target;
  return media && source.has(media) ? media : undefined;
}
