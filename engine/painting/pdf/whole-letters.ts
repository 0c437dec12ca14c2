// Fonts draw many Arabic letters as two glyphs, their dots and a form, and the canvas sets the letter's text around both.
// Many readers don't know such texts, and others see a gap there and divide the word.

/** Whether a text has letters that fonts put together from several glyphs, or points. */
export const hasComposedLetters = (text: string): boolean =>
  /[\p{Script=Arabic}\p{Script=Hebrew}]/u.test(text);

/** Another code for a glyph that stands for this text, in hexadecimal digits; nothing where its font can't have any. */
export type CodeOf = (font: string, glyph: string, text: string) => string | undefined;

const step = /\/(\w+) -?[\d.]+ Tf|\/Span<<\/ActualText <feff([\da-f]*)> >> BDC\n([^()]*?)EMC/gi;
/** The canvas counts a blank of another font as part of the letter before it. */
const blankBehind = /^((?:[\da-f]{4})+?)(?:0020)+$/i;
const glyphs = /<((?:[\da-f]{4})+)> Tj/gi;

/**
 * The content of a page in which the last glyph of each letter, its form, has the letter's text, and the others have none:
 * by their codes, or else by a text beside each.
 */
export function withWholeLetters(content: string, codeOf: CodeOf): string {
  let font = '';
  return content.replace(step, (whole, nextFont?: string, text = '', body = '') => {
    font = nextFont ?? /\/(\w+) -?[\d.]+ Tf/.exec(body)?.[1] ?? font;
    if (nextFont !== undefined) return whole;
    const shown = Array.from((body as string).matchAll(glyphs), match => match[1]!.match(/.{4}/g)!);
    const all = shown.flat();
    const own = text.replace(blankBehind, '$1');
    const codes = all.map((glyph, at) => codeOf(font, glyph, at === all.length - 1 ? own : ''));
    if (codes.every(code => code !== undefined)) {
      let at = 0;
      return body.replace(glyphs, (_: string, run: string) => {
        const next = codes.slice(at, (at += run.length / 4));
        return `<${next.join('')}> Tj`;
      });
    }
    if (shown.length < 2) return whole;
    let place = 0;
    return body.replace(
      glyphs,
      (each: string) =>
        `/Span<</ActualText <feff${++place === shown.length ? text : ''}> >> BDC\n${each}\nEMC`,
    );
  });
}
