// What drawings of a workbook take from its theme.
import { remembered } from '#core/lists/remembered.ts';
import type { XmlNode } from '#core/xml/node.ts';
import { readThemeStyles, type ThemeStyles } from '#drawing/theme/theme-styles.ts';

const stylesOf = remembered((theme: XmlNode) => readThemeStyles(theme));
const usual = readThemeStyles(undefined);

/** Read once for each theme; the usual theme where there is none. */
export function drawingTheme(theme: XmlNode | undefined): ThemeStyles {
  return theme ? stylesOf(theme) : usual;
}
