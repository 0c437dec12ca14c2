// How a picture lies in its frame without anybody pulling at it.
import type { RelativeRect } from '#drawing/model/paint.ts';

/** The sides of a frame or of the whole picture, in the frame's own coordinates. */
export interface Sides {
  readonly left: number;
  readonly top: number;
  readonly right: number;
  readonly bottom: number;
}

export const cropProportions = '1:1 2:3 3:4 3:5 4:5 3:2 4:3 5:3 5:4 16:9 16:10'.split(' ');

export const cropCommandIds: readonly string[] = [
  'picture.cropFill',
  'picture.cropFit',
  '',
  ...cropProportions.map(each => `picture.crop.${each}`),
];

/** Where the whole picture lies, with what is cropped. */
export function wholeIn(width: number, height: number, crop: Partial<RelativeRect> = {}): Sides {
  const { left = 0, top = 0, right = 0, bottom = 0 } = crop;
  const across = width / (1 - left - right);
  const down = height / (1 - top - bottom);
  return { left: -left * across, top: -top * down, right: (1 - left) * across, bottom: (1 - top) * down };
}

/** What a frame leaves out of the whole picture, in parts of that. */
export function cropBetween(frame: Sides, picture: Sides): RelativeRect {
  const [across, down] = sizeOf(picture);
  const part = (length: number, whole: number) => Math.round((length / whole) * 100_000) / 100_000;
  return {
    left: part(frame.left - picture.left, across),
    top: part(frame.top - picture.top, down),
    right: part(picture.right - frame.right, across),
    bottom: part(picture.bottom - frame.bottom, down),
  };
}

const sizeOf = ({ left, top, right, bottom }: Sides) => [right - left, bottom - top] as const;

const around = (x: number, y: number, width: number, height: number): Sides => ({
  left: x - width / 2,
  top: y - height / 2,
  right: x + width / 2,
  bottom: y + height / 2,
});

const middleOf = ({ left, top, right, bottom }: Sides) => [(left + right) / 2, (top + bottom) / 2] as const;

/** Where the whole picture lies, undistorted, in the middle of the frame: it covers all of it, or lies within it. */
export function fittedPicture(frame: Sides, aspect: number, covers: boolean): Sides {
  const [width, height] = sizeOf(frame);
  const isWider = aspect > width / height;
  const across = covers === isWider ? height * aspect : width;
  return around(...middleOf(frame), across, across / aspect);
}

/** The largest frame of these proportions that the picture fills, as near to the old one as it can lie. */
export function framedAt(aspect: number, frame: Sides, picture: Sides): Sides {
  const [across, down] = sizeOf(picture);
  const width = Math.min(across, down * aspect);
  const height = width / aspect;
  const within = (value: number, low: number, high: number) => Math.min(high, Math.max(low, value));
  const [x, y] = middleOf(frame);
  return around(
    within(x, picture.left + width / 2, picture.right - width / 2),
    within(y, picture.top + height / 2, picture.bottom - height / 2),
    width,
    height,
  );
}
