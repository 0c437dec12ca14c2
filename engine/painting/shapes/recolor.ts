// What a file does to the colors of a picture, as the painter takes it.
import { type ColorsBySlot, resolveColorText } from '#drawing/colors/color-text.ts';
import type { PictureRecolor } from '#drawing/model/paint.ts';
import type { ImagePrimitive } from '#types/scene.ts';

/** Nothing for a picture in its own colors. */
export function recolorFilters(picture: PictureRecolor, colors: ColorsBySlot): ImagePrimitive['filters'] {
  const { imageGrayscale, imageBiLevelThreshold, imageLuminance, imageDuotone, imageTransparentColor } =
    picture;
  const [color1, color2, transparentColor] = [
    imageDuotone?.color1,
    imageDuotone?.color2,
    imageTransparentColor,
  ].map(color => resolveColorText(color, colors));
  const filters = {
    ...(imageGrayscale && { grayscale: true }),
    ...(imageBiLevelThreshold !== undefined && { biLevelThreshold: imageBiLevelThreshold }),
    ...((imageLuminance?.brightness || imageLuminance?.contrast) && { luminance: imageLuminance }),
    ...(color1 && color2 && { duotone: { color1, color2 } }),
    ...(transparentColor && { transparentColor }),
  };
  return Object.keys(filters).length > 0 ? filters : undefined;
}
