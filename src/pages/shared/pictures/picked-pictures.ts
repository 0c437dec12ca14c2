// Pictures that a person picks, pastes or drops, as documents can hold them.
import { kestro } from '#bridge/kestro.ts';
import { isCutPng } from '#painting/pictures/cut-picture.ts';
import { readMetafileSize } from '#painting/pictures/metafile-size.ts';
import { readImageDpi } from '#painting/pictures/picture-headers.ts';
import type { PictureSize } from '#painting/pictures/picture-size.ts';
import { pictureTileImageSize } from '#painting/pictures/picture-tiles.ts';
import { IPC } from '#shared/channels.ts';
import { UserFacingError } from '#types/errors.ts';
import { tr } from '#types/tr.ts';
import { uprightPhoto } from './upright-photo.ts';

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

/** Asks for a picture file and reads it as all programs show it; nothing when the person thinks better of it. */
export async function pickPictureFile(): Promise<Blob | undefined> {
  const [chosen] = await kestro().request(IPC.choosePictures, { several: false });
  return chosen && commonPicture(await chosenFile(chosen));
}

/** The same, as documents can hold it. */
export async function pickPicture(): Promise<PickedPicture | undefined> {
  const file = await pickPictureFile();
  return file && newPicture(file);
}

/** Asks for several picture files, and goes on with them as `putReadable` does. */
export async function pickPictures<Picture>(
  read: (file: Blob) => Promise<Picture>,
  put: (pictures: readonly Picture[]) => unknown,
): Promise<void> {
  const chosen = await kestro().request(IPC.choosePictures, { several: true });
  await putReadable(chosen, async each => read(await chosenFile(each)), put);
}

/** Hands on what can be read of several files. Afterwards it fails with what is wrong with the others. */
export async function putReadable<File, Picture>(
  files: readonly File[],
  read: (file: File) => Promise<Picture>,
  put: (pictures: readonly Picture[]) => unknown,
): Promise<void> {
  const pictures: Picture[] = [];
  const problems: string[] = [];
  for (const file of files) {
    try {
      pictures.push(await read(file));
    } catch (error) {
      if (!(error instanceof UserFacingError)) throw error;
      problems.push(error.message);
    }
  }
  if (pictures.length > 0) await put(pictures);
  if (problems.length > 0) throw new UserFacingError(problems.join('\n'));
}

/**
 * The pictures that letters name, by the names that they have there, once the person agrees; those that can't be read are
 * left out.
 */
export async function namedPictures(
  docId: string,
  targets: readonly string[],
): Promise<ReadonlyMap<string, PickedPicture>> {
  const found = await kestro().request(IPC.namedPictures, { docId, targets });
  const pictures = new Map<string, PickedPicture>();
  for (const [at, file] of found.entries()) {
    if (!file) continue;
    try {
      pictures.set(targets[at]!, await newPicture(await commonPicture(await chosenFile(file))));
    } catch (error) {
      if (!(error instanceof UserFacingError)) throw error;
    }
  }
  return pictures;
}

async function chosenFile({
  ticket,
  name,
}: {
  readonly ticket: string;
  readonly name: string;
}): Promise<Blob> {
  const file = (await kestro().request(IPC.readPickedPicture, { ticket })) ?? { error: 'failed' };
  if ('error' in file) throw new UserFacingError(problems[file.error](name));
  return new File([file.bytes as Uint8Array<ArrayBuffer>], name, { type: file.type });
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
export const commonPicture = async (picture: Blob): Promise<Blob> => (await readPicture(picture)).picture;

interface ReadPicture {
  /** Of a kind that all programs show. */
  readonly picture: Blob;
  /** Metafiles have none. */
  readonly image?: HTMLImageElement | undefined;
}

async function readPicture(given: Blob): Promise<ReadPicture> {
  if (given.type === 'image/png' && isCutPng(new Uint8Array(await given.arrayBuffer()))) throw cut(given);
  const isStored = storedTypes.includes(given.type);
  const image = await shownImage(given);
  if (image && isStored) return { picture: await uprightPhoto(given, image), image };
  if (image) return { picture: await asPng(image, pixelsOf(image)), image };
  const bytes = new Uint8Array(await given.arrayBuffer());
  if (isStored && readMetafileSize(bytes)) return { picture: given };
  const converted = await kestro().request(IPC.drawablePicture, bytes);
  if (!converted) throw unreadable(given);
  const picture = new Blob([converted.bytes as Uint8Array<ArrayBuffer>], { type: converted.mime });
  return { picture, image: await shownImage(picture) };
}

const unreadable = (picture: Blob) =>
  new UserFacingError(
    picture instanceof File
      ? tr('“{name}” can’t be shown, so it wasn’t inserted. Save it as PNG first.', { name: picture.name })
      : tr('This picture can’t be shown, so it wasn’t inserted. Save it as PNG first.'),
  );

const cut = (picture: Blob) =>
  new UserFacingError(
    picture instanceof File
      ? tr('A part of “{name}” is missing, so it wasn’t inserted. Get the file anew.', { name: picture.name })
      : tr('A part of this picture is missing, so it wasn’t inserted. Get it anew.'),
  );

/**
 * As large as the picture says, unless a size in pixels is given; `'pixels'` is the size that browsers show, who don't ask
 * for its resolution. A kind that other programs may not know becomes one that they do.
 */
export async function newPicture(given: Blob, size?: PictureSize | 'pixels'): Promise<PickedPicture> {
  const { picture, image } = await readPicture(given);
  const bytes = new Uint8Array(await picture.arrayBuffer());
  const pixels = image ? pixelsOf(image) : readMetafileSize(bytes);
  if (!pixels) throw unreadable(given);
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
    const [across, down] = ['width', 'height'].map(name => Number(image.getAttribute(name)) * 0.75);
    const width = across || (down ? (read.width * down) / read.height : read.width);
    return { ...read, width, height: down || (read.height * width) / read.width };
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
