// JPEG XR pictures, which neither browsers nor canvases decode. Programs keep the originals of reworked pictures so.
import { Worker } from 'node:worker_threads';
import { jpegXrFields } from '#painting/pictures/tiff-header.ts';
import { threadFile } from '#render/threads/thread-file.ts';
import type { Pixels } from './decode-pixels.ts';

/** More than cameras have; each may take 16 bytes, twice. */
const mostPoints = 50_000_000;
const mostMs = 60_000;

export const isJpegXr = (bytes: Uint8Array): boolean => jpegXrFields(bytes) !== undefined;

/** One at a time, for their memory. */
let last: Promise<unknown> = Promise.resolve();

/** Decoded beside the thread that asks. Fails for a damaged picture, and for one that is too large. */
export function jpegXrPixels(bytes: Uint8Array): Promise<Pixels> {
  const decoded = last.then(() => decode(bytes));
  last = decoded.catch(() => undefined);
  return decoded;
}

async function decode(bytes: Uint8Array): Promise<Pixels> {
  const { width = 0, height = 0 } = jpegXrFields(bytes) ?? {};
  if (!(width * height <= mostPoints))
    throw new Error(`A picture of ${width} × ${height} points is too large`);
  const thread = new Worker(threadFile(new URL('./jpeg-xr.thread.ts', import.meta.url)), {
    workerData: bytes,
  });
  const tooLong = setTimeout(() => thread.terminate(), mostMs);
  try {
    return await new Promise((answered, fail) => {
      thread.once('message', answered);
      thread.once('error', fail);
      thread.once('exit', () => fail(new Error('The picture can’t be decoded')));
    });
  } finally {
    clearTimeout(tooLong);
    void thread.terminate();
  }
}
