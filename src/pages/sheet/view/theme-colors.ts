// The workbook's theme as color menus offer it.
import type { ColorChoice } from '#pages/shared/commands/ribbon.ts';
import { themePalette, themeSlots } from '#pages/shared/pickers/theme-palette.ts';
import { applyColorTint } from '#xlsx/read/styles/colors.ts';

/** For cells, which follow the theme later on: `theme:4:0.4`. */
export const themeColors = (theme: readonly string[]): readonly ColorChoice[] =>
  themePalette((slot, lighter) => {
    const place = themeSlots.indexOf(slot);
    const tint = lighter / 100;
    return { value: `theme:${place}:${tint}`, color: applyColorTint(theme[place] ?? '#000000', tint) };
  });

/** For what stores only how a color looks now. */
export const fixedThemeColors = (theme: readonly string[]): readonly ColorChoice[] =>
  themeColors(theme).map(choice => ({ ...choice, value: choice.color }));
