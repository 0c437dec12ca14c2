// The colors of a document's theme, as pickers offer them.
import { stylesOf } from '#docx/edit/format/inherited-look.ts';
import type { WordDocumentModel } from '#docx/model/document.ts';
import { resolveThemeColor } from '#docx/read/runs/theme-colors.ts';
import type { ColorChoice } from '#pages/shared/commands/ribbon.ts';
import { type ThemeSlot, themePalette } from '#pages/shared/pickers/theme-palette.ts';

const storedNames: Readonly<Partial<Record<ThemeSlot, string>>> = {
  lt1: 'background1',
  dk1: 'text1',
  lt2: 'background2',
  dk2: 'text2',
};

/** Colors of the theme travel as slot, tint or shade (behind a minus sign), and what they look like now. */
export function themeColors(model: WordDocumentModel): readonly ColorChoice[] {
  const { theme } = stylesOf(model);
  return themePalette((slot, lighter) => {
    const name = storedNames[slot] ?? slot;
    const kept = Math.round(255 * (1 - Math.abs(lighter) / 100));
    const part = lighter === 0 ? '' : kept.toString(16).toUpperCase();
    const color = resolveThemeColor(
      name,
      lighter > 0 ? part : undefined,
      lighter < 0 ? part : undefined,
      theme,
    );
    return color ? { value: `${name}:${lighter < 0 ? '-' : ''}${part}:${color}`, color } : undefined;
  });
}
