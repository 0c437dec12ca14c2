// Pictures of a package as data URIs, by which scenes name them.
import { toBase64 } from '#core/bytes/base64.ts';
import { remembered } from '#core/lists/remembered.ts';
import type { OfficePackage } from '#core/package/office-package.ts';
import { metafileSvg } from '#painting/metafiles/convert.ts';
import { pictureName } from '#painting/pictures/named-pictures.ts';

const types: Readonly<Record<string, string>> = {
  png: 'png',
  jpg: 'jpeg',
  jpeg: 'jpeg',
  gif: 'gif',
  bmp: 'bmp',
  webp: 'webp',
  tif: 'tiff',
  tiff: 'tiff',
  wdp: 'vnd.ms-photo',
  jxr: 'vnd.ms-photo',
};

const metafiles: ReadonlySet<string> = new Set(['emf', 'wmf', 'emz', 'wmz']);

/** A photo by its name (`#painting/pictures/named-pictures.ts`), any other picture as a data URI. */
export function pictureSource(source: OfficePackage, part: string): string | undefined {
  const version = source.partVersion(part);
  const type = types[extensionOf(part)];
  return version && type ? pictureName(version, `image/${type}`) : pictureDataUri(source, part);
}

const extensionOf = (part: string) => part.slice(part.lastIndexOf('.') + 1).toLowerCase();

/** Made once for each version of a picture's part; nothing for a kind that can't be shown. */
export function pictureDataUri(source: OfficePackage, part: string): string | undefined {
  const version = source.partVersion(part);
  return version && encoded(version, source, part);
}

const encoded = remembered((_version: object, source: OfficePackage, part: string): string | undefined => {
  const bytes = source.partPeek(part);
  const extension = extensionOf(part);
  const svg = metafiles.has(extension) ? metafileSvg(bytes) : undefined;
  const type = types[extension];
  if (!svg && !type) return undefined;
  return svg
    ? `data:application/x-kestro-emf+svg;base64,${toBase64(new TextEncoder().encode(svg))}`
    : `data:image/${type};base64,${toBase64(bytes)}`;
});
