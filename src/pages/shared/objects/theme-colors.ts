// The colors of a theme as objects refer to them, for color menus.
import { remembered } from '#core/lists/remembered.ts';
import { type ColorsBySlot, resolveColorText, themeSlot } from '#drawing/colors/color-text.ts';
import type { ColorText } from '#drawing/model/paint.ts';
import type { ColorChoice } from '#pages/shared/commands/ribbon.ts';
import { themePalette, themeSlots } from '#pages/shared/pickers/theme-palette.ts';

function changeOf(lighter: number): string {
  if (lighter === 0) return '';
  const kept = `|lumMod=${(100 - Math.abs(lighter)) * 1000}`;
  return lighter > 0 ? `${kept}|lumOff=${lighter * 1000}` : kept;
}

/**
 * What objects store for a color of the menus above texts and cells, which name a shade of the theme in ways of their own:
 * `theme:4:0.4` in workbooks, `accent1:-BF:2E74B5` in documents.
 */
export function objectColor(value: string): ColorText | null {
  if (value === 'auto') return null;
  const [, place, tint] = /^theme:(\d+):(-?[\d.]+)$/.exec(value) ?? [];
  if (place !== undefined)
    return `theme:${themeSlots[Number(place)]}${changeOf(Math.round(Number(tint) * 100))}`;
  const [, name, sign, part] = /^([a-z]+\d?):(-?)([\dA-F]*):/i.exec(value) ?? [];
  if (name === undefined || name === 'theme') return value;
  const changed = part ? Math.round(100 - Number.parseInt(part, 16) / 2.55) : 0;
  return `theme:${themeSlot(name)}${changeOf(sign ? -changed : changed)}`;
}

/** The same list for the same colors. */
export const objectPalette = remembered((colors: ColorsBySlot): readonly ColorChoice[] =>
  themePalette((slot, lighter) => {
    const value = `theme:${slot}${changeOf(lighter)}`;
    const color = resolveColorText(value, colors);
    return color ? { value, color } : undefined;
  }),
);
