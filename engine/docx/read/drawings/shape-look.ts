// How a DrawingML shape looks: its outline, fill, line and effects, with the theme's colors put in.
import type { OfficePackage } from '#core/package/office-package.ts';
import { child, type XmlNode } from '#core/xml/node.ts';
import type { DrawnShape, ShapePaint } from '#docx/model/drawing.ts';
import { relationshipOf } from '#docx/read/parts/relationships.ts';
import { usualColors } from '#drawing/colors/color-names.ts';
import { resolveColorText } from '#drawing/colors/color-text.ts';
import { readColor } from '#drawing/colors/read-color.ts';
import { readFill } from '#drawing/fills/read-fill.ts';
import { outlineOver, readOutline } from '#drawing/fills/read-outline.ts';
import { readAdjustments, readGeometry } from '#drawing/geometry/custom-geometry.ts';
import type { Fill } from '#drawing/model/paint.ts';
import { shownEffects, styleFill, styleOutline } from '#drawing/theme/format-scheme.ts';
import type { ThemeColors } from '#drawing/theme/theme-scheme.ts';
import { emuPerPoint } from '#types/units.ts';
import { type PictureTheme, pictureTheme } from './picture-theme.ts';
import { relatedUri } from './pictures/picture-data.ts';

/** A record with every reference to the theme replaced by its color. */
export function withThemeColors<T>(value: T, colors: ThemeColors): T {
  if (typeof value === 'string') {
    return (/^(?:theme|prst):/.test(value) ? (resolveColorText(value, colors) ?? '#000000') : value) as T;
  }
  if (Array.isArray(value)) return value.map(each => withThemeColors(each, colors)) as T;
  if (typeof value !== 'object' || value === null) return value;
  return Object.fromEntries(
    Object.entries(value).map(([name, each]) => [name, withThemeColors(each, colors)]),
  ) as T;
}

/** The color below an element as painters take it. */
export function themedColor(node: XmlNode | undefined, theme: PictureTheme): string | undefined {
  return resolveColorText(readColor(node, usualColors), theme.colors);
}

/** A shape's outline, from its properties, for a frame in points. */
export function drawnShape(
  properties: XmlNode | undefined,
  width: number,
  height: number,
): DrawnShape | undefined {
  const geometry = readGeometry(properties, width * emuPerPoint, height * emuPerPoint, emuPerPoint);
  if (geometry.kind === 'none') return undefined;
  const adjustments = readAdjustments(child(properties, 'prstGeom'));
  return { geometry, ...(adjustments && Object.keys(adjustments).length > 0 && { adjustments }) };
}

/** The fill, line and effects of a shape: its own over those that its style takes from the theme. */
export function shapePaint(
  pkg: OfficePackage,
  part: string,
  properties: XmlNode | undefined,
  style: XmlNode | undefined,
): ShapePaint {
  const { colors, formats } = pictureTheme(pkg);
  const fill = readFill(properties, usualColors) ?? styleFill(child(style, 'fillRef'), formats, usualColors);
  const own = child(properties, 'ln');
  const styled = styleOutline(child(style, 'lnRef'), formats, usualColors);
  const line = own ? outlineOver(readOutline(own, usualColors), styled) : styled;
  const effects = shownEffects(properties, style, formats, usualColors);
  const paint: ShapePaint = {
    ...(fill && fill.type !== 'none' && { fill: withPicture(pkg, part, fill) }),
    ...(line && !line.none && (line.color || line.gradientStops || line.pattern) && { line }),
    ...(effects && Object.keys(effects).length > 0 && { effects }),
  };
  return withThemeColors(paint, colors);
}

/** A picture fill with its picture in place of the relationship that names it. */
function withPicture(pkg: OfficePackage, part: string, fill: Fill): Fill {
  if (fill.imageRelationshipId === undefined) return fill;
  const picture = relatedUri(pkg, relationshipOf(pkg, part, fill.imageRelationshipId));
  if (picture === undefined) return fill;
  const [, contentType = '', imageData = ''] = /^data:([^;]*);base64,(.*)$/s.exec(picture) ?? [];
  const { imageRelationshipId: _, ...rest } = fill;
  return { ...rest, imageData, imageContentType: contentType };
}
