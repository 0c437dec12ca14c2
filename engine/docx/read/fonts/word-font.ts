// A run's font as its properties give it, before the text is split by script, and the run properties that
// inherit with it.
import type { Font } from '#docx/model/font.ts';
import type { ShadingPattern, TextBorder } from '#docx/model/run.ts';
import type { Typography } from '#docx/read/runs/typography.ts';

export interface WordFont extends Font {
  /** The selector of the theme's East Asian face, such as `minorEastAsia`. */
  readonly eastAsiaTheme?: string;
  /** `eastAsia` gives characters that both faces have to the East Asian one. */
  readonly fontHint?: string;
  /** All of the text is in the complex-script face, also its digits and blanks. */
  readonly isComplex?: boolean;
  readonly complexFamily?: string;
  readonly complexSize?: number;
  readonly complexBold?: boolean;
  readonly complexItalic?: boolean;
  /** Points from which on letters are kerned. */
  readonly kerningThreshold?: number;
  readonly highlight?: string;
  readonly caps?: boolean;
  readonly smallCaps?: boolean;
  readonly hidden?: boolean;
  readonly position?: number;
  readonly shading?: string;
  readonly shadingPattern?: ShadingPattern;
  readonly border?: TextBorder;
  readonly typography?: Typography;
  readonly language?: string;
  readonly bidiLanguage?: string;
  readonly noProof?: boolean;
}

/** Completes a font with the families that the host can draw it with. */
export type FontFallbacks = (font: Font) => Font;
