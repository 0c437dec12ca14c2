// How large a picture is that takes the place of another: photos that change in turns don't become smaller each time.
import type { RelativeRect } from '#drawing/model/paint.ts';
import type { PictureSize } from '#painting/pictures/picture-size.ts';
import { fitBox } from '#shapes/pictures/fit-box.ts';

interface Changed {
  /** What the first picture had. */
  readonly room: PictureSize;
  /** What the last one was given of it. */
  readonly given: PictureSize;
}

const changed = new WeakMap<object, Map<string, Changed>>();

/**
 * The largest size in the frame of the picture before it, or of the first one there, as long as nobody gave the frame
 * another size since. `crop` is what stays cut away.
 */
export function changedSize(
  { host, id }: { readonly host: object; readonly id: string },
  now: PictureSize,
  picture: PictureSize,
  crop?: RelativeRect,
): PictureSize {
  const places = changed.get(host) ?? new Map<string, Changed>();
  changed.set(host, places);
  const last = places.get(id);
  const room = last && isSameSize(last.given, now) ? last.room : now;
  const given = fitBox(room, proportionsOf(picture, crop));
  places.set(id, { room, given });
  return given;
}

function proportionsOf({ width, height }: PictureSize, crop?: RelativeRect): number {
  const { left = 0, right = 0, top = 0, bottom = 0 } = crop ?? {};
  const shown = (1 - left - right) / (1 - top - bottom);
  return (width / height) * (shown > 0 && Number.isFinite(shown) ? shown : 1);
}

/** Files and screens round lengths in their own ways. */
const isSameSize = (one: PictureSize, other: PictureSize): boolean =>
  Math.abs(one.width - other.width) < 1 && Math.abs(one.height - other.height) < 1;

/** Whether a picture's frame leaves nothing of its page free: another picture has to fill it, too. */
export const fillsPage = (
  frame: { readonly x: number; readonly y: number } & PictureSize,
  page: PictureSize,
): boolean =>
  frame.x <= 1 &&
  frame.y <= 1 &&
  frame.x + frame.width >= page.width - 1 &&
  frame.y + frame.height >= page.height - 1;
