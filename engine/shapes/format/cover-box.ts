// Crops a picture so that it covers what it fills without being distorted.
import type { RelativeRect } from '#drawing/model/paint.ts';
import type { FillWithPicture } from './object-format.ts';

/** The fill as it is written for a box of this size, in any unit; one that needn't cover its box stays as it is. */
export function coverBox(fill: FillWithPicture, width: number, height: number): FillWithPicture {
  const { imageFit, imageSize, ...written } = fill;
  if (imageFit !== 'cover' || !imageSize || !(width > 0 && height > 0)) return fill;
  const shown = width / height / (imageSize.width / imageSize.height);
  return { ...written, imageCrop: cropTo(shown) };
}

/** `shown` is the part of the width that is to be seen; above 1, that much of the height is too little. */
function cropTo(shown: number): RelativeRect {
  const cut = (1 - Math.min(shown, 1 / shown)) / 2;
  const [across, down] = shown < 1 ? [cut, 0] : [0, cut];
  return { left: across, top: down, right: across, bottom: down };
}
