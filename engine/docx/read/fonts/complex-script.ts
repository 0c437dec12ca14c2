// The font of a run's Arabic, Hebrew, Thai and Indic characters, which Word sets apart from the others.
import type { Font } from '#docx/model/font.ts';
import { scriptOf } from './script-ranges.ts';
import type { FontFallbacks, WordFont } from './word-font.ts';

/** The font for complex-script pieces; nothing when they look like the run's other text. */
export function complexScriptFont(
  wordFont: WordFont,
  font: Font,
  withFontFallbacks: FontFallbacks,
): Font | undefined {
  const family = (wordFont.complexFamily ?? font.family).replace(/ \((?:Body|Headings) CS\)$/, '');
  const size = wordFont.complexSize ?? font.size;
  const bold = wordFont.complexBold ?? false;
  const italic = wordFont.complexItalic ?? false;
  const sameLook = size === font.size && bold === !!font.bold && italic === !!font.italic;
  if (family === font.family && sameLook) return undefined;
  const own = {
    size,
    bold,
    italic,
    runFamily: font.family,
    runSize: font.size,
    runBold: !!font.bold,
    runItalic: !!font.italic,
  };
  if (family === font.family) return { ...font, ...own };
  const { fallbackFamilies: _, alternativeFamily: __, ...rest } = font;
  return withFontFallbacks({ ...rest, family, ...own });
}

export interface ComplexPiece {
  readonly text: string;
  readonly complex: boolean;
}

const anyComplex = /[\u0590-\u10ff\u1780-\u18af\ufb1d-\ufdff\ufe70-\ufeff]/;

/** The text cut where it changes between complex scripts and others; spaces and marks stay with what precedes. */
export function complexScriptPieces(text: string): ComplexPiece[] {
  if (!anyComplex.test(text)) return [{ text, complex: false }];
  const pieces: { text: string; complex: boolean }[] = [];
  for (const char of text) {
    const last = pieces.at(-1);
    const complex = scriptOf(char.codePointAt(0)!)?.slot === 'cs';
    if (last && (last.complex === complex || /^[\p{M}\s\u200c-\u200f]$/u.test(char))) last.text += char;
    else pieces.push({ text: char, complex });
  }
  return pieces;
}

export const holdsComplexScript = (text: string): boolean =>
  complexScriptPieces(text).some(piece => piece.complex);
