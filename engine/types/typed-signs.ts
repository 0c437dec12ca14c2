// Typeset signs, and those on keyboards that many write in their place.

const typeset: Readonly<Record<string, RegExp>> = {
  "'": /[‘’‚‛ʼ]/g,
  '"': /[“”„‟]/g,
  '-': /[‐‑–—−]/g,
  ' ': /[\u00A0\u2009\u202F]/g,
};

/** As it would be typed, sign for sign. */
export const asTyped = (text: string): string =>
  Object.entries(typeset).reduce((typed, [sign, others]) => typed.replace(others, sign), text);

/** The new text with the typeset signs of the old one, where it has as many of them. */
export function typesetLike(text: string, old: string): string {
  let result = text;
  for (const sign of Object.keys(typeset)) {
    const signs = [...old].filter(each => asTyped(each) === sign);
    if (result.split(sign).length - 1 === signs.length)
      result = result.replaceAll(sign, () => signs.shift()!);
  }
  return result;
}

/** For a regular expression: quotation marks and apostrophes as keyboards have them also stand for curved ones. */
export const withCurvedQuotes = (escaped: string): string =>
  escaped.replaceAll("'", "['‘’]").replaceAll('"', '["“”„]');
