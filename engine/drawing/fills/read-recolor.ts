// Reads what a file does to the colors of a picture.
import { attrIfAny, child, childElements, type XmlNode } from '#core/xml/node.ts';
import { type ColorContext, readColor } from '#drawing/colors/read-color.ts';
import { percentAttr } from '#drawing/model/attribute-values.ts';
import type { PictureRecolor } from '#drawing/model/paint.ts';
import { recolorPresetOf } from './recolor-presets.ts';

/** The changes that a `blip` states. */
export function readRecolor(blip: XmlNode | undefined, context: ColorContext): PictureRecolor {
  const opacity = percentAttr(child(blip, 'alphaModFix'), 'amt');
  const transparent = readColor(child(child(blip, 'clrChange'), 'clrFrom'), context);
  // The order of the two colors matters, dark end first in the presets. Each child is itself a
  // color element; if either can't be read, the duotone is left out below.
  const [color1, color2] = childElements(child(blip, 'duotone')).map(color => readColor(color, context));
  const luminance = child(blip, 'lum');
  const level = child(blip, 'biLevel');
  // A `biLevel` without a threshold gets 0.5, and a `lum` always gives both numbers, with 0 for
  // what it doesn't state.
  const recolor: PictureRecolor = {
    ...(opacity !== undefined && { imageOpacity: opacity }),
    ...(transparent && { imageTransparentColor: transparent }),
    ...(color1 && color2 && { imageDuotone: { color1, color2 } }),
    ...(child(blip, 'grayscl') && { imageGrayscale: true }),
    ...(level && { imageBiLevelThreshold: percentAttr(level, 'thresh') ?? 0.5 }),
    ...(luminance && {
      imageLuminance: {
        brightness: signedUnit(luminance, 'bright'),
        contrast: signedUnit(luminance, 'contrast'),
      },
    }),
  };
  // The name is worked out from the finished settings and put beside them, so the settings stay
  // complete whether or not a preset matches.
  const imageRecolor = recolorPresetOf(recolor);
  return imageRecolor ? { ...recolor, imageRecolor } : recolor;
}

/**
 * Limits the value to the range from -1 to 1; a missing or unreadable one gives 0, meaning no
 * change.
 */
function signedUnit(luminance: XmlNode, name: string): number {
  if (attrIfAny(luminance, name) === undefined) return 0;
  return Math.min(1, Math.max(-1, percentAttr(luminance, name) ?? 0));
}
