// How a picture lies in its frame without anybody pulling at it.
import type { Sides } from './cropping.ts';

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
