// Pictures made anew from their pixels: smaller ones, ones without their background, and ones with artistic effects.
import { toBase64 } from '#core/bytes/base64.ts';
import type { RelativeRect } from '#drawing/model/paint.ts';
import { encodeSmallPng } from '#painting/metafiles/png.ts';
import { type ArtisticEffect, withEffect } from './artistic/effects.ts';
import { decodePicture } from './decode-picture.ts';

/** Drawings have none, and scans are of kinds that browsers don't know. */
export const hasOwnPixels = ({ type }: Blob): boolean => /^image\/(?:png|jpeg|bmp|gif|webp)$/.test(type);

export interface ReworkedPicture {
  readonly blob: Blob;
  readonly width: number;
  readonly height: number;
}

interface DrawnPicture {
  readonly canvas: OffscreenCanvas;
  readonly context: OffscreenCanvasRenderingContext2D;
  readonly width: number;
  readonly height: number;
}

const whole: RelativeRect = { left: 0, top: 0, right: 0, bottom: 0 };

/** What browsers know comes with all its pixels, drawings and scans as they are shown. */
async function decoded(picture: Blob): Promise<HTMLImageElement> {
  if (!hasOwnPixels(picture)) {
    const bytes = new Uint8Array(await picture.arrayBuffer());
    return decodePicture(`data:${picture.type};base64,${toBase64(bytes)}`);
  }
  const address = URL.createObjectURL(picture);
  try {
    const image = new Image();
    image.src = address;
    await image.decode();
    return image;
  } finally {
    URL.revokeObjectURL(address);
  }
}

async function drawn(
  picture: Blob,
  size: (width: number, height: number) => readonly [number, number],
  part: RelativeRect = whole,
): Promise<DrawnPicture> {
  const image = await decoded(picture);
  const { left, top, right, bottom } = part;
  const x = Math.round(image.naturalWidth * Math.max(left, 0));
  const y = Math.round(image.naturalHeight * Math.max(top, 0));
  const across = Math.max(1, Math.round(image.naturalWidth * (1 - Math.max(right, 0))) - x);
  const down = Math.max(1, Math.round(image.naturalHeight * (1 - Math.max(bottom, 0))) - y);
  const [width, height] = size(across, down);
  const canvas = new OffscreenCanvas(width, height);
  const context = canvas.getContext('2d', { willReadFrequently: true })!;
  context.imageSmoothingQuality = 'high';
  context.drawImage(image, x, y, across, down, 0, 0, width, height);
  return { canvas, context, width, height };
}

/**
 * The picture with no more pixels than that many across, without what is cut away from it; nothing where it wouldn't
 * become smaller. Photographs stay photographs, and what is see-through stays so.
 */
export async function compressed(
  picture: Blob,
  most: number,
  cut?: RelativeRect,
): Promise<ReworkedPicture | undefined> {
  let share = 1;
  const scaled = await drawn(
    picture,
    (across, down) => {
      share = Math.min(1, most / across);
      return [Math.max(1, Math.round(across * share)), Math.max(1, Math.round(down * share))];
    },
    cut,
  );
  const made = await writtenAs(picture.type, scaled);
  // Each time a photo is written again it loses a little, which has to be worth it.
  if (made.blob.size < picture.size * (share < 1 || cut ? 1 : 0.8)) return made;
  return cut && cutSmaller(picture, cut, scaled, made);
}

/** What is cut away goes in any case, in the smallest of all forms if none is smaller than the picture was. */
async function cutSmaller(
  picture: Blob,
  cut: RelativeRect,
  scaled: DrawnPicture,
  made: ReworkedPicture,
): Promise<ReworkedPicture> {
  const tried = [made];
  // Flat colors take less room than the soft edges that fewer pixels bring.
  const ways = [
    async () => writtenAs(picture.type, await drawn(picture, (across, down) => [across, down], cut)),
    ...(isOpaque(scaled) ? [photoQuality, 0.7, 0.5] : []).map(quality => () => asPhoto(scaled, quality)),
  ];
  for (const way of ways) {
    const next = await way();
    if (next.blob.size < picture.size) return next;
    tried.push(next);
  }
  return tried.reduce((least, each) => (each.blob.size < least.blob.size ? each : least));
}

const photoQuality = 0.85;

async function writtenAs(type: string, picture: DrawnPicture): Promise<ReworkedPicture> {
  const isWhole = isOpaque(picture);
  if (isWhole && type === 'image/jpeg') return asPhoto(picture, photoQuality);
  const exact = await exactly(picture);
  const photo = isWhole ? await asPhoto(picture, photoQuality) : undefined;
  // Only what was photographed gets that much smaller: text and drawings stay sharp.
  return photo && photo.blob.size * 4 <= exact.blob.size ? photo : exact;
}

