// What drawings of a workbook take from its theme.
import type { XmlNode } from '#core/xml/node.ts';
import { readThemeStyles, type ThemeStyles } from '#drawing/theme/theme-styles.ts';

const remembered = new WeakMap<XmlNode, ThemeStyles>();
const usual = readThemeStyles(undefined);

/** Read once for each theme; the usual theme where there is none. */
export function drawingTheme(theme: XmlNode | undefined): ThemeStyles {
  if (!theme) return usual;
  let styles = remembered.get(theme);
  if (!styles) remembered.set(theme, (styles = readThemeStyles(theme)));
  return styles;
}
