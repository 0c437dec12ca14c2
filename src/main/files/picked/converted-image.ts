// Turns pictures that pages can't decode, such as those of phones, scanners and older drawing programs, into ones that
// they can.
import { readBytes } from '#main/files/stores/read-bytes.ts';
import { lowerExtension } from './file-types.ts';

/** Whether a page needs the picture converted. */
export const needsConversion = (path: string): boolean =>
  /^\.(?:heic|heif|tiff?|[ew]mf)$/.test(lowerExtension(path));

/** Null for a file that isn't such a picture or can't be read. */
export async function convertedImage(filePath: string): Promise<Uint8Array | null> {
  try {
    const bytes = await readBytes(filePath);
    const { isPhonePhoto, phonePhotoAsJpeg } = await import('#render/pictures/phone-photo.ts');
    if (isPhonePhoto(bytes)) return await phonePhotoAsJpeg(bytes);
    const { default: sharp } = await import('sharp');
    if (/^\.[ew]mf$/.test(lowerExtension(filePath))) {
      const { metafileSvg } = await import('#painting/metafiles/convert.ts');
      const svg = metafileSvg(bytes);
      // Its lines stay sharp at twice the usual size of pixels.
      return svg ? new Uint8Array(await sharp(Buffer.from(svg), { density: 144 }).png().toBuffer()) : null;
    }
    return new Uint8Array(await sharp(bytes).rotate().png().toBuffer());
  } catch {
    return null;
  }
}
