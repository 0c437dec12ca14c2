// The font of a piece of text: what measurers and painters take, and what Word adds to it.
import type { SceneFont } from '#types/scene.ts';

export interface Font extends SceneFont {
  /** `baseline` when absent. */
  readonly verticalAlign?: 'baseline' | 'superscript' | 'subscript';
  readonly underlineStyle?: string;
  /** The color was `auto`: text takes the color that its background asks for. */
  readonly automaticColor?: boolean;
  readonly rtl?: boolean;
  readonly eastAsiaFamily?: string;
  readonly eastAsiaLanguage?: string;
  /** What the run itself asks for, on a font made for a complex-script stretch of it. */
  readonly runFamily?: string;
  readonly runSize?: number;
  readonly runBold?: boolean;
  readonly runItalic?: boolean;
  /** Keys of the fonts that the document carries for this family. */
  readonly embeddedFontKeys?: readonly string[];
}
