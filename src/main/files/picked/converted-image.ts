// Turns pictures that pages can't decode, such as those of phones and scanners, into PNG.
import { readBytes } from '#main/files/stores/read-bytes.ts';
import { lowerExtension } from './file-types.ts';

/** Whether a page needs the picture converted. */
export const needsConversion = (path: string): boolean => /^\.(heic|heif|tiff?)$/.test(lowerExtension(path));

/** Null for a file that isn't such a picture or can't be read. */
export async function convertedImage(filePath: string): Promise<Uint8Array | null> {
  try {
    const bytes = await readBytes(filePath);
    if (/^\.hei[cf]$/.test(lowerExtension(filePath))) {
      const { default: convert } = await import('heic-convert');
      return new Uint8Array(await convert({ buffer: bytes, format: 'PNG' }));
    }
    const { default: sharp } = await import('sharp');
    return new Uint8Array(await sharp(bytes).rotate().png().toBuffer());
  } catch {
    return null;
  }
}
