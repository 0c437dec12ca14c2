// How large a picture is that takes the place of another: photos that change in turns don't become smaller each time.
import type { RelativeRect } from '#drawing/model/paint.ts';
import type { PictureSize } from '#painting/pictures/picture-size.ts';
import type { PictureRoom } from '#shapes/format/picture-room.ts';
import { fitBox } from '#shapes/pictures/fit-box.ts';

export interface Replaced {
  /** The frame of the picture before it. */
  readonly now: PictureSize;
  /** What that had, where it had taken the place of another one, too. */
  readonly room?: PictureRoom | undefined;
  /** What stays cut away. */
  readonly crop?: RelativeRect | undefined;
}

export interface ChangedSize {
  readonly size: PictureSize;
  /** To be kept with the picture; null where it fills all that it has. */
  readonly room: PictureRoom | null;
}

/**
 * The largest size in the frame of the picture before it, or of the first one there, as long as nobody gave the frame
 * another size since.
 */
export function changedSize(picture: PictureSize, { now, room, crop }: Replaced): ChangedSize {
  const { width, height } = room && isSameSize(room.given, now) ? room : now;
  const given = fitBox({ width, height }, proportionsOf(picture, crop));
  return { size: given, room: isSameSize(given, { width, height }) ? null : { width, height, given } };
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
