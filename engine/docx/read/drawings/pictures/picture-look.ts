// What a picture carries beside its pixels: crop, border, effects and recoloring.
import type { OfficePackage } from '#core/package/office-package.ts';
import { attr, child, childElements, numberAttr, type XmlNode } from '#core/xml/node.ts';
import type { DrawingImage, PictureEffects } from '#docx/model/drawing.ts';
import type { Margins } from '#docx/model/table.ts';
import { pictureTheme, themedColor, withThemeColors } from '#docx/read/drawings/shape-look.ts';
import { readRelativeRect } from '#drawing/attribute-values.ts';
import { usualColors } from '#drawing/colors/color-names.ts';
import { readEffects } from '#drawing/effects/read-effects.ts';
import { readOutline } from '#drawing/fills/read-outline.ts';
import type { Outline } from '#drawing/model/paint.ts';

/** A picture's border; nothing for one that paints nothing. */
export function pictureOutline(pkg: OfficePackage, pic: XmlNode): Outline | undefined {
  const node = child(child(pic, 'spPr'), 'ln');
  if (node === undefined) return undefined;
  const line = withThemeColors(readOutline(node, usualColors), pictureTheme(pkg).colors);
  const paints = !line.none && (line.color || line.gradientStops || line.pattern);
  return paints && (line.widthPt ?? 0.75) > 0 ? { widthPt: 0.75, ...line } : undefined;
}

const DUOTONE_COLORS = new Set(['srgbClr', 'schemeClr', 'sysClr', 'prstClr', 'scrgbClr', 'hslClr']);

/** The two colors that a recolored picture runs between. */
export function blipDuotone(pkg: OfficePackage, blip: XmlNode | undefined): PictureEffects['duotone'] {
  const ends = childElements(child(blip, 'duotone')).filter(each => DUOTONE_COLORS.has(each.name));
  if (ends.length !== 2) return undefined;
  const [color1, color2] = ends.map(end => themedColor(end, pictureTheme(pkg)));
  return color1 && color2 ? { color1, color2 } : undefined;
}

/** Everything that is done to the picture and drawn around it. */
export function pictureEffects(pkg: OfficePackage, pic: XmlNode): PictureEffects | undefined {
  const { colors } = pictureTheme(pkg);
  const blip = child(child(pic, 'blipFill'), 'blip');
  const around = withThemeColors(readEffects(child(pic, 'spPr'), usualColors) ?? {}, colors);
  const duotone = blipDuotone(pkg, blip);
  const luminance = child(blip, 'lum');
  const opacity = numberAttr(child(blip, 'alphaModFix'), 'amt', 100000) / 100000;
  const effects: PictureEffects = {
    ...around,
    ...(opacity < 1 && { opacity }),
    ...(child(blip, 'grayscl') && { grayscale: true }),
    ...(luminance && {
      luminance: {
        brightness: numberAttr(luminance, 'bright', 0) / 100000,
        contrast: numberAttr(luminance, 'contrast', 0) / 100000,
      },
    }),
    ...(duotone && { duotone }),
  };
  return Object.keys(effects).length > 0 ? effects : undefined;
}

/** What is cut off the picture at each side, in shares of it. */
export function pictureCrop(pic: XmlNode): Margins | undefined {
  const rect = child(child(pic, 'blipFill'), 'srcRect');
  if (rect === undefined) return undefined;
  const crop = readRelativeRect(rect);
  return Object.values(crop).some(each => each !== 0) ? crop : undefined;
}

/** The outline that a picture is cut to, when it isn't a rectangle. */
export function isPlainRectangle(pic: XmlNode): boolean {
  const geometry = child(child(pic, 'spPr'), 'prstGeom');
  return !child(child(pic, 'spPr'), 'custGeom') && attr(geometry, 'prst', 'rect') === 'rect';
}

export type PictureLook = Pick<DrawingImage, 'crop' | 'outline' | 'effects'>;

export function pictureLook(pkg: OfficePackage, pic: XmlNode): PictureLook {
  const crop = pictureCrop(pic);
  const outline = pictureOutline(pkg, pic);
  const effects = pictureEffects(pkg, pic);
  return { ...(crop && { crop }), ...(outline && { outline }), ...(effects && { effects }) };
}
