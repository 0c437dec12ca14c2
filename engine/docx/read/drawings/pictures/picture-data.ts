// The pictures of a document: photos by their names, drawings converted to what every painter can decode.
import { toBase64 } from '#core/bytes/base64.ts';
import { remembered } from '#core/lists/remembered.ts';
import type { OfficePackage } from '#core/package/office-package.ts';
import type { ResolvedRelationship } from '#core/package/relationships.ts';
import type { PartVersion } from '#core/part/write-archive.ts';
import { attr, attrIfAny, children, descendants, type XmlNode } from '#core/xml/node.ts';
import { pictureTheme } from '#docx/read/drawings/picture-theme.ts';
import { relationshipOf } from '#docx/read/parts/relationships.ts';
import { metafileSvg } from '#painting/metafiles/convert.ts';
import { keptDrawingUri } from '#painting/pictures/drawing-uri.ts';
import { pictureName, pictureUri } from '#painting/pictures/named-pictures.ts';

/** A picture, as a data URI or by its name (`#painting/pictures/named-pictures.ts`), or why it can't be drawn. */
export type PictureData =
  | { readonly dataUri: string; readonly message?: undefined }
  | { readonly message: string; readonly dataUri?: undefined };

/** Pictures that painters take as they are stored. */
const supportedImageTypes = new Set([
  'image/png',
  'image/jpeg',
  'image/jpg',
  'image/gif',
  'image/bmp',
  'image/webp',
  'image/tiff',
  'image/vnd.ms-photo',
]);

const METAFILE_TYPES: Readonly<Record<string, 'emf' | 'wmf'>> = {
  'image/x-emf': 'emf',
  'image/emf': 'emf',
  'image/x-wmf': 'wmf',
  'image/wmf': 'wmf',
  'image/x-emz': 'emf',
  'image/x-wmz': 'wmf',
};

function convertedPicture(bytes: Uint8Array, contentType: string, extension: string): PictureData {
  const kind = METAFILE_TYPES[contentType] ?? METAFILE_TYPES[`image/x-${extension}`];
  if (kind !== undefined) {
    const svg = metafileSvg(bytes);
    if (svg === undefined) return { message: `${kind.toUpperCase()} picture could not be converted` };
    return { dataUri: svgDataUri(svg) };
  }
  return { message: `Unsupported picture content type: ${contentType || extension}` };
}

const svgDataUri = (svg: string) =>
  `data:application/x-kestro-emf+svg;base64,${toBase64(new TextEncoder().encode(svg))}`;

/** The picture that a relationship names. A part's version keeps its picture, so later packages share it. */
export function relatedRaster(
  pkg: OfficePackage,
  relationship: ResolvedRelationship | undefined,
): PictureData {
  if (relationship === undefined) return { message: 'Picture has no relationship' };
  if (relationship.external) return { message: 'Linked pictures are not shown' };
  const version = pkg.partVersion(relationship.target);
  if (version === undefined) return { message: `Picture part ${relationship.target} is missing` };
  if (contentTypeOf(pkg, relationship.target, extensionOf(relationship.target)) === 'image/svg+xml') {
    const dataUri = keptDrawingUri(
      version,
      () => pkg.partPeek(relationship.target),
      pictureTheme(pkg).colors,
    );
    return dataUri ? { dataUri } : { message: 'SVG picture is not shown' };
  }
  return readPicture(version, pkg, relationship.target);
}

/** As `relatedRaster`, for what needs the picture itself while it is laid out: fills, bullets, pictures in charts. */
export function relatedUri(
  pkg: OfficePackage,
  relationship: ResolvedRelationship | undefined,
): string | undefined {
  const { dataUri } = relatedRaster(pkg, relationship);
  return dataUri && pictureUri(dataUri);
}

const extensionOf = (part: string) => part.slice(part.lastIndexOf('.') + 1).toLowerCase();

const readPicture = remembered((version: PartVersion, pkg: OfficePackage, part: string): PictureData => {
  const extension = extensionOf(part);
  const type = contentTypeOf(pkg, part, extension);
  if (supportedImageTypes.has(type)) return { dataUri: pictureName(version, type) };
  try {
    return convertedPicture(pkg.partPeek(part), type, extension);
  } catch {
    return { message: `Picture part ${part} cannot be read` };
  }
});

/** Converts a drawing before the read that shows it, which has enough to do. */
export function convertAhead(pkg: OfficePackage, part: string): void {
  const version = pkg.partVersion(part);
  if (version !== undefined) readPicture(version, pkg, part);
}

const USUAL_TYPES: Readonly<Record<string, string>> = {
  png: 'image/png',
  jpg: 'image/jpeg',
  jpeg: 'image/jpeg',
  gif: 'image/gif',
  bmp: 'image/bmp',
  svg: 'image/svg+xml',
  tif: 'image/tiff',
  tiff: 'image/tiff',
  wdp: 'image/vnd.ms-photo',
  jxr: 'image/vnd.ms-photo',
};

function contentTypeOf(pkg: OfficePackage, part: string, extension: string): string {
  const types = pkg.xml('[Content_Types].xml');
  const own = children(types, 'Override').find(
    each => attr(each, 'PartName').toLowerCase() === `/${part}`.toLowerCase(),
  );
  const general = children(types, 'Default').find(
    each => attr(each, 'Extension').toLowerCase() === extension,
  );
  return attrIfAny(own ?? general, 'ContentType') ?? USUAL_TYPES[extension] ?? '';
}

/** The picture of an older shape, an embedded object or a bullet. */
export function inlineVmlImageData(pkg: OfficePackage, part: string, node: XmlNode): PictureData {
  const data = node.name === 'imagedata' ? node : descendants(node, 'imagedata')[0];
  const id = attrIfAny(data, 'id') ?? attrIfAny(data, 'relid');
  if (!id) return { message: 'VML shape has no related image' };
  return relatedRaster(pkg, relationshipOf(pkg, part, id));
}
