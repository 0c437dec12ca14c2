// Decodes the pictures of scenes in a page.
import { kestro } from '#bridge/kestro.ts';
import { ConvertedPictures } from '#painting/pictures/converted-pictures.ts';
import { detectImageExtension, readRawImageDimensions } from '#pptx/stored/media/picture-size.ts';
import { IPC } from '#shared/channels.ts';

const converted = new ConvertedPictures(
  async bytes => (await kestro().request(IPC.pictureAsPng, bytes)) ?? undefined,
);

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

/** Reduced once, however often they are shown. */
const known = new Map<string, Promise<HTMLImageElement>>();
const mostKnown = 48;

function reduced(source: string): Promise<HTMLImageElement> {
  const key = pictureKey(source);
  const image = known.get(key) ?? reduce(source);
  // The one asked for last is forgotten last.
  known.delete(key);
  known.set(key, image);
  if (known.size > mostKnown) known.delete(known.keys().next().value!);
  return image;
}

async function reduce(source: string): Promise<HTMLImageElement> {
  const file = await (await fetch(source)).blob();
  const bytes = new Uint8Array(await file.arrayBuffer());
  const small = await kestro().request(IPC.reducedPicture, { bytes, mime: file.type, points: shownPoints() });
  if (!small) throw new Error('The picture is damaged or too large');
  const address = URL.createObjectURL(
    new Blob([small.bytes as Uint8Array<ArrayBuffer>], { type: small.mime }),
  );
  return decoded(address).finally(() => URL.revokeObjectURL(address));
}
