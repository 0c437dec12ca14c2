// Large pictures made as small as a screen shows them. Decoded at full size, a few of them would hold up a window for
// minutes, and take gigabytes; here they pass by in strips, beside the thread that asks.
import sharp from 'sharp';

export interface PictureBytes {
  readonly bytes: Uint8Array;
  readonly mime: string;
}

/** No picture holds more points than a very large poster. */
export const maxPixels = 268_435_456;

/** Hardly any picture is asked for twice: what was decoded needn't be kept. */
sharp.cache(false);

/** One at a time: each takes all cores that there are. */
let last: Promise<unknown> = Promise.resolve();

/**
 * The picture with at most about that many points; the given one where it has few more. Drawings stay as they are.
 * Nothing for one that can't be read, or is too large for anybody.
 */
export async function reducedPicture(
  picture: PictureBytes,
  points: number,
): Promise<PictureBytes | undefined> {
  if (/svg|icon|gif/.test(picture.mime)) return picture;
  if (picture.mime === 'image/bmp') return bitmapPoints(picture.bytes) > maxPixels ? undefined : picture;
  const reduced = last.then(() => reduce(picture, points)).catch(() => undefined);
  last = reduced;
  return reduced;
}

/** Bitmaps are for the browser alone to read: only their size is looked at. */
function bitmapPoints(bytes: Uint8Array): number {
  if (bytes.length < 26) return 0;
  const head = new DataView(bytes.buffer, bytes.byteOffset);
  return Math.abs(head.getInt32(18, true) * head.getInt32(22, true));
}

async function reduce(picture: PictureBytes, points: number): Promise<PictureBytes | undefined> {
  const source = sharp(picture.bytes, { limitInputPixels: maxPixels, sequentialRead: true });
  const { width, height, format } = await source.metadata();
  const scale = Math.sqrt(points / (width * height));
  if (scale > 0.8) return picture;
  const size = {
    width: Math.max(1, Math.round(width * scale)),
    height: Math.max(1, Math.round(height * scale)),
  };
  // Colors and the way up are told beside the points.
  const small = source.resize({ ...size, fit: 'fill' }).withMetadata();
  const isPhoto = format === 'jpeg';
  const bytes = await (isPhoto ? small.jpeg({ quality: 90 }) : small.png({ compressionLevel: 1 })).toBuffer();
  return { bytes: new Uint8Array(bytes), mime: isPhoto ? 'image/jpeg' : 'image/png' };
}
