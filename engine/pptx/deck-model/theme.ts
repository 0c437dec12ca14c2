// The theme of a deck or master: colors, fonts and the styles that shapes refer to by number.
import type { Fill } from '#drawing/model/paint.ts';
import type { FormatScheme } from '#drawing/theme/format-scheme.ts';
import type { ThemeFamily } from '#drawing/theme/theme-family.ts';
import type { ThemeColors } from '#drawing/theme/theme-scheme.ts';

/** From the names that shapes use (`bg1`, `tx1` …) to the theme's own slots. */
export type ColorMap = Readonly<Record<string, string>>;

export interface ThemeFont {
  readonly name: string;
  /** A CSS family list that stands in where the font is missing. */
  readonly webSafe?: string;
  readonly eastAsian?: string;
  readonly complexScript?: string;
  /** Typefaces by script, such as `Jpan`. */
  readonly scripts?: Readonly<Record<string, string>>;
}

export interface BackgroundStyle {
  /** 1001 for the theme's first background fill, 1002 for the second … */
  readonly idx: number;
  /** The scheme color that stands in the fill's place for it. */
  readonly color: string;
  readonly fill: Fill;
}

export interface SlideTheme {
  readonly themeName?: string;
  readonly colorSchemeName?: string;
  readonly fontSchemeName?: string;
  readonly family?: ThemeFamily;
  readonly colors: ThemeColors;
  readonly colorMap?: ColorMap;
  readonly fonts: { readonly heading: ThemeFont; readonly body: ThemeFont };
  /** The styles that shapes refer to by number. */
  readonly formatScheme?: FormatScheme;
  /** The fill that new shapes and lines get. */
  readonly objectDefaultFills?: { readonly shape?: Fill; readonly line?: Fill };
  /** Ready for a gallery. */
  readonly backgroundStyles?: readonly BackgroundStyle[];
}
