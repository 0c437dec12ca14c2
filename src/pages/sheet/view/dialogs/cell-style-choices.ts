// The tiles of the cell styles gallery, in the colors of the workbook's theme.
import type { Choice } from '#pages/shared/commands/ribbon.ts';
import { builtInStyles } from '#xlsx/edit/data/formats/cell-styles.ts';
import type { ColorChoice } from '#xlsx/model/style.ts';
import { applyColorTint } from '#xlsx/read/styles/colors.ts';
import { cellStyleName } from './cell-style-names.ts';

/** `own` are the names of styles that only this workbook has. */
export function cellStyleChoices(theme: readonly string[], own: readonly string[]): readonly Choice[] {
  const css = (color: ColorChoice | undefined) => {
    if (typeof color !== 'object') return color;
    return applyColorTint(theme[color.theme] ?? '#000000', color.tint ?? 0);
  };
  const builtIn = builtInStyles.map(({ name, font, fill, border }) => ({
    value: name,
    label: cellStyleName(name),
    style: {
      color: css(font?.color) ?? '#000000',
      background: css(fill) ?? '#FFFFFF',
      fontWeight: font?.bold ? 700 : 400,
      fontStyle: font?.italic ? 'italic' : 'normal',
      textDecoration: font?.underline ? 'underline' : 'none',
      borderBottom: border?.bottom ? `2px solid ${css(border.bottom.color)}` : 'none',
    },
  }));
  return [...own.map(name => ({ value: name, label: name })), ...builtIn];
}
