// What the ribbon offers for formulas: structures with empty boxes, signs, and whole formulas. Each is written on one line.
import type { Choice } from '#pages/shared/commands/ribbon.ts';
import { tr } from '#types/tr.ts';
import { equationPicture } from './equation-picture.ts';

/**
 * The value serves twice: it is the formula that gets written into the equation, and the source
 * from which its picture is drawn. A change to it therefore changes the tile and the result
 * together.
 */
const choice = (value: string, label: string): Choice => ({
  value,
  label,
  // A getter, because drawing needs a canvas and the fonts of the page: loading this module draws
  // nothing, and a tile pays for its picture when it is first read. Copying a choice with a spread
  // would read the getter and draw at once.
  get picture() {
    return equationPicture(value);
  },
});

export interface StructureGallery {
  readonly label: string;
  readonly choices: readonly Choice[];
}

export const structureGalleries: readonly StructureGallery[] = [
  {
    label: tr('Fraction'),
    choices: [
      choice('()/()', tr('Stacked Fraction')),
      choice('〖〗⁄()', tr('Skewed Fraction')),
      choice('〖〗∕()', tr('Linear Fraction')),
      choice('(〖〗¦())', tr('Binomial')),
    ],
  },
  {
    label: tr('Script'),
    choices: [
      choice('〖〗^()', tr('Superscript')),
      choice('〖〗_()', tr('Subscript')),
      choice('〖〗_()^()', tr('Subscript and Superscript')),
      choice('(_()^())()', tr('Scripts in Front')),
    ],
  },
  {
    label: tr('Radical'),
    choices: [
      choice('√()', tr('Square Root')),
      choice('√(&)', tr('Root with Degree')),
      choice('√(3&)', tr('Cubic Root')),
    ],
  },
  {
    label: tr('Integral'),
    choices: [
      choice('∫▒〖〗', tr('Integral')),
      choice('∫_()^()▒〖〗', tr('Integral with Limits')),
      choice('∬▒〖〗', tr('Double Integral')),
      choice('∮▒〖〗', tr('Contour Integral')),
    ],
  },
  {
    label: tr('Large Operator'),
    choices: [
      choice('∑▒〖〗', tr('Sum')),
      choice('∑_()^()▒〖〗', tr('Sum with Limits')),
      choice('∑_()▒〖〗', tr('Sum with Lower Limit')),
      choice('∏_()^()▒〖〗', tr('Product')),
      choice('⋃_()▒〖〗', tr('Union ¦of sets')),
      choice('⋂_()▒〖〗', tr('Intersection')),
    ],
  },
  {
    label: tr('Bracket'),
    choices: [
      choice('()', tr('Parentheses')),
      choice('[]', tr('Square Brackets')),
      choice('{}', tr('Braces')),
      choice('├|┤|', tr('Vertical Bars')),
      choice('├‖┤‖', tr('Double Bars')),
      choice('⟨⟩', tr('Angle Brackets')),
      choice('⌊⌋', tr('Floor')),
      choice('⌈⌉', tr('Ceiling')),
      choice('{█(@)┤', tr('Cases ¦of an equation')),
    ],
  },
  {
    label: tr('Function'),
    choices: [
      choice('sin\u2061〖〗', tr('Sine')),
      choice('cos\u2061〖〗', tr('Cosine')),
      choice('tan\u2061〖〗', tr('Tangent')),
      choice('ln\u2061〖〗', tr('Natural Logarithm')),
      choice('log_()\u2061〖〗', tr('Logarithm')),
      choice('lim┬()\u2061〖〗', tr('Limit')),
      choice('max┬()\u2061〖〗', tr('Maximum')),
    ],
  },
  {
    label: tr('Accent'),
    choices: [
      choice('〖〗\u0302', tr('Hat')),
      choice('〖〗\u0303', tr('Tilde')),
      choice('〖〗\u0307', tr('Dot')),
      choice('〖〗\u20d7', tr('Vector')),
      choice('¯()', tr('Overbar')),
      choice('▁()', tr('Underbar')),
      choice('⏞()', tr('Overbrace')),
      choice('⏟()', tr('Underbrace')),
      choice('▭()', tr('Frame')),
    ],
  },
  {
    label: tr('Matrix'),
    choices: [
      choice('■(&@&)', tr('2 × 2 Matrix')),
      choice('■(&&@&&@&&)', tr('3 × 3 Matrix')),
      choice('(■(&@&))', tr('Matrix in Parentheses')),
      choice('[■(&@&)]', tr('Matrix in Brackets')),
      choice('├|■(&@&)┤|', tr('Determinant')),
      choice('█(@)', tr('Equations below Each Other')),
    ],
  },
];

/** Whole formulas that people need often. */
export const readyEquations: readonly Choice[] = [
  choice('x=(-b±√(b^2-4ac))/2a', tr('Quadratic Formula')),
  choice('a^2+b^2=c^2', tr('Pythagorean Theorem')),
  choice('A=πr^2', tr('Area of a Circle')),
  choice('(x+a)^n=∑_(k=0)^n▒〖(n¦k)x^k a^(n-k)〗', tr('Binomial Theorem')),
  choice('e^x=1+x/1!+x^2/2!+x^3/3!+…', tr('Taylor Series')),
  choice('f(x)=a_0+∑_(n=1)^∞▒(a_n cos\u2061〖nπx/L〗+b_n sin\u2061〖nπx/L〗)', tr('Fourier Series')),
];

/**
 * Each string is a row of single signs without separators, and its order is the order of the
 * choices. A sign must be one code point: a letter with a combining mark would fall apart into two
 * choices.
 */
const signs: readonly (readonly [name: string, signs: string])[] = [
  [tr('Signs'), '±∞=≠~×÷!∝<≪>≫≤≥∓≅≈≡∀∂√∛∪∩∅%°∆∇∃∄∈∋←↑→↓↔∴+−¬∗⋅⋮⋯⋰⋱'],
  [tr('Greek Letters'), 'αβγδεϵζηθϑικλμνξοπϖρϱσςτυφϕχψωΓΔΘΛΞΠΣΥΦΨΩ'],
  [tr('Letter-like Signs'), 'ℂℕℚℝℤℏℑℓ℘ℜℵℶ'],
  [tr('Relations'), '≮≯≰≱≢≉≇⊂⊃⊆⊇⊄⊅∉≺≻≼≽⊢⊣⊥∥∦∣⋈'],
  [tr('Operators'), '∘∙⊕⊖⊗⊘⊙∧∨∖⊎⊓⊔†‡⋆'],
  [tr('Arrows'), '⇐⇑⇒⇓⇔⟵⟶⟷⟸⟹⟺↦↗↘↙↖↛⇏↩↪⇌⇀⇁'],
];

/**
 * `Array.from` splits by code points, so a sign outside the basic plane stays whole, where
 * `split('')` would cut it in two. `ℂℕ` gives two choices, both with the group of their row.
 * `equation.sign` puts a backslash before the value, so the values here are bare signs.
 */
export const equationSigns: readonly Choice[] = signs.flatMap(([group, all]) =>
  Array.from(all, value => ({ value, label: value, group })),
);
