// The themes, colors and fonts that documents of all kinds are offered.

import { escapeXml } from '#core/xml/entities.ts';
import type { ThemeFamily } from '#drawing/theme/theme-family.ts';
import { themeColorSlots } from '#drawing/theme/theme-scheme.ts';
import type { ThemeLook } from '#drawing/theme/write-theme.ts';
import type { Choice } from '#pages/shared/commands/ribbon.ts';
import { kindOf, substituteOf } from '#painting/fonts/twins.ts';
import { tr } from '#types/tr.ts';

interface Palette {
  readonly label: string;
  /** In the order of the theme's slots. */
  readonly colors: string;
}

const palettes: Readonly<Record<string, Palette>> = {
  Classic: {
    label: tr('Classic'),
    colors: '000000 FFFFFF 44546A E7E6E6 4472C4 ED7D31 A5A5A5 FFC000 5B9BD5 70AD47 0563C1 954F72',
  },
  Harbor: {
    label: tr('Harbor'),
    colors: '10202E FFFFFF 1D3F58 E6EEF2 1F6F8B 38A3A5 F2A65A C8553D 6B7FA3 90B77D 1F6F8B 6B5B95',
  },
  Meadow: {
    label: tr('Meadow'),
    colors: '1C2A1E FFFFFF 2F4F35 EDF3E8 4C8C4A 9BC53D E3B23C C1666B 5B8E7D 8C7A6B 2E7D5B 7B6D8D',
  },
  Clay: {
    label: tr('Clay'),
    colors: '2B1D17 FFFFFF 5A3A2E F5ECE4 B5533C D98E4A 7D8C5C 4F7C8A C9A66B 8B5E83 A0452E 7A5C7E',
  },
  Plum: {
    label: tr('Plum'),
    colors: '221629 FFFFFF 47305A F1ECF5 7A4E9E C0529B E08D5F 4E8FB0 94A84F B5838D 6A3F96 9B5C7F',
  },
  Slate: {
    label: tr('Slate'),
    colors: '1B1F24 FFFFFF 39434F ECEFF2 4B6584 778CA3 D1A054 A55B4B 5F9EA0 8A9A5B 35618F 75608A',
  },
  Citrus: {
    label: tr('Citrus'),
    colors: '23251A FFFFFF 4A4F2A F7F7E8 D9A400 E4572E 76B041 17BEBB A1683A 5D5F9E B06A00 8A5A83',
  },
  Berry: {
    label: tr('Berry'),
    colors: '2A1420 FFFFFF 5E2343 F8ECF1 B3305F E0709A 6C5B9E 3E8E9E E0A458 7FA05A A02555 6F4F8F',
  },
};

const fontPairs: readonly (readonly [heading: string, body: string])[] = [
  ['Calibri Light', 'Calibri'],
  ['Cambria', 'Calibri'],
  ['Arial', 'Arial'],
  ['Georgia', 'Arial'],
  ['Georgia', 'Georgia'],
  ['Times New Roman', 'Arial'],
  ['Trebuchet MS', 'Trebuchet MS'],
  ['Verdana', 'Verdana'],
  ['Century Gothic', 'Century Gothic'],
  ['Garamond', 'Garamond'],
];

/** A palette with the pair of fonts that goes with it, and the id by which documents name the theme. */
const themes: Readonly<Record<string, readonly [fonts: number, family: string]>> = {
  Classic: [0, '{B02AA2BB-ABA2-4706-8E5C-E740D6D41900}'],
  Harbor: [2, '{ABCEA0A1-9735-43E3-9384-FED4A6803400}'],
  Meadow: [6, '{50410095-4ABC-43FB-A0C5-FFDEED2E6A00}'],
  Clay: [3, '{50AF6CBC-3340-4480-BB99-ACBC1980E900}'],
  Plum: [8, '{3383AE3D-0F89-4215-B2AD-C301F27C5000}'],
  Slate: [7, '{E13E1A0B-8C54-4723-AA0A-FCF17AB32600}'],
  Citrus: [0, '{11921E80-8C0E-4C75-9E4D-F6F46F28FC00}'],
  Berry: [4, '{87816B2B-CCCB-4358-B787-29A785563200}'],
};

/**
 * Each variant takes its colors from these slots of the theme's palette: other accents come first, or slides have the dark
 * ones as their ground. What has a light ground of its own there, such as a table, still finds dark letters for it.
 */
const variants: readonly { readonly slots: readonly number[]; readonly isDark?: true }[] = [
  { slots: [0, 1, 2, 3, 4, 5, 6, 7, 8, 9, 10, 11] },
  { slots: [0, 1, 2, 3, 6, 7, 8, 9, 4, 5, 10, 11] },
  { slots: [0, 1, 2, 3, 4, 5, 6, 7, 8, 9, 10, 11], isDark: true },
  { slots: [2, 1, 0, 3, 6, 7, 8, 9, 4, 5, 10, 11], isDark: true },
];

