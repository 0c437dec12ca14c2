// The colors and fonts of a theme part.
import { attr, attrIfAny, child, children, descendants, type XmlNode } from '#core/xml/node.ts';
import { parseHex } from '#drawing/colors/color-spaces.ts';
import type { ColorText } from '#drawing/model/paint.ts';

export const themeColorSlots = [
  'dk1',
  'lt1',
  'dk2',
  'lt2',
  'accent1',
  'accent2',
  'accent3',
  'accent4',
  'accent5',
  'accent6',
  'hlink',
  'folHlink',
] as const;

export type ThemeColorSlot = (typeof themeColorSlots)[number];
export type ThemeColors = Readonly<Record<ThemeColorSlot, ColorText>>;

/** What a theme says nothing about. */
const defaultThemeColors: ThemeColors = {
  dk1: '#000000',
  lt1: '#FFFFFF',
  dk2: '#44546A',
  lt2: '#E7E6E6',
  accent1: '#4472C4',
  accent2: '#ED7D31',
  accent3: '#A5A5A5',
  accent4: '#FFC000',
  accent5: '#5B9BD5',
  accent6: '#70AD47',
  hlink: '#0563C1',
  folHlink: '#954F72',
};

/** The typefaces of headings or of body text. */
export interface ThemeFont {
  readonly latin: string;
  readonly ea?: string;
  readonly cs?: string;
  /** Typefaces by script, such as `Jpan`. */
  readonly scripts?: Readonly<Record<string, string>>;
}

export interface ThemeFonts {
  readonly major: ThemeFont;
  readonly minor: ThemeFont;
}

export interface ThemeScheme {
  readonly colors: ThemeColors;
  readonly fonts: ThemeFonts;
}

const defaultFonts: ThemeFonts = { major: { latin: 'Calibri Light' }, minor: { latin: 'Calibri' } };

/** Colors and fonts of a theme's tree; what it lacks comes from `fallback`, else from the usual theme. */
export function readThemeScheme(
  theme: XmlNode | undefined,
  fallback: Partial<ThemeScheme> = {},
): ThemeScheme {
  return {
    colors: readThemeColors(theme, fallback.colors),
    fonts: readThemeFonts(theme, fallback.fonts),
  };
}

/** The twelve colors; a slot that can't be read keeps its fallback. Takes a theme or a theme override. */
function readThemeColors(
  theme: XmlNode | undefined,
  fallback: ThemeColors = defaultThemeColors,
): ThemeColors {
  const scheme = schemeOf(theme, 'clrScheme');
  const colors: Record<string, ColorText> = { ...fallback };
  for (const slot of themeColorSlots) {
    const color = slotColor(child(scheme, slot));
    if (color !== undefined) colors[slot] = color;
  }
  return colors as ThemeColors;
}

function slotColor(slot: XmlNode | undefined): ColorText | undefined {
  const digits = attrIfAny(child(slot, 'srgbClr'), 'val') ?? attrIfAny(child(slot, 'sysClr'), 'lastClr');
  if (digits !== undefined && parseHex(digits)) return `#${digits}`;
  const system = attrIfAny(child(slot, 'sysClr'), 'val');
  return system && (system === 'window' ? '#FFFFFF' : '#000000');
}

function readThemeFonts(theme: XmlNode | undefined, fallback: ThemeFonts = defaultFonts): ThemeFonts {
  const scheme = schemeOf(theme, 'fontScheme');
  return {
    major: readFont(child(scheme, 'majorFont')) ?? fallback.major,
    minor: readFont(child(scheme, 'minorFont')) ?? fallback.minor,
  };
}

function readFont(font: XmlNode | undefined): ThemeFont | undefined {
  const latin = attr(child(font, 'latin'), 'typeface');
  if (latin === '') return undefined;
  const ea = attr(child(font, 'ea'), 'typeface');
  const cs = attr(child(font, 'cs'), 'typeface');
  const scripts = children(font, 'font').map(each => [attr(each, 'script'), attr(each, 'typeface')]);
  return {
    latin,
    ...(ea && { ea }),
    ...(cs && { cs }),
    ...(scripts.length > 0 && { scripts: Object.fromEntries(scripts) }),
  };
}

/** One of the schemes of a theme, wherever it stands. */
export function schemeOf(theme: XmlNode | undefined, name: string): XmlNode | undefined {
  return child(child(theme, 'themeElements'), name) ?? child(theme, name) ?? descendants(theme, name)[0];
}

/**
 * The typeface that a name stands for: `+mj-lt` and its like are looked up in the theme's fonts. Where the theme
 * leaves its East Asian or complex font open, the text's language tells (`script-faces.ts`).
 */
export function themeTypeface(name: string, fonts: ThemeFonts): string | undefined {
  const reference = /^\+(mj|mn)-(lt|ea|cs)$/.exec(name);
  if (reference === null) return name === '' ? undefined : name;
  const font = reference[1] === 'mj' ? fonts.major : fonts.minor;
  if (reference[2] === 'lt') return font.latin;
  return reference[2] === 'ea' ? font.ea : font.cs;
}
