// How a run's text looks: the fonts of its pieces by script, and the fields that all of them share.
import type { Font } from '#docx/model/font.ts';
import type { WordTextRun } from '#docx/model/run.ts';
import { complexScriptFont, complexScriptPieces } from '#docx/read/fonts/complex-script.ts';
import { eastAsianFamily, eastAsianFont, eastAsianFontPieces } from '#docx/read/fonts/east-asian.ts';
import { drawnSymbols, portableFont } from '#docx/read/fonts/symbol-fonts.ts';
import { contrastingTextColor, resolvedTextFont } from '#docx/read/fonts/text-font.ts';
import type { FontFallbacks, WordFont } from '#docx/read/fonts/word-font.ts';
import type { StyleResolver } from '#docx/read/styles/style-resolver.ts';
import type { WordTheme } from '#docx/read/styles/theme.ts';
import { openTypeFeatures } from './typography.ts';

/**
 * Without what differs from piece to piece or belongs to the single run, so that one record can
 * serve all pieces.
 */
type RunFields = Partial<Omit<WordTextRun, 'text' | 'font' | 'source'>>;

export interface TextPiece {
  readonly text: string;
  /** What is drawn instead. */
  readonly display?: string;
  readonly font: Font;
  /**
   * Set only on East Asian pieces, and only if the run names a language for them.
   */
  readonly language?: string;
}

/** The looks of a document's fonts, each made once, so that equal runs share their font records. */
export class RunLooks {
  readonly #styles: StyleResolver;
  /**
   * Keyed by the font object itself, then by the ground behind the text. Equal fonts in separate
   * objects get separate looks, and a font changed after its first use would still get the old
   * look.
   */
  readonly #looks = new WeakMap<WordFont, Map<string, RunLook>>();

  constructor(styles: StyleResolver) {
    this.#styles = styles;
  }

  /** `background` is what stands behind the text, for text whose color follows it. */
  of(font: WordFont, background?: string): RunLook {
    // The run's own shading hides what is behind it, so it comes first. A font with a fixed color
    // always gets the empty ground, and so a single look whatever the background.
    const ground = font.automaticColor ? (font.shading ?? background ?? '') : '';
    let known = this.#looks.get(font);
    if (known === undefined) this.#looks.set(font, (known = new Map()));
    let look = known.get(ground);
    if (look === undefined) {
      const color = contrastingTextColor(ground);
      // A copy, because the font is the key here and may stand on other grounds, where its color
      // differs.
      const colored = color && color !== font.color ? { ...font, color } : font;
      look = new RunLook(colored, this.#styles.theme, this.#styles.withFontFallbacks);
      known.set(ground, look);
    }
    return look;
  }
}

export class RunLook {
  readonly wordFont: WordFont;
  /** The font of the run's own text; of a right-to-left or complex-script run its complex-script one. */
  readonly font: Font;
  /** What every piece of the run carries. */
  readonly fields: RunFields;
  readonly #complex: Font | undefined;
  readonly #isComplex: boolean;
  readonly #theme: WordTheme;
  readonly #withFontFallbacks: FontFallbacks;
  /**
   * By family, so that pieces in the same family share one font record.
   */
  readonly #eastAsian = new Map<string, Font>();

  constructor(wordFont: WordFont, theme: WordTheme, withFontFallbacks: FontFallbacks) {
    this.wordFont = wordFont;
    this.#theme = theme;
    this.#withFontFallbacks = withFontFallbacks;
    const font = withFontFallbacks(portableFont(textFont(wordFont)));
    this.#complex = complexScriptFont(wordFont, font, withFontFallbacks);
    this.#isComplex = Boolean(wordFont.rtl || wordFont.isComplex);
    // Without a complex-script font, such a run keeps its ordinary one.
    this.font = (this.#isComplex && this.#complex) || font;
    this.fields = fieldsOf(wordFont);
  }

  /** The text cut where its font changes. */
  pieces(text: string): readonly TextPiece[] {
    // Symbols that are drawn as other characters keep the whole run in one piece, with the
    // original text beside what is drawn.
    const display = drawnSymbols(text, this.font);
    if (display !== text) return [{ text, display, font: this.font }];
    // Printable ASCII, tabs and line feeds need no cutting, which spares most Latin text the two
    // passes below. Complex runs use one font throughout.
    if (this.#isComplex || !/[^\x20-\x7e\t\n]/.test(text)) return [{ text, font: this.font }];
    return complexScriptPieces(text).flatMap(piece =>
      piece.complex ? [{ text: piece.text, font: this.#complex ?? this.font }] : this.#latin(piece.text),
    );
  }

  /**
   * Takes what is left after the complex-script pieces are cut out, and cuts it again where East
   * Asian text begins or ends.
   */
  #latin(text: string): TextPiece[] {
    const { fontHint, eastAsiaLanguage } = this.wordFont;
    return eastAsianFontPieces(text, fontHint, eastAsiaLanguage).map(piece =>
      piece.eastAsian
        ? {
            text: piece.text,
            font: this.#eastAsianFont(piece.text),
            ...(eastAsiaLanguage && { language: eastAsiaLanguage }),
          }
        : { text: piece.text, font: this.font },
    );
  }

  #eastAsianFont(text: string): Font {
    const family = eastAsianFamily(this.wordFont, this.#theme, text);
    // Returning the same record, not an equal one, keeps the sharing intact.
    if (family === undefined || family === this.font.family) return this.font;
    let found = this.#eastAsian.get(family);
    if (found === undefined) {
      // The fallbacks and the alternative belong to the run's own family, so they are left out
      // before the new family gets its own.
      const { fallbackFamilies: _, alternativeFamily: __, ...rest } = this.font;
      found = eastAsianFont(this.#withFontFallbacks({ ...rest, family }), family);
      this.#eastAsian.set(family, found);
    }
    return found;
  }
}

function textFont(font: WordFont): Font {
  const text = resolvedTextFont(font);
  // Kerning begins at this size: with a threshold of 14, text of 12 goes without and text of 14
  // has it. Zero or nothing leaves it off.
  const threshold = font.kerningThreshold ?? 0;
  return {
    ...text,
    fontFeatureSettings: openTypeFeatures({ ligatures: 'none', ...font.typography }),
    ...(threshold > 0 && font.size >= threshold && { kerning: true }),
  };
}

/**
 * Fields that are off or empty are left out rather than set to false or undefined; a `position` of
 * 0 is left out too.
 */
function fieldsOf(font: WordFont): RunFields {
  const { highlight, shading, shadingPattern, border, position, language, bidiLanguage } = font;
  return {
    ...(font.hidden && { hidden: true }),
    ...(font.caps && { caps: true }),
    ...(font.smallCaps && { smallCaps: true }),
    ...(position && { position }),
    ...(border && { border }),
    ...(highlight && { highlight }),
    ...(shading && { shading }),
    ...(shadingPattern && { shadingPattern }),
    ...(language && { language }),
    ...(bidiLanguage && { bidiLanguage }),
    ...(font.noProof && { noProof: true }),
  };
}
