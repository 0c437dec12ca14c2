// Colors as stylesheets store them: a theme slot with a tint, a fixed color, or a place in the palette.
import { attrIfAny, booleanAttr, numberAttr, type XmlNode } from '#core/xml/node.ts';
import type { Color } from '#xlsx/model/style.ts';
import type { Theme } from '#xlsx/model/theme.ts';

const basic = ['000000', 'FFFFFF', 'FF0000', '00FF00', '0000FF', 'FFFF00', 'FF00FF', '00FFFF'];

/** The 64 colors that old files count; a workbook may bring its own. */
export const usualPalette: readonly Color[] = [
  ...basic,
  ...basic,
  ...'800000 008000 000080 808000 800080 008080 C0C0C0 808080 9999FF 993366 FFFFCC CCFFFF 660066 FF8080 0066CC CCCCFF'.split(
    ' ',
  ),
  ...'000080 FF00FF FFFF00 00FFFF 800080 800000 008080 0000FF 00CCFF CCFFFF CCFFCC FFFF99 99CCFF FF99CC CC99FF FFCC99'.split(
    ' ',
  ),
  ...'3366FF 33CCCC 99CC00 FFCC00 FF9900 FF6600 666699 969696 003366 339966 003300 333300 993300 993366 333399 333333'.split(
    ' ',
  ),
].map(hex => `#${hex}`);

export interface ColorSource {
  readonly theme: Theme;
  readonly palette: readonly Color[];
}

/** Behind the palette lie the window's own colors: that of its text, and this one of its paper. */
const paper = 65;

/** The color of a `color` element and its like; nothing for that of the window's text. */
export function readColor(node: XmlNode | undefined, { theme, palette }: ColorSource): Color | undefined {
  if (!node || booleanAttr(node, 'auto')) return undefined;
  const base = baseColor(node, theme, palette);
  return base && applyColorTint(base, numberAttr(node, 'tint', 0));
}

function baseColor(node: XmlNode, theme: Theme, palette: readonly Color[]): Color | undefined {
  const rgb = attrIfAny(node, 'rgb');
  if (rgb && /^([0-9a-f]{2})?[0-9a-f]{6}$/i.test(rgb)) return `#${rgb.slice(-6).toUpperCase()}`;
  const slot = numberAttr(node, 'theme');
  if (slot !== undefined) return theme.colors[slot];
  const index = numberAttr(node, 'indexed');
  if (index === paper) return '#FFFFFF';
  return index === undefined ? undefined : palette[index];
}

/** The color made lighter (tint above 0, up to 1) or darker (below 0, down to -1). */
export function applyColorTint(color: Color, tint: number): Color {
  if (!tint) return color;
  const value = Number.parseInt(color.slice(1), 16);
  const [red, green, blue] = [value >> 16, (value >> 8) & 255, value & 255].map(each => each / 255);
  const high = Math.max(red, green, blue);
  const low = Math.min(red, green, blue);
  const lightness = (high + low) / 2;
  const span = high - low;
  const saturation = span === 0 ? 0 : span / (1 - Math.abs(2 * lightness - 1));
  const hue = hueOf(red, green, blue, high, span);
  const changed = tint < 0 ? lightness * (1 + tint) : lightness * (1 - tint) + tint;
  return fromHue(hue, saturation, Math.min(Math.max(changed, 0), 1));
}

/** In sixths of the circle. */
function hueOf(red: number, green: number, blue: number, high: number, span: number): number {
  if (span === 0) return 0;
  if (high === red) return ((green - blue) / span + 6) % 6;
  return high === green ? (blue - red) / span + 2 : (red - green) / span + 4;
}

function fromHue(hue: number, saturation: number, lightness: number): Color {
  const reach = saturation * Math.min(lightness, 1 - lightness);
  const channel = (shift: number) => {
    const place = (shift + hue * 2) % 12;
    const share = lightness - reach * Math.max(-1, Math.min(place - 3, 9 - place, 1));
    return Math.round(share * 255)
      .toString(16)
      .padStart(2, '0');
  };
  return `#${channel(0)}${channel(8)}${channel(4)}`.toUpperCase();
}
