// Photos that a camera stored lying on their side, with a mark that only some programs follow.
import sharp from 'sharp';
import { jpegOrientation } from '#painting/pictures/jpeg-header.ts';

/** The photo stored as it is to be seen; any other file as it is. */
export async function uprightPhoto(file: Uint8Array): Promise<Uint8Array> {
  if (jpegOrientation(file) === 1) return file;
  // Without a turn of its own, the one that the photo asks for.
  return sharp(file).rotate().jpeg({ quality: 95 }).toBuffer();
}
