// The colors and fonts of a workbook's theme.

import type { ThemeFamily } from '#drawing/theme/theme-family.ts';

export interface Theme {
  /** As "#RRGGBB" in the order that cell formats count: light 1, dark 1, light 2, dark 2, accents 1 to 6, links. */
  readonly colors: readonly string[];
  readonly majorFont: string;
  readonly minorFont: string;
  /** What its colors are called. */
  readonly colorSchemeName?: string;
  readonly family?: ThemeFamily;
}
