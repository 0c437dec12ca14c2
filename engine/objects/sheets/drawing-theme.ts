// What drawings of a workbook take from its theme.
import type { XmlNode } from '#core/xml/node.ts';
import { usualColors } from '#drawing/colors/color-names.ts';
import type { PartContext } from '#pptx/reading/part-context.ts';
import { readThemeStyles } from '#pptx/reading/slides/theme-record.ts';
import type { ThemeStyles } from '#pptx/reading/theme-styles.ts';

const remembered = new WeakMap<XmlNode, ThemeStyles>();
const usual = readThemeStyles(undefined);

/** Read once for each theme; the usual theme where there is none. */
export function drawingTheme(theme: XmlNode | undefined): ThemeStyles {
  if (!theme) return usual;
  let styles = remembered.get(theme);
  if (!styles) remembered.set(theme, (styles = readThemeStyles(theme)));
  return styles;
}

/**
 * The context in which shared readers of DrawingML text find their way. Text in sheets has neither links to
 * slides nor pictures as bullets, and the readers of text ask for nothing else of a deck.
 */
export function sheetTextContext(path: string, theme: ThemeStyles): PartContext {
  const context = {
    path,
    colors: usualColors,
    theme,
    emuPerUnit: 9525,
    slidePaths: [],
    package: { link: () => undefined },
    pictures: { embedded: () => undefined },
  };
  return context as unknown as PartContext;
}
