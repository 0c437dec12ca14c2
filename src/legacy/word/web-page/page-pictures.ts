// The pictures that a page brings along: within its own text, or beside it in its archive.
import { fromBase64 } from '#core/bytes/base64.ts';
import { type ArchivePart, fileNameAt } from '#legacy/shared/web-archive.ts';
import { readImagePixelSize } from '#painting/pictures/picture-headers.ts';
import { dataUrlImage } from '#pptx/generate/css/declarations.ts';
import type { PictureAt } from './page-content.ts';
import { pointsPerPixel } from './page-look.ts';

/**
 * Pictures of other types are refused and then counted as lost by the reader.
 */
const readable = /^image\/(?:png|jpeg|gif|bmp)\b/i;

/**
 * A part of the archive goes before data in the address itself. Type, bytes and a pixel size other
 * than 0 are all needed, as the reader divides by the width. The size is in points: a picture of
 * 40 pixels is 30 wide.
 */
export function picturesOf(archive: readonly ArchivePart[]): PictureAt {
  return address => {
    const part = partAt(archive, address);
    const own = dataUrlImage(address);
    const bytes = part?.bytes ?? (own && fromBase64(own.imageBase64));
    // Keeps the bare type without any parameters behind it, and writes "image/jpg" as
    // "image/jpeg".
    const type = readable.exec((part?.type ?? own?.imageContentType ?? '').replace('/jpg', '/jpeg'))?.[0];
    const size = bytes && readImagePixelSize(bytes);
    if (!bytes || !type || !size?.width || !size.height) return undefined;
    const [width, height] = [size.width * pointsPerPixel, size.height * pointsPerPixel];
    return { bytes, type: type.toLowerCase(), width, height };
  };
}

/** Addresses often leave out the folder in which the archive has its parts. */
function partAt(archive: readonly ArchivePart[], address: string): ArchivePart | undefined {
  // An empty address would otherwise match a part whose location is empty.
  if (address === '' || address.startsWith('data:')) return undefined;
  // Such an address names a part by its id, not by its place.
  if (/^cid:/i.test(address)) return archive.find(({ id }) => id === address.slice(4));
  return (
    archive.find(({ location }) => location === address) ??
    archive.find(({ location }) => location !== '' && fileNameAt(location) === fileNameAt(address))
  );
}
