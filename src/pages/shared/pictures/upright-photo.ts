// Photos that a camera stored lying on their side, with a mark that only some programs follow.
import { jpegOrientation } from '#painting/pictures/jpeg-header.ts';

/** The photo stored as it is to be seen; any other picture as it is. `image` is the same, decoded. */
export async function uprightPhoto(photo: Blob, image?: HTMLImageElement): Promise<Blob> {
  const head = new Uint8Array(await photo.slice(0, headBytes).arrayBuffer());
  if (jpegOrientation(head) === 1) return photo;
  const shown = image ?? (await createImageBitmap(photo));
  const [width, height] =
    'naturalWidth' in shown ? [shown.naturalWidth, shown.naturalHeight] : [shown.width, shown.height];
  const canvas = new OffscreenCanvas(width, height);
  canvas.getContext('2d')!.drawImage(shown, 0, 0);
  return canvas.convertToBlob({ type: 'image/jpeg', quality: 0.95 });
}

const headBytes = 128 * 1024;
