// The theme of a master: its eight colors in the slots that stand for them today, and its two typefaces.
import { usualTheme } from '#drawing/theme/usual-theme.ts';
import type { ColorScheme } from '#legacy/presentation/read/deck.ts';
import { attributeText } from '#legacy/shared/markup.ts';

const usualScheme: ColorScheme = 'FFFFFF 000000 808080 000000 BBE0E3 333399 009999 99CC00'.split(' ');

/** Half of one color and half of another. */
const mixed = (one: string, other: string): string =>
  [0, 2, 4]
    .map(
      at => (Number.parseInt(one.slice(at, at + 2), 16) + Number.parseInt(other.slice(at, at + 2), 16)) >> 1,
    )
    .map(part => part.toString(16).padStart(2, '0'))
    .join('')
    .toUpperCase();

export interface ThemeFonts {
  readonly title: string | undefined;
  readonly body: string | undefined;
}

export function themeXml(scheme: ColorScheme = usualScheme, fonts: ThemeFonts): string {
  const [ground, text, shadow, title, fill, accent, link, followed] = scheme as readonly string[] &
    readonly [string, string, string, string, string, string, string, string];
  const colors = {
    dk1: text,
    lt1: ground,
    dk2: title,
    lt2: shadow,
    accent1: fill,
    accent2: accent,
    // Old schemes have two colors for fills; charts of today want six.
    accent3: mixed(fill, text),
    accent4: mixed(accent, text),
    accent5: mixed(fill, ground),
    accent6: mixed(accent, ground),
    hlink: link,
    folHlink: followed,
  };
  const slots = Object.entries(colors).map(
    ([slot, color]) => `<a:${slot}><a:srgbClr val="${color}"/></a:${slot}>`,
  );
  const face = (element: string, name: string | undefined) =>
    `<a:${element}><a:latin typeface="${attributeText(name || 'Arial')}"/><a:ea typeface=""/><a:cs typeface=""/></a:${element}>`;
  return usualTheme
    .replace(
      /<a:clrScheme .*?<\/a:clrScheme>/s,
      () => `<a:clrScheme name="Slides">${slots.join('')}</a:clrScheme>`,
    )
    .replace(
      /<a:fontScheme .*?<\/a:fontScheme>/s,
      () =>
        `<a:fontScheme name="Slides">${face('majorFont', fonts.title)}${face('minorFont', fonts.body)}</a:fontScheme>`,
    );
}
