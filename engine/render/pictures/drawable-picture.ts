// Pictures of documents in a form that pages and canvases can draw.
import sharp, { type Sharp } from 'sharp';
import { metafileSvg } from '#painting/metafiles/convert.ts';
import { isJpegXr, jpegXrPixels } from './jpeg-xr/jpeg-xr.ts';
import { isPhonePhoto, phonePhotoAsJpeg } from './phone-photo.ts';
import { maxPixels, type PictureBytes } from './reduced-picture.ts';

/** What browsers draw as it is. */
const drawable = new Set([
  'image/png',
  'image/jpeg',
  'image/gif',
  'image/bmp',
  'image/webp',
  'image/avif',
  'image/svg+xml',
  'image/x-icon',
]);

/** Whether the picture has to be converted before a page can draw it. */
export const needsConversion = ({ mime }: PictureBytes): boolean => !drawable.has(mime);

/**
 * The picture as it is, or as PNG where browsers don't know its format; photos become JPEG. Nothing for one that nobody
 * here can read.
 */
export async function drawablePicture(picture: PictureBytes): Promise<PictureBytes | undefined> {
  const { bytes, mime } = picture;
  if (!needsConversion(picture)) return picture;
  if (/^image\/x-[ew]m[fz]$/.test(mime)) return metafile(bytes);
  try {
    if (isPhonePhoto(bytes)) return { bytes: await phonePhotoAsJpeg(bytes), mime: 'image/jpeg' };
    const source = isJpegXr(bytes)
      ? await decodedJpegXr(bytes)
      : sharp(bytes, { limitInputPixels: maxPixels });
    return { bytes: new Uint8Array(await source.png().toBuffer()), mime: 'image/png' };
  } catch {
    return undefined;
  }
}

async function decodedJpegXr(bytes: Uint8Array): Promise<Sharp> {
  const { data, width, height } = await jpegXrPixels(bytes);
  return sharp(data, { raw: { width, height, channels: 4 } });
}

function metafile(bytes: Uint8Array): PictureBytes | undefined {
  const svg = metafileSvg(bytes);
  return svg === undefined ? undefined : { bytes: new TextEncoder().encode(svg), mime: 'image/svg+xml' };
}
