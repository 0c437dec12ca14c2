// What readers take from the theme behind a part.
import type { ColorContext } from '#drawing/colors/read-color.ts';
import type { FormatScheme } from '#drawing/theme/format-scheme.ts';
import type { ThemeScheme } from '#drawing/theme/theme-scheme.ts';

/** The theme behind a part, ready for its readers. */
export interface ThemeStyles extends ThemeScheme {
  readonly format: FormatScheme;
  /** The theme's own part, whose relationships name the pictures of its fills. */
  readonly path?: string;
}

/** Where a style is used: it takes its colors, fills and lines from there. */
export interface StyleUser {
  readonly colors: ColorContext;
  readonly theme: ThemeStyles;
}
