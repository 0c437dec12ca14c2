// What a picture carries beside its pixels: crop, border, effects and recoloring.
import type { OfficePackage } from '#core/package/office-package.ts';
import { attr, child, type XmlNode } from '#core/xml/node.ts';
import type { DrawingImage, PictureEffects } from '#docx/model/drawing.ts';
import { pictureTheme } from '#docx/read/drawings/picture-theme.ts';
import { withThemeColors } from '#docx/read/drawings/shape-look.ts';
import { usualColors } from '#drawing/colors/color-names.ts';
import { readCrop } from '#drawing/fills/read-crop.ts';
import { readOutline } from '#drawing/fills/read-outline.ts';
import { readRecolor } from '#drawing/fills/read-recolor.ts';
import type { Outline } from '#drawing/model/paint.ts';
import { shownEffects } from '#drawing/theme/format-scheme.ts';
import { recolorFilters } from '#painting/shapes/recolor.ts';

/** A picture's border; nothing for one that paints nothing. */
function pictureOutline(pkg: OfficePackage, pic: XmlNode): Outline | undefined {
  // The border is read with names for colours first, and theme colours are filled in afterwards,
  // so the test for paint below sees the final line.
  const node = child(child(pic, 'spPr'), 'ln');
  if (node === undefined) return undefined;
  const line = withThemeColors(readOutline(node, usualColors), pictureTheme(pkg).colors);
  const paints = !line.none && (line.color || line.gradientStops || line.pattern);
  // A line without a width counts as 0.75 points, while an explicit 0 drops the border. The
  // default stands before the spread so that a width that was read replaces it.
  return paints && (line.widthPt ?? 0.75) > 0 ? { widthPt: 0.75, ...line } : undefined;
}

/** Everything that is done to the picture and drawn around it. */
function pictureEffects(pkg: OfficePackage, pic: XmlNode): PictureEffects | undefined {
  // Effects come from two places: those around the picture from its shape properties and the
  // theme's formats, those on its pixels from the blip.
  const { colors, formats } = pictureTheme(pkg);
  const blip = child(child(pic, 'blipFill'), 'blip');
  const around = withThemeColors(
    shownEffects(child(pic, 'spPr'), undefined, formats, usualColors) ?? {},
    colors,
  );
  const recolor = readRecolor(blip, usualColors);
  // Opacity is part of the recoloring as read, but is kept apart from the filters. A full opacity
  // of 1 is not stored, so an untouched picture stays without effects.
  const { imageOpacity: opacity = 1 } = recolor;
  const filters = recolorFilters(recolor, colors);
  const effects: PictureEffects = {
    ...around,
    ...(opacity < 1 && { opacity }),
    ...(filters && { filters }),
  };
  // An empty record would make a plain picture look as if it had effects.
  return Object.keys(effects).length > 0 ? effects : undefined;
}

/** The outline that a picture is cut to, when it isn't a rectangle. */
export function isPlainRectangle(pic: XmlNode): boolean {
  // True when no custom geometry is given and the preset is rect. A picture that names no preset
  // counts as a rectangle too, so no cutting path is built for it.
  const geometry = child(child(pic, 'spPr'), 'prstGeom');
  return !child(child(pic, 'spPr'), 'custGeom') && attr(geometry, 'prst', 'rect') === 'rect';
}

export type PictureLook = Pick<DrawingImage, 'crop' | 'outline' | 'effects'>;

/**
 * Absent parts are left out, not set to undefined: the result is spread over other fields of an
 * image, where an undefined key would overwrite a value.
 */
export function pictureLook(pkg: OfficePackage, pic: XmlNode): PictureLook {
  const crop = readCrop(child(pic, 'blipFill'));
  const outline = pictureOutline(pkg, pic);
  const effects = pictureEffects(pkg, pic);
  return { ...(crop && { crop }), ...(outline && { outline }), ...(effects && { effects }) };
}
