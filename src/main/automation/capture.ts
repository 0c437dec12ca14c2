// A picture of a window's page that no longer changes.
import type { Pictures, WindowId } from '#shell/shell.ts';

const moreTries = 5;

/** Captures until two pictures in a row are the same; the last one counts in any case. */
export async function captureSettled(pictures: Pictures, window: WindowId): Promise<Uint8Array> {
  let picture = await pictures.capture(window);
  for (let tries = 0; tries < moreTries; tries++) {
    const next = await pictures.capture(window);
    if (Buffer.compare(picture, next) === 0) return next;
    picture = next;
  }
  return picture;
}
