// Pictures as services of models take them. One that is refused would stay in the talk, and end it for good.
import type { Metadata } from 'sharp';

export interface ModelPicture {
  /** Base64. */
  readonly data: string;
  readonly mediaType: string;
}

const taken: ReadonlySet<string> = new Set(['png', 'jpeg', 'gif', 'webp']);
const mostBytes = 3 * 1024 ** 2;
/** Models see no more of larger ones. */
const longestSide = 2000;

const fits = ({ format, width, height, orientation = 1 }: Metadata) =>
  taken.has(format) && Math.max(width, height) <= longestSide && orientation === 1;

/** Smaller and upright where it has to be. Nothing for what is no picture, or a damaged one. */
export async function pictureForModel(bytes: Uint8Array): Promise<ModelPicture | undefined> {
  try {
    const { default: sharp } = await import('sharp');
    const picture = sharp(bytes);
    const metadata = await picture.metadata();
    if (bytes.length <= mostBytes && fits(metadata))
      return { data: Buffer.from(bytes).toString('base64'), mediaType: `image/${metadata.format}` };
    const size = {
      width: longestSide,
      height: longestSide,
      fit: 'inside',
      withoutEnlargement: true,
    } as const;
    const smaller = await picture.rotate().resize(size).webp({ quality: 85 }).toBuffer();
    return { data: smaller.toString('base64'), mediaType: 'image/webp' };
  } catch {
    return undefined;
  }
}

/** A drawn page or slide. Every later request carries it again: one full of photos goes as a tenth of its size. */
export async function drawingForModel(png: Uint8Array): Promise<ModelPicture> {
  const { default: sharp } = await import('sharp');
  const jpeg = await sharp(png).flatten({ background: 'white' }).jpeg({ quality: 85 }).toBuffer();
  const isSmaller = jpeg.length < png.length / 2;
  return {
    data: Buffer.from(isSmaller ? jpeg : png).toString('base64'),
    mediaType: isSmaller ? 'image/jpeg' : 'image/png',
  };
}
