// Colors as texts: how a color of a file is written down, and what a painter makes of it with a theme at hand.
//
// A color that names a slot of the theme stays a reference (`theme:accent1|lumMod=75000`), so that the same
// records can be shown with another theme. All others are written out as `#rrggbb` or `rgba(r,g,b,a)`.
import type { ColorText } from '#drawing/model/paint.ts';
import { byteOf, hexOf, parseHex } from './color-spaces.ts';
import { presetColor } from './preset-colors.ts';
import { type ColorTransform, type Rgba, transformed } from './transforms.ts';

/** The theme's colors by slot (`dk1`, `lt1`, `accent1` …) as `#RRGGBB`. */
export type ColorsBySlot = Readonly<Partial<Record<string, ColorText>>>;

const slotAliases: Readonly<Record<string, string>> = {
  tx1: 'dk1',
  text1: 'dk1',
  dark1: 'dk1',
  bg1: 'lt1',
  background1: 'lt1',
  light1: 'lt1',
  tx2: 'dk2',
  text2: 'dk2',
  dark2: 'dk2',
  bg2: 'lt2',
  background2: 'lt2',
  light2: 'lt2',
  hyperlink: 'hlink',
  followedhyperlink: 'folHlink',
  folhlink: 'folHlink',
};

/** The theme's own slot for any of the names by which it is called (`tx1`, `TEXT_1`, `ACCENT_2` …). */
export function themeSlot(name: string): string {
  const plain = name.replaceAll('_', '').toLowerCase();
  return slotAliases[plain] ?? plain;
}

/** `#rrggbb`, or `rgba(r,g,b,a)` where something shines through. */
export function cssColor({ rgb, alpha }: Rgba): ColorText {
  if (alpha >= 1) return hexOf(rgb);
  return `rgba(${rgb.map(byteOf).join(',')},${Number(alpha.toFixed(4))})`;
}

/** Red, green, blue and opacity of a written-out color; nothing for a reference or any other text. */
export function parseCssColor(text: ColorText): Rgba | undefined {
  const rgb = parseHex(text);
  if (rgb !== undefined) return { rgb, alpha: 1 };
  const numbers = /^rgba?\(([^)]*)\)$/i.exec(text.trim())?.[1]?.split(',').map(Number);
  if (numbers === undefined || numbers.length < 3 || numbers.some(Number.isNaN)) return undefined;
  const [red = 0, green = 0, blue = 0, alpha = 1] = numbers;
  return { rgb: [red / 255, green / 255, blue / 255], alpha };
}

/** The color with further transforms after its own. References keep them as text, all others are worked out. */
export function withTransforms(color: ColorText, transforms: readonly ColorTransform[]): ColorText {
  if (transforms.length === 0) return color;
  if (color.startsWith('theme:') || color.startsWith('prst:')) {
    return (
      color +
      transforms.map(({ name, value }) => `|${name}${value === undefined ? '' : `=${value}`}`).join('')
    );
  }
  const plain = parseCssColor(color);
  return plain === undefined ? color : cssColor(transformed(plain, transforms));
}

/**
 * The color that a canvas takes: references looked up in the theme, transforms applied, anything else as it is.
 * Nothing for no color, and for a slot or name that there isn't.
 */
export function resolveColorText(color: ColorText | undefined, theme: ColorsBySlot): ColorText | undefined {
  if (color === undefined || color === '') return undefined;
  const [name = '', ...steps] = color.split('|');
  const base = baseColor(name, theme);
  if (base === undefined || steps.length === 0) return base;
  return withTransforms(base, steps.map(parseTransform));
}

function baseColor(name: string, theme: ColorsBySlot): ColorText | undefined {
  if (name.startsWith('theme:')) return theme[themeSlot(name.slice('theme:'.length))];
  if (name.startsWith('prst:')) return presetColor(name.slice('prst:'.length));
  return name;
}

function parseTransform(text: string): ColorTransform {
  const [name = '', value] = text.split('=');
  return value === undefined || !Number.isFinite(Number(value)) ? { name } : { name, value: Number(value) };
}
