// The color behind the pages.
import { attr, attrIfAny, child, type XmlNode } from '#core/xml/node.ts';
import { switchOf } from '#docx/read/markup.ts';
import { wordThemeColor } from '#docx/read/runs/theme-colors.ts';
import type { WordTheme } from '#docx/read/styles/theme.ts';

/** The document's background as `#RRGGBB`, where its settings say that it is shown. */
export function pageColorOf(
  root: XmlNode,
  settings: XmlNode | undefined,
  theme: WordTheme,
): string | undefined {
  const background = child(root, 'background');
  const color = wordThemeColor(background, theme)?.slice(1) ?? attr(background, 'color');
  const shown =
    attrIfAny(background, 'color') !== undefined || attrIfAny(background, 'themeColor') !== undefined;
  if (!shown || !switchOf(settings, 'displayBackgroundShape')) return undefined;
  return /^[0-9a-f]{6}$/i.test(color) ? `#${color.toUpperCase()}` : undefined;
}
