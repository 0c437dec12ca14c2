// Fonts draw many Arabic letters as two glyphs, a form and its dots, and the canvas sets the letter's text around both.
// Readers see a gap between them and divide the word there: with a text for each glyph they don't.
import { fromLatin1, latin1 } from './pdf-syntax.ts';

/** Whether a text has letters that fonts put together from several glyphs. */
export const hasComposedLetters = (text: string): boolean => /\p{Script=Arabic}/u.test(text);

const letter = /\/Span<<\/ActualText (<[\da-f]+>) >> BDC\n([^()]*?)EMC/gi;
const glyph = /<[\da-f]+> Tj/gi;

/** The content of a page in which the last glyph of each letter has its text, and the others have none. */
export function withWholeLetters(content: Uint8Array): Uint8Array {
  const changed = latin1(content).replace(letter, (whole, text: string, body: string) => {
    const count = body.match(glyph)?.length ?? 0;
    if (count < 2) return whole;
    let place = 0;
    return body.replace(
      glyph,
      shown => `/Span<</ActualText ${++place === count ? text : '<feff>'} >> BDC\n${shown}\nEMC`,
    );
  });
  return fromLatin1(changed);
}
