// The colors of a theme as objects refer to them, for color menus.
import { type ColorsBySlot, resolveColorText } from '#drawing/colors/color-text.ts';
import type { ColorChoice } from '#pages/shared/commands/ribbon.ts';
import { themePalette } from '#pages/shared/pickers/theme-palette.ts';

function changeOf(lighter: number): string {
  if (lighter === 0) return '';
  const kept = `|lumMod=${(100 - Math.abs(lighter)) * 1000}`;
  return lighter > 0 ? `${kept}|lumOff=${lighter * 1000}` : kept;
}

const known = new WeakMap<ColorsBySlot, readonly ColorChoice[]>();

/** The same list for the same colors. */
export function objectPalette(colors: ColorsBySlot): readonly ColorChoice[] {
  let palette = known.get(colors);
  if (!palette) {
    palette = themePalette((slot, lighter) => {
      const value = `theme:${slot}${changeOf(lighter)}`;
      const color = resolveColorText(value, colors);
      return color ? { value, color } : undefined;
    });
    known.set(colors, palette);
  }
  return palette;
}