async function asPhoto({ canvas, width, height }: DrawnPicture, quality: number): Promise<ReworkedPicture> {
  return { blob: await canvas.convertToBlob({ type: 'image/jpeg', quality }), width, height };
}

/** Browsers write all pixels as see-through ones, which takes more room than they had. */
async function exactly({ context, width, height }: DrawnPicture): Promise<ReworkedPicture> {
  const rgba = new Uint8Array(context.getImageData(0, 0, width, height).data.buffer);
  const bytes = await encodeSmallPng({ rgba, width, height }, deflated);
  return { blob: new Blob([bytes as Uint8Array<ArrayBuffer>], { type: 'image/png' }), width, height };
}

async function deflated(bytes: Uint8Array): Promise<Uint8Array> {
  const stream = new Blob([bytes as Uint8Array<ArrayBuffer>]).stream();
  const packed = new Response(stream.pipeThrough(new CompressionStream('deflate')));
  return new Uint8Array(await packed.arrayBuffer());
}

const isOpaque = ({ context, width, height }: DrawnPicture): boolean =>
  !hasHoles(context.getImageData(0, 0, width, height).data);

function hasHoles(pixels: Uint8ClampedArray): boolean {
  for (let at = 3; at < pixels.length; at += 4) if (pixels[at]! < 255) return true;
  return false;
}

/** The picture with all its pixels, in a form that every program shows. */
export async function redrawn(picture: Blob): Promise<ReworkedPicture> {
  const { canvas, width, height } = await drawn(picture, (across, down) => [across, down]);
  return { blob: await canvas.convertToBlob({ type: 'image/png' }), width, height };
}

/**
 * The picture without what its edges show: from there on, all neighbors of about the same color become see-through.
 * `tolerance` is how far colors may differ, from 0 to 1.
 */
export async function withoutBackground(picture: Blob, tolerance: number): Promise<ReworkedPicture> {
  const { canvas, context, width, height } = await drawn(picture, (across, down) => [across, down]);
  const image = context.getImageData(0, 0, width, height);
  clearFromEdges(image.data, width, height, tolerance);
  context.putImageData(image, 0, 0);
  return { blob: await canvas.convertToBlob({ type: 'image/png' }), width, height };
}

/** Effects are worked out at no more pixels than that across or down; more would take seconds. */
const mostForEffects = 1600;

export async function withArtisticEffect(picture: Blob, effect: ArtisticEffect): Promise<ReworkedPicture> {
  const { canvas, context, width, height } = await drawn(picture, (across, down) => {
    const share = Math.min(1, mostForEffects / Math.max(across, down));
    return [Math.max(1, Math.round(across * share)), Math.max(1, Math.round(down * share))];
  });
  const { data } = context.getImageData(0, 0, width, height);
  const result = new Uint8ClampedArray(withEffect({ data, width, height }, effect));
  context.putImageData(new ImageData(result, width, height), 0, 0);
  const type = picture.type === 'image/jpeg' ? 'image/jpeg' : 'image/png';
  return { blob: await canvas.convertToBlob({ type, quality: 0.9 }), width, height };
}

/** Each pixel is held against the color of the edge from which it is reached, so that slow changes don't add up. */
export function clearFromEdges(
  pixels: Uint8ClampedArray,
  width: number,
  height: number,
  tolerance: number,
): void {
  const most = (tolerance * 255) ** 2 * 3;
  const seen = new Uint8Array(width * height);
  const begins = new Uint32Array(width * height);
  const queue = new Uint32Array(width * height);
  let end = 0;
  const reach = (pixel: number, from: number) => {
    if (seen[pixel]) return;
    const [a, b] = [pixel * 4, from * 4];
    const distance =
      (pixels[a]! - pixels[b]!) ** 2 +
      (pixels[a + 1]! - pixels[b + 1]!) ** 2 +
      (pixels[a + 2]! - pixels[b + 2]!) ** 2;
    if (distance > most) return;
    seen[pixel] = 1;
    begins[pixel] = from;
    queue[end++] = pixel;
  };
  for (let x = 0; x < width; x++) for (const y of [0, height - 1]) reach(y * width + x, y * width + x);
  for (let y = 0; y < height; y++) for (const x of [0, width - 1]) reach(y * width + x, y * width + x);
  for (let next = 0; next < end; next++) {
    const pixel = queue[next]!;
    const x = pixel % width;
    const from = begins[pixel]!;
    if (x > 0) reach(pixel - 1, from);
    if (x < width - 1) reach(pixel + 1, from);
    if (pixel >= width) reach(pixel - width, from);
    if (pixel < width * (height - 1)) reach(pixel + width, from);
  }
  for (let pixel = 0; pixel < seen.length; pixel++) if (seen[pixel]) pixels[pixel * 4 + 3] = 0;
}
