// The alphabets that a formula may set letters in: each has letters of its own among the signs of mathematics.

/** By the names that files give them: where capitals and digits begin, in regular and in bold. */
const alphabets: Readonly<
  Record<string, { readonly letters: readonly [number, number]; readonly digits?: number }>
> = {
  script: { letters: [0x1d49c, 0x1d4d0] },
  fraktur: { letters: [0x1d504, 0x1d56c] },
  'double-struck': { letters: [0x1d538, 0x1d538], digits: 0x1d7d8 },
  'sans-serif': { letters: [0x1d5a0, 0x1d5d4], digits: 0x1d7e2 },
  monospace: { letters: [0x1d670, 0x1d670], digits: 0x1d7f6 },
};

/** These were signs before the alphabets came, and stand elsewhere. */
const elsewhere: Readonly<Record<string, string>> = {
  script: 'B\u212cE\u2130F\u2131H\u210bI\u2110L\u2112M\u2133R\u211be\u212fg\u210ao\u2134',
  fraktur: 'C\u212dH\u210cI\u2111R\u211cZ\u2128',
  'double-struck': 'C\u2102H\u210dN\u2115P\u2119Q\u211aR\u211dZ\u2124',
};

/** The text in an alphabet; signs that it lacks stay as they are. */
export function inAlphabet(text: string, name: string, isBold: boolean): string {
  const alphabet = alphabets[name];
  if (!alphabet) return text;
  const own = isBold && alphabet.letters[1] !== alphabet.letters[0] ? '' : (elsewhere[name] ?? '');
  return Array.from(text, letter => {
    const at = own.indexOf(letter);
    if (at >= 0 && at % 2 === 0) return own[at + 1]!;
    const begin = alphabet.letters[isBold ? 1 : 0];
    const code = letter.codePointAt(0)!;
    if (letter >= 'A' && letter <= 'Z') return String.fromCodePoint(begin + code - 0x41);
    if (letter >= 'a' && letter <= 'z') return String.fromCodePoint(begin + 26 + code - 0x61);
    const isDigit = alphabet.digits !== undefined && letter >= '0' && letter <= '9';
    return isDigit ? String.fromCodePoint(alphabet.digits + code - 0x30) : letter;
  }).join('');
}

/** Where the slanted letters of formulas begin, by the letters that they stand for; then bold ones, and those that are both. */
const slanted: readonly (readonly [from: string, to: string, begin: number, bold: number, both: number])[] = [
  ['A', 'Z', 0x1d434, 0x1d400, 0x1d468],
  ['a', 'z', 0x1d44e, 0x1d41a, 0x1d482],
  ['α', 'ω', 0x1d6fc, 0x1d6c2, 0x1d736],
  ['0', '9', 0x30, 0x1d7ce, 0x1d7ce],
];

/** The letter of mathematics for a plain one that is bold (`b`), slanted (`i`), both (`bi`) or neither (`p`). */
export function mathLetter(character: string, style: string): string {
  if (character === 'h' && style === 'i') return '\u210e';
  const block = slanted.find(([from, to]) => character >= from && character <= to && character.length === 1);
  const begin = block?.[{ i: 2, b: 3, bi: 4 }[style] ?? 0];
  if (!block || typeof begin !== 'number') return character;
  return String.fromCodePoint(begin + character.charCodeAt(0) - block[0].charCodeAt(0));
}

/** The other way round. */
export function plainLetter(character: string): string {
  if (character === '\u210e') return 'h';
  const code = character.codePointAt(0) ?? 0;
  const block = slanted.find(
    ([from, to, begin]) => code >= begin && code <= begin + to.charCodeAt(0) - from.charCodeAt(0),
  );
  return block ? String.fromCharCode(block[0].charCodeAt(0) + code - block[2]) : character;
}

/** The plain letter for any of them, also for bold ones. */
export function bareLetter(character: string): string {
  const code = character.codePointAt(0) ?? 0;
  for (const [from, to, , ...heavy] of slanted) {
    const begin = heavy.find(each => code >= each && code <= each + to.charCodeAt(0) - from.charCodeAt(0));
    if (begin !== undefined) return String.fromCharCode(from.charCodeAt(0) + code - begin);
  }
  return plainLetter(character);
}
