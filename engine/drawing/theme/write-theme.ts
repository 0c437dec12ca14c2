// Changes the colors and fonts of a theme part, for every kind of document.
import { attribute, removeAttribute, setAttribute } from '#core/lossless/attributes.ts';
import { create } from '#core/lossless/edit.ts';
import { elements, first } from '#core/lossless/find.ts';
import { type LosslessNode, sameNamespace } from '#core/lossless/node.ts';
import { parseLossless } from '#core/lossless/parse.ts';
import { type ThemeFamily, writeThemeFamily } from './theme-family.ts';
import { type ThemeColorSlot, themeColorSlots } from './theme-scheme.ts';
import { usualTheme } from './usual-theme.ts';

export interface ThemeLook {
  readonly colorSchemeName?: string;
  /** `#RRGGBB` by slot; slots that aren't named stay. */
  readonly colors?: Readonly<Partial<Record<ThemeColorSlot, string>>>;
  readonly fontSchemeName?: string;
  readonly fonts?: { readonly heading?: string; readonly body?: string };
  /** Of a theme that is taken on as a whole: fills, lines and effects are the usual ones then, as all such themes have them. */
  readonly family?: ThemeFamily;
}

/**
 * `theme` is the part's root. With nothing but colors and fonts it keeps its fills, lines and effects, which follow the
 * colors.
 */
export function writeThemeLook(theme: LosslessNode, look: ThemeLook): void {
  const parts = first(theme, 'themeElements');
  if (parts === undefined) throw new Error('The theme has no elements');
  if (look.colors) writeColors(first(parts, 'clrScheme'), look.colors, look.colorSchemeName);
  if (look.fonts) writeFonts(first(parts, 'fontScheme'), look.fonts, look.fontSchemeName);
  if (!look.family) return;
  writeUsualFormats(theme, parts);
  writeThemeFamily(theme, look.family);
}

function writeUsualFormats(theme: LosslessNode, parts: LosslessNode): void {
  // The theme may have another prefix than the usual one.
  const usual = usualTheme.replace(/(<\/?)a:/g, `$1${sameNamespace(theme, '')}`);
  const formats = first(first(first(parseLossless(usual)), 'themeElements'), 'fmtScheme')!;
  const old = first(parts, 'fmtScheme');
  const others = parts.children.filter(each => each !== old);
  parts.children = others.toSpliced(others.indexOf(first(parts, 'fontScheme')!) + 1, 0, formats);
  const defaults = first(theme, 'objectDefaults');
  if (defaults) defaults.children = [];
}

/** Black and white are what the system shows text and windows in. */
const systemColors: Readonly<Record<string, readonly [slot: string, color: string]>> = {
  dk1: ['windowText', '000000'],
  lt1: ['window', 'FFFFFF'],
};

function writeColors(
  scheme: LosslessNode | undefined,
  colors: NonNullable<ThemeLook['colors']>,
  name: string | undefined,
): void {
  if (scheme === undefined) throw new Error('Theme has no a:clrScheme');
  if (name !== undefined) setAttribute(scheme, 'name', name);
  for (const slot of themeColorSlots) {
    const value = colors[slot]?.replace('#', '').toUpperCase();
    const holder = first(scheme, slot);
    if (value === undefined || holder === undefined) continue;
    const [system, usual] = systemColors[slot] ?? [];
    const color =
      value === usual
        ? create(sameNamespace(holder, 'sysClr'), { val: system!, lastClr: value })
        : create(sameNamespace(holder, 'srgbClr'), { val: value });
    holder.children = [color];
  }
}

function writeFonts(
  scheme: LosslessNode | undefined,
  fonts: NonNullable<ThemeLook['fonts']>,
  name: string | undefined,
): void {
  if (scheme === undefined) throw new Error('Theme has no a:fontScheme');
  if (name !== undefined) setAttribute(scheme, 'name', name);
  for (const [holder, face] of [
    ['majorFont', fonts.heading],
    ['minorFont', fonts.body],
  ] as const) {
    const latin = elements(first(scheme, holder) ?? scheme, 'latin')[0];
    if (face === undefined || latin === undefined || attribute(latin, 'typeface') === face) continue;
    setAttribute(latin, 'typeface', face);
    // It describes the font that stood there.
    removeAttribute(latin, 'panose');
  }
}
