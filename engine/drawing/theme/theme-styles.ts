// What readers take from the theme behind a part.
import type { XmlNode } from '#core/xml/node.ts';
import type { ColorContext } from '#drawing/colors/read-color.ts';
import { type FormatScheme, readFormatScheme } from './format-scheme.ts';
import { readThemeScheme, type ThemeScheme } from './theme-scheme.ts';

/** The theme behind a part, ready for its readers. */
export interface ThemeStyles extends ThemeScheme {
  readonly format: FormatScheme;
  /** The theme's own part, whose relationships name the pictures of its fills. */
  readonly path?: string;
}

/** Colors, fonts and styles of a theme part's tree; the usual theme where there is none. */
export function readThemeStyles(theme: XmlNode | undefined): ThemeStyles {
  return { ...readThemeScheme(theme), format: readFormatScheme(theme) };
}

/** Where a style is used: it takes its colors, fills and lines from there. */
export interface StyleUser {
  readonly colors: ColorContext;
  readonly theme: ThemeStyles;
}
