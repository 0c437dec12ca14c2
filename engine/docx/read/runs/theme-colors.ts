// Colors that name a slot of the document's theme, with Word's own tints and shades.
import { attrIfAny, type XmlNode } from '#core/xml/node.ts';
import { hexColor } from '#docx/read/markup.ts';
import type { WordTheme } from '#docx/read/styles/theme.ts';

export interface ThemeColorRef {
  readonly themeColor: string;
  readonly themeTint?: string;
  readonly themeShade?: string;
}

/** The theme's color list is dark 1, light 1, dark 2, light 2, the six accents, link and followed link. */
const themeColorSlots: Readonly<Record<string, number>> = {
  dark1: 0,
  light1: 1,
  dark2: 2,
  light2: 3,
  accent1: 4,
  accent2: 5,
  accent3: 6,
  accent4: 7,
  accent5: 8,
  accent6: 9,
  hyperlink: 10,
  followedHyperlink: 11,
  text1: 0,
  background1: 1,
  text2: 2,
  background2: 3,
};

const isByte = (text: string | undefined) => text !== undefined && /^[0-9a-f]{1,2}$/i.test(text);

/** A slot's color with its tint or shade, as lower-case `#rrggbb`. */
export function resolveThemeColor(
  slotName: string,
  tint: string | undefined,
  shade: string | undefined,
  theme: WordTheme,
): string | undefined {
  const index = Object.hasOwn(themeColorSlots, slotName) ? themeColorSlots[slotName]! : -1;
  const stored = theme.colors[index];
  if (stored === undefined) return undefined;
  const base = hexColor(stored, '#000000').slice(1);
  const kind = isByte(tint) ? 'Tint' : isByte(shade) ? 'Shade' : undefined;
  const byte = kind === 'Tint' ? tint! : (shade ?? '');
  return `#${themeColorHex(base, kind, byte).toLowerCase()}`;
}

/** The color that an element's theme attributes name. */
export function wordThemeColor(element: XmlNode | undefined, theme: WordTheme): string | undefined {
  const slot = attrIfAny(element, 'themeColor');
  if (slot === undefined) return undefined;
  return resolveThemeColor(slot, attrIfAny(element, 'themeTint'), attrIfAny(element, 'themeShade'), theme);
}

/** Lightens ("Tint") or darkens ("Shade") a color by Word's rule, which scales its luminance. Upper-case digits. */
function themeColorHex(base: string, kind: 'Tint' | 'Shade' | undefined, byte: string): string {
  if (kind === undefined) return base.toUpperCase();
  const share = Number.parseInt(byte, 16) / 255;
  const [hue, saturation, luminance] = toHsl(base);
  const scaled = kind === 'Tint' ? luminance * share + (1 - share) : luminance * share;
  return fromHsl(hue, saturation, scaled);
}

function toHsl(hex: string): readonly [number, number, number] {
  const [red, green, blue] = [0, 2, 4].map(at => Number.parseInt(hex.slice(at, at + 2), 16) / 255) as [
    number,
    number,
    number,
  ];
  const high = Math.max(red, green, blue);
  const low = Math.min(red, green, blue);
  const luminance = (high + low) / 2;
  const range = high - low;
  if (range === 0) return [0, 0, luminance];
  const saturation = range / (1 - Math.abs(2 * luminance - 1));
  let hue = (red - green) / range + 4;
  if (high === red) hue = ((green - blue) / range + 6) % 6;
  else if (high === green) hue = (blue - red) / range + 2;
  return [hue * 60, saturation, luminance];
}

function fromHsl(hue: number, saturation: number, luminance: number): string {
  const reach = saturation * Math.min(luminance, 1 - luminance);
  return [0, 8, 4]
    .map(offset => {
      const at = (offset + hue / 30) % 12;
      const value = luminance - reach * Math.max(-1, Math.min(at - 3, 9 - at, 1));
      // Word cuts the digits behind the point off.
      return Math.floor(value * 255 + 1e-3)
        .toString(16)
        .padStart(2, '0');
    })
    .join('')
    .toUpperCase();
}
