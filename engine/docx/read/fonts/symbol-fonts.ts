// Text in symbol fonts, drawn with the Unicode characters that look the same: few systems have those fonts.
import type { Font } from '#docx/model/font.ts';
import { symbolText } from '#drawing/text/symbol-characters.ts';

/** Has the characters that other fonts lack; the application brings it along. */
const PORTABLE = 'Noto Sans Symbols 2';

const isSymbolFont = (family: string): boolean => symbolText('', family) !== undefined;

/** The font that a symbol font's characters are drawn in. It remembers the family that the text asks for. */
export function portableFont(font: Font): Font {
  if (!isSymbolFont(font.family)) return font;
  const fallbackFamilies = ['Arial', PORTABLE, ...(font.fallbackFamilies ?? [])];
  return { ...font, family: 'Arial', fallbackFamilies, runFamily: font.family };
}

/** What is drawn for a text in its font; the text itself where it isn't a symbol font's, or has no like. */
export function drawnSymbols(text: string, font: Font): string {
  return font.runFamily === undefined ? text : (symbolText(text, font.runFamily) ?? text);
}
