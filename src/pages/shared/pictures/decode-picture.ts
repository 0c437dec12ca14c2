// Decodes the pictures of scenes in a page.
import { kestro } from '#bridge/kestro.ts';
import { checkedImageSource } from '#painting/painter/image-sources.ts';
import { ConvertedPictures, needsConversion } from '#painting/pictures/converted-pictures.ts';
import { pictureUri, type StoredPicture, storedPicture } from '#painting/pictures/named-pictures.ts';
import {
  detectImageExtension,
  isLargerThan,
  readRawImageDimensions,
} from '#pptx/stored/media/picture-size.ts';
import { IPC } from '#shared/channels.ts';

const converted = new ConvertedPictures(bytes => kestro().request(IPC.drawablePicture, bytes));

/** Takes everything that a scene may show, also drawings and scans. Rejects for a damaged picture. */
export async function decodePicture(uri: string): Promise<HTMLImageElement> {
  const source = await converted.decodable(uri);
  return isLarge(source) ? reduced(source) : decoded(source);
}

/** As many points as a picture can show on this screen: it fills it, and is cropped or enlarged a little. */
export const shownPoints = (): number =>
  Math.max(4_000_000, Math.round(screen.width * screen.height * devicePixelRatio ** 2));

async function decoded(source: string): Promise<HTMLImageElement> {
  const image = new Image();
  image.src = source;
  await image.decode();
  return image;
}

/** Where the size of a picture stands, but for photos with much told before it. */
const headLength = 2 ** 18;

function isLarge(source: string): boolean {
  const head = source.slice(source.indexOf(',') + 1, headLength);
  const bytes = Uint8Array.from(atob(head.slice(0, head.length - (head.length % 4))), unit =>
    unit.charCodeAt(0),
  );
  const size = readRawImageDimensions(bytes, detectImageExtension(bytes) ?? '');
  if (!size) return source.length > headLength && !source.startsWith('data:image/svg');
  return size.width * size.height > shownPoints();
}

/** Short for a picture's data URI. The head tells the colors of drawings that are alike otherwise. */
export function pictureKey(uri: string): string {
  const middle = uri.length >> 1;
  return [uri.length, uri.slice(0, 1500), uri.slice(middle, middle + 60), uri.slice(-60)].join(' ');
}

/** A photo of a document, by its name or data URI. */
export function decodeNamed(name: string): Promise<HTMLImageElement> {
  const photo = storedPicture(name);
  return photo && !needsConversion(`data:${photo.mime};base64,`)
    ? kept(name, () => decodeStored(photo))
    : decodePicture(checkedImageSource(pictureUri(name)).uri);
}

/**
 * A photo goes as it is stored to whoever decodes it: as text it would take several times the memory, and the page's
 * time.
 */
export async function decodeStored(photo: StoredPicture): Promise<HTMLImageElement> {
  const { mime } = photo;
  const points = shownPoints();
  if ('address' in photo) return decodedFile(await kestro().request(IPC.heldPicture, { ...photo, points }));
  const { bytes } = photo;
  return isLargerThan(points, bytes) ? reduce(bytes, mime) : decodedFile(photo);
}

/** Reduced once, however often they are shown. */
const reducedPictures = new Map<string, Promise<HTMLImageElement>>();
const mostKnown = 48;

async function reduced(source: string): Promise<HTMLImageElement> {
  return kept(pictureKey(source), async () => {
    const file = await (await fetch(source)).blob();
    return reduce(new Uint8Array(await file.arrayBuffer()), file.type);
  });
}

function kept(key: string, decode: () => Promise<HTMLImageElement>): Promise<HTMLImageElement> {
  const image = reducedPictures.get(key) ?? decode();
  // The one asked for last is forgotten last.
  reducedPictures.delete(key);
  reducedPictures.set(key, image);
  if (reducedPictures.size > mostKnown) reducedPictures.delete(reducedPictures.keys().next().value!);
  return image;
}

const reduce = async (bytes: Uint8Array, mime: string) =>
  decodedFile(await kestro().request(IPC.reducedPicture, { bytes, mime, points: shownPoints() }));

async function decodedFile(
  file: { readonly bytes: Uint8Array; readonly mime: string } | null,
): Promise<HTMLImageElement> {
  if (!file) throw new Error('The picture is damaged or too large');
  const address = URL.createObjectURL(new Blob([file.bytes as Uint8Array<ArrayBuffer>], { type: file.mime }));
  return decoded(address).finally(() => URL.revokeObjectURL(address));
}