function valuesOf(name: string, variant = 0): readonly string[] {
  const values = palettes[name]!.colors.split(' ');
  const { slots, isDark } = variants[variant]!;
  // On a dark ground, links can be read only when they are light.
  return slots.map((slot, at) => (isDark && at >= 10 ? lighter(values[slot]!) : values[slot]!));
}

/** Half way to white. */
const lighter = (color: string): string =>
  color.replace(/../g, part => Math.round((Number.parseInt(part, 16) + 255) / 2).toString(16)).toUpperCase();

const colorsOf = (name: string, variant?: number) => {
  const values = valuesOf(name, variant);
  return Object.fromEntries(themeColorSlots.map((slot, index) => [slot, `#${values[index]}`]));
};

export function colorLook(name: string): ThemeLook | undefined {
  return Object.hasOwn(palettes, name) ? { colorSchemeName: name, colors: colorsOf(name) } : undefined;
}

export function fontLook(name: string): ThemeLook | undefined {
  const pair = fontPairs.find(each => each.join(' / ') === name);
  return pair && { fontSchemeName: pair[0], fonts: { heading: pair[0], body: pair[1] } };
}

const isDark = (variant: number): boolean => variants[variant]?.isDark === true;

/** Whether an offered theme has light text on a dark ground. */
export const isDarkVariant = (family: ThemeFamily | undefined): boolean =>
  offeredTheme(family) !== '' && isDark(family!.variant);

/** The whole theme, or a variant of it. */
export function themeLook(
  name: string,
  variant = 0,
): (ThemeLook & { readonly themeName: string; readonly darkGround?: true }) | undefined {
  if (!Object.hasOwn(themes, name) || !variants[variant]) return undefined;
  const [fonts, id] = themes[name]!;
  return {
    themeName: name,
    colorSchemeName: variant === 0 ? name : `${name} ${variant + 1}`,
    colors: colorsOf(name, variant),
    ...fontLook(fontPairs[fonts]!.join(' / ')),
    family: { id, variant },
    ...(isDark(variant) && { darkGround: true }),
  };
}

/** The name of the offered theme that a document has; empty for another one. */
export const offeredTheme = (family: ThemeFamily | undefined): string =>
  Object.entries(themes).find(([, [, id]]) => id === family?.id.toUpperCase())?.[0] ?? '';

const address = (svg: string) =>
  `data:image/svg+xml,${encodeURIComponent(`<svg xmlns="http://www.w3.org/2000/svg" ${svg}</svg>`)}`;

const stripes = (values: readonly string[], x: number, y: number, size: number) =>
  values
    .slice(4, 10)
    .map(
      (color, index) =>
        `<rect x="${x + index * size}" y="${y}" width="${size}" height="${size}" fill="#${color}"/>`,
    )
    .join('');

/** `values` are the colors of all slots, without `#`. */
export function themeTile(values: readonly string[], heading: string): string {
  const [, ground, ink] = values;
  const family = escapeXml(`'${heading}', ${kindOf(heading)}`);
  const text = `<text x="8" y="34" font-family="${family}" font-size="26" fill="#${ink}">Aa</text>`;
  const frame = `<rect x=".5" y=".5" width="95" height="53" fill="#${ground}" stroke="#c8ccd2"/>`;
  return address(`viewBox="0 0 96 54" width="96" height="54">${frame}${text}${stripes(values, 8, 41, 8)}`);
}

function themePicture(name: string, variant: number): string {
  const values = valuesOf(name, variant);
  const [dark, light, darker, lighter, ...others] = values as [string, string, string, string, ...string[]];
  const shown = isDark(variant) ? [light, dark, lighter, darker, ...others] : values;
  return themeTile(shown, fontPairs[themes[name]![0]]![0]);
}

export const themeChoices: readonly Choice[] = Object.keys(themes).map(name => ({
  value: name,
  label: palettes[name]!.label,
  picture: themePicture(name, 0),
}));

/**
 * Those of the theme that a presentation has; none for one that isn't offered. On a ground that stays whatever the theme,
 * the light text of dark variants can't be read: a light theme has only light ones there.
 */
export function variantChoices(family: ThemeFamily | undefined, hasFixedGround: boolean): readonly Choice[] {
  const name = offeredTheme(family);
  if (!name) return [];
  const staysLight = hasFixedGround && !isDark(family!.variant);
  return variants.flatMap((_, variant) =>
    isDark(variant) && staysLight
      ? []
      : [
          {
            value: String(variant),
            label: tr('Variant {number}', { number: variant + 1 }),
            picture: themePicture(name, variant),
          },
        ],
  );
}

export const colorChoices: readonly Choice[] = Object.entries(palettes).map(([value, { label }]) => ({
  value,
  label,
  picture: address(`viewBox="0 0 96 18" width="96" height="18">${stripes(valuesOf(value), 0, 1, 16)}`),
}));

export const fontChoices: readonly Choice[] = fontPairs.map(pair => ({
  value: pair.join(' / '),
  label: pair.join(' / '),
  style: { fontFamily: `'${pair[0]}', '${substituteOf(pair[0]!).family}'` },
}));
