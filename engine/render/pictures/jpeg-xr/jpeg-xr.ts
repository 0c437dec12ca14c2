// JPEG XR pictures, which neither browsers nor canvases decode. Programs keep the originals of reworked pictures so.
import { jpegXrFields } from '#painting/pictures/tiff-header.ts';
import { decodedOnThread } from '#render/pictures/decode-on-thread.ts';
import type { Pixels } from './decode-pixels.ts';

/** More than cameras have; each may take 16 bytes, twice. */
const mostPoints = 50_000_000;

export const isJpegXr = (bytes: Uint8Array): boolean => jpegXrFields(bytes) !== undefined;

/** Decoded beside the thread that asks. Fails for a damaged picture, and for one that is too large. */
export async function jpegXrPixels(bytes: Uint8Array): Promise<Pixels> {
  const { width = 0, height = 0 } = jpegXrFields(bytes) ?? {};
  if (!(width * height <= mostPoints))
    throw new Error(`A picture of ${width} × ${height} points is too large`);
  return decodedOnThread(new URL('./jpeg-xr.thread.ts', import.meta.url), bytes);
}
