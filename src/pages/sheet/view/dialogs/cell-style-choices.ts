// The tiles of the cell styles gallery, in the colors of the workbook's theme.
import type { Choice } from '#pages/shared/commands/ribbon.ts';
import type { OwnStyle } from '#pages/sheet/worker/session/told-to-page/own-styles.ts';
import { builtInStyles } from '#xlsx/edit/data/formats/cell-styles.ts';
import type { ColorChoice } from '#xlsx/model/style.ts';
import { applyColorTint } from '#xlsx/read/styles/colors.ts';
import { cellStyleName } from './cell-style-names.ts';

/**
 * What a style leaves open is drawn as black, regular text on white without a line. Of borders
 * only the bottom one is shown.
 */
const tile = ({ color, fill, line, bold, italic, underline }: Omit<OwnStyle, 'name'>) => ({
  color: color ?? '#000000',
  background: fill ?? '#FFFFFF',
  fontWeight: bold ? 700 : 400,
  fontStyle: italic ? 'italic' : 'normal',
  textDecoration: underline ? 'underline' : 'none',
  borderBottom: line ? `2px solid ${line}` : 'none',
});

/** Of styles that all workbooks have, too, the workbook's own definition counts. */
export function cellStyleChoices(theme: readonly string[], own: readonly OwnStyle[]): readonly Choice[] {
  // Colors given as text, and missing ones, pass unchanged. The others point into the theme by
  // position and are tinted; a position that the theme lacks counts as black, a missing tint as 0.
  const css = (color: ColorChoice | undefined) => {
    if (typeof color !== 'object') return color;
    return applyColorTint(theme[color.theme] ?? '#000000', color.tint ?? 0);
  };
  const builtIn = builtInStyles.map(({ name, builtinId, font, fill, border }) => {
    // Matched by the built-in id, not by name. A definition found replaces the usual look as a
    // whole; the two are not mixed.
    const defined = own.find(each => each.builtinId === builtinId);
    const usual = { ...font, color: css(font?.color), fill: css(fill), line: css(border?.bottom?.color) };
    return { value: name, label: cellStyleName(name), style: tile(defined ?? usual) };
  });
  // Own styles without a built-in id come first in the gallery. Those with one are left out here,
  // because the built-in tiles already use them. The value stays the name in the file, also where
  // the label is translated.
  const others = own.filter(({ builtinId }) => builtinId === undefined);
  return [...others.map(each => ({ value: each.name, label: each.name, style: tile(each) })), ...builtIn];
}
