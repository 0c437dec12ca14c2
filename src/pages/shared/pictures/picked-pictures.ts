// Pictures that a person picks, pastes or drops, as documents can hold them.
import { kestro } from '#bridge/kestro.ts';
import { readMetafileSize } from '#painting/pictures/metafile-size.ts';
import { readImageDpi } from '#painting/pictures/picture-headers.ts';
import type { PictureSize } from '#painting/pictures/picture-size.ts';
import { pictureTileImageSize } from '#painting/pictures/picture-tiles.ts';
import { IPC } from '#shared/channels.ts';
import { UserFacingError } from '#types/errors.ts';
import { tr } from '#types/tr.ts';

export interface PickedPicture {
  readonly bytes: Uint8Array;
  /** Of a kind that all programs show. */
  readonly type: string;
  /** Its own size in points. */
  readonly width: number;
  readonly height: number;
  /** The drawing that the picture was made from, for programs that show it sharp in any size. */
  readonly vector?: Uint8Array;
}

const drawing = 'image/svg+xml';
/** Kinds that documents hold as they are. */
const storedTypes = [
  drawing,
  ...['png', 'jpeg', 'gif', 'bmp', 'x-emf', 'x-wmf'].map(kind => `image/${kind}`),
];

/** Asks for picture files and reads them as all programs show them; none when the person thinks better of it. */
export async function pickPictureFiles(several: boolean): Promise<readonly Blob[]> {
  const chosen = await kestro().request(IPC.choosePictures, { several });
  const files: Blob[] = [];
  for (const { ticket, name } of chosen) {
    const file = await kestro().request(IPC.readPickedPicture, { ticket });
    if (!file) continue;
    if ('error' in file) throw new UserFacingError(problems[file.error](name));
    const picture = new Blob([file.bytes as Uint8Array<ArrayBuffer>], { type: file.type });
    files.push(await commonPicture(picture));
  }
  return files;
}

/** The same, as documents can hold them. */
export async function pickPictures(several: boolean): Promise<readonly PickedPicture[]> {
  const pictures: PickedPicture[] = [];
  for (const file of await pickPictureFiles(several)) pictures.push(await newPicture(file));
  return pictures;
}

const problems = {
  unsupported: (name: string) => tr('“{name}” isn’t a picture that can be inserted.', { name }),
  tooLarge: (name: string) => tr('“{name}” is too large to be inserted.', { name }),
  failed: (name: string) => tr('“{name}” can’t be read. Check that it is still there.', { name }),
};

/** Pixels of drawings for each of the screen's, so that they print well where only pixels are understood. */
const vectorDetail = 3;

/**
 * The same picture as all programs show it: a photo of a phone becomes JPEG, a scan or a kind of the internet PNG. Fails,
 * with words for the person, when nobody here can read it.
 */
export async function commonPicture(picture: Blob): Promise<Blob> {
  if (storedTypes.includes(picture.type)) return picture;
  const shown = await shownImage(picture);
  if (shown) return asPng(shown, pixelsOf(shown));
  const bytes = new Uint8Array(await picture.arrayBuffer());
  const converted = await kestro().request(IPC.drawablePicture, bytes);
  if (!converted) throw unreadable();
  return new Blob([converted.bytes as Uint8Array<ArrayBuffer>], { type: converted.mime });
}

const unreadable = () =>
  new UserFacingError(tr('This picture can’t be shown, so it wasn’t inserted. Save it as PNG first.'));

/**
 * As large as the picture says, unless a size in pixels is given; `'pixels'` is the size that browsers show, who don't ask
 * for its resolution. A kind that other programs may not know becomes one that they do.
 */
export async function newPicture(given: Blob, size?: PictureSize | 'pixels'): Promise<PickedPicture> {
  const picture = await commonPicture(given);
  const image = await shownImage(picture);
  const bytes = new Uint8Array(await picture.arrayBuffer());
  const pixels = image ? pixelsOf(image) : readMetafileSize(bytes);
  if (!pixels) throw unreadable();
  const { width, height } = size === 'pixels' ? pixels : (size ?? (await statedSize(given, pixels)));
  const own = { bytes, type: picture.type, width: width * 0.75, height: height * 0.75 };
  if (!image || picture.type !== drawing) return own;
  const drawn = await asPng(image, { width: width * vectorDetail, height: height * vectorDetail });
  return { ...own, bytes: new Uint8Array(await drawn.arrayBuffer()), type: drawn.type, vector: bytes };
}

/** A picture that HTML holds itself, as large as it is shown there; nothing for one that can't be shown. */
export async function pictureInHtml(image: HTMLImageElement): Promise<PickedPicture | undefined> {
  if (!image.src.startsWith('data:')) return undefined;
  try {
    const read = await newPicture(await (await fetch(image.src)).blob(), 'pixels');
    const width = Number(image.getAttribute('width')) * 0.75 || read.width;
    return { ...read, width, height: (read.height * width) / read.width };
  } catch {
    return undefined;
  }
}

/** As large as the picture says, in pixels of 1/96 inch; nothing for kinds that the browser can't show. */
export async function ownSizeOf(picture: Blob): Promise<PictureSize | undefined> {
  const image = await shownImage(picture);
  return image && (await statedSize(picture, pixelsOf(image)));
}

/** Nothing for kinds that the browser doesn't know, and for damaged ones. */
async function shownImage(picture: Blob): Promise<HTMLImageElement | undefined> {
  const address = URL.createObjectURL(picture);
  const image = new Image();
  image.src = address;
  try {
    await image.decode();
    return image;
  } catch {
    return undefined;
  } finally {
    URL.revokeObjectURL(address);
  }
}

/** Drawings may have no size of their own. */
const pixelsOf = ({ naturalWidth, naturalHeight }: HTMLImageElement): PictureSize => ({
  width: naturalWidth || 300,
  height: naturalHeight || 300,
});

/** Enough to find a photo's resolution, also behind what the camera has to say. */
const headerBytes = 128 * 1024;

async function statedSize(picture: Blob, pixels: PictureSize): Promise<PictureSize> {
  const header = await picture.slice(0, headerBytes).arrayBuffer();
  return pictureTileImageSize(pixels, readImageDpi(new Uint8Array(header)));
}

async function asPng(image: HTMLImageElement, { width, height }: PictureSize): Promise<Blob> {
  const canvas = new OffscreenCanvas(width, height);
  canvas.getContext('2d')!.drawImage(image, 0, 0, width, height);
  return canvas.convertToBlob({ type: 'image/png' });
}
