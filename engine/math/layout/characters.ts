// What a character is in a formula: how it is spaced, and which letters stand for the alphabets of mathematics.
import type { LetterStyle } from '#math/model/math-node.ts';

export type AtomClass = 'ord' | 'bin' | 'rel' | 'open' | 'close' | 'punct' | 'op';

const classes: readonly (readonly [AtomClass, string])[] = [
  ['bin', '+−-±∓×÷⋅·∗*∘∙∪∩∧∨∖≀⊌⊍⊎⊓⊔⋎⋏⋒⋓'],
  ['rel', '=<>:∝'],
  ['open', '([{⟨⌊⌈'],
  ['close', ')]}⟩⌋⌉!'],
  ['punct', ',;'],
  ['op', '∑∏∐∫∬∭∮∯∰∱∲∳⋃⋂⋁⋀'],
  ['ord', '∴∵⋮⋯⋰⋱⊤'],
];

/** Of the blocks of arrows and of signs, all that the table above doesn't name. */
const blocks: readonly (readonly [from: number, to: number, AtomClass])[] = [
  [0x2190, 0x21ff, 'rel'],
  [0x2208, 0x220d, 'rel'],
  [0x2223, 0x2226, 'rel'],
  [0x2234, 0x2292, 'rel'],
  [0x2295, 0x22a1, 'bin'],
  [0x22a2, 0x22b8, 'rel'],
  [0x22b9, 0x22c7, 'bin'],
  [0x22c8, 0x22ff, 'rel'],
  [0x27f0, 0x297f, 'rel'],
  [0x2a00, 0x2a1c, 'op'],
  [0x2a1d, 0x2a65, 'bin'],
  [0x2a66, 0x2aff, 'rel'],
];

const classOf = new Map(classes.flatMap(([name, signs]) => Array.from(signs, sign => [sign, name] as const)));

export function atomClass(character: string): AtomClass {
  const known = classOf.get(character);
  if (known) return known;
  const code = character.codePointAt(0) ?? 0;
  return blocks.find(([from, to]) => code >= from && code <= to)?.[2] ?? 'ord';
}

export interface ShownLetter {
  readonly text: string;
  readonly italic: boolean;
  readonly bold: boolean;
}

/** Only letters slant by themselves; digits and signs stand upright. */
const slants = /[\p{Script=Latin}\u03b1-\u03c9\u03d1\u03d5\u03d6\u03f0\u03f1\u03f5]/u;

/**
 * The letter and the face that show a character. Files name letters of formulas by the alphabets of mathematics, which
 * few typefaces have; the plain letter in a slanted or heavy face looks the same.
 */
export function shownLetter(character: string, style: LetterStyle): ShownLetter {
  const code = character.codePointAt(0)!;
  if (character === '-') return { text: '−', italic: false, bold: false };
  if (character === '\u210e') return { text: 'h', italic: true, bold: false };
  if (code >= 0x1d400 && code <= 0x1d7ff) return plainLetter(character, code);
  const isSlanted = (style === 'italic' || style === 'boldItalic') && slants.test(character);
  return { text: character, italic: isSlanted, bold: style === 'bold' || style === 'boldItalic' };
}

/** Letters come in blocks of 52, Greek ones of 58, digits of 10. */
function plainLetter(character: string, code: number): ShownLetter {
  const text = character.normalize('NFKC');
  // Open-faced digits have no plain likeness.
  if (code >= 0x1d7d8 && code < 0x1d7e2) return { text: character, italic: false, bold: false };
  if (code >= 0x1d7ce) return { text, italic: false, bold: code < 0x1d7d8 };
  if (code >= 0x1d6a8) {
    const block = Math.floor((code - 0x1d6a8) / 58);
    return { text, italic: block === 1 || block === 2 || block === 4, bold: block !== 1 };
  }
  const block = Math.floor((code - 0x1d400) / 52);
  const [bold, italic] = [
    [0, 2, 4, 7, 9, 11],
    [1, 2, 10, 11],
  ];
  // Script, Fraktur and open-faced letters have no plain likeness.
  const isOwn = block >= 3 && block <= 7;
  return {
    text: isOwn ? character : text,
    italic: italic!.includes(block),
    bold: !isOwn && bold!.includes(block),
  };
}
