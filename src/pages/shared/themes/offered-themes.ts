// The themes, colors and fonts that documents of all kinds are offered.
import { themeColorSlots } from '#drawing/theme/theme-scheme.ts';
import type { ThemeLook } from '#drawing/theme/write-theme.ts';
import type { Choice } from '#pages/shared/commands/ribbon.ts';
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

/** A palette with fonts that go with it. */
const themes: Readonly<Record<string, number>> = {
  Classic: 0,
  Harbor: 2,
  Meadow: 6,
  Clay: 3,
  Plum: 8,
  Slate: 7,
  Citrus: 0,
  Berry: 4,
};

const colorsOf = (name: string) => {
  const values = palettes[name]!.colors.split(' ');
  return Object.fromEntries(themeColorSlots.map((slot, index) => [slot, `#${values[index]}`]));
};

export function colorLook(name: string): ThemeLook | undefined {
  return Object.hasOwn(palettes, name) ? { colorSchemeName: name, colors: colorsOf(name) } : undefined;
}

export function fontLook(name: string): ThemeLook | undefined {
  const pair = fontPairs.find(each => each.join(' / ') === name);
  return pair && { fontSchemeName: pair[0], fonts: { heading: pair[0], body: pair[1] } };
}

export function themeLook(name: string): ThemeLook | undefined {
  if (!Object.hasOwn(themes, name)) return undefined;
  return { ...colorLook(name), ...fontLook(fontPairs[themes[name]!]!.join(' / ')) };
}

const address = (svg: string) =>
  `data:image/svg+xml,${encodeURIComponent(`<svg xmlns="http://www.w3.org/2000/svg" ${svg}</svg>`)}`;

const stripes = (name: string, x: number, y: number, size: number) =>
  [4, 5, 6, 7, 8, 9]
    .map((slot, index) => {
      const color = palettes[name]!.colors.split(' ')[slot];
      return `<rect x="${x + index * size}" y="${y}" width="${size}" height="${size}" fill="#${color}"/>`;
    })
    .join('');

export const themeChoices: readonly Choice[] = Object.entries(themes).map(([name, fonts]) => {
  const [, , ink] = palettes[name]!.colors.split(' ');
  const heading = fontPairs[fonts]![0];
  const text = `<text x="8" y="34" font-family="${heading}" font-size="26" fill="#${ink}">Aa</text>`;
  const frame = '<rect x=".5" y=".5" width="95" height="53" fill="#fff" stroke="#c8ccd2"/>';
  return {
    value: name,
    label: palettes[name]!.label,
    picture: address(`viewBox="0 0 96 54" width="96" height="54">${frame}${text}${stripes(name, 8, 41, 8)}`),
  };
});

export const colorChoices: readonly Choice[] = Object.entries(palettes).map(([value, { label }]) => ({
  value,
  label,
  picture: address(`viewBox="0 0 96 18" width="96" height="18">${stripes(value, 0, 1, 16)}`),
}));

export const fontChoices: readonly Choice[] = fontPairs.map(pair => ({
  value: pair.join(' / '),
  label: pair.join(' / '),
  style: { fontFamily: pair[0] },
}));
