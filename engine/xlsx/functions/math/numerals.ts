// Numbers in other writings: Roman numerals and other bases.
import { ERR } from '#xlsx/formula/values/errors.ts';
import { int, text } from '#xlsx/functions/arguments.ts';
import { type FunctionArgument, type FunctionTable, scalarFunction } from '#xlsx/functions/contract.ts';

type Args = readonly FunctionArgument[];

/**
 * The order matters: values rise, and even places hold 1, 10, 100 and 1000, odd ones 5, 50 and
 * 500. The limits of the forms are chosen by that parity.
 */
const numerals: readonly (readonly [string, number])[] = [
  ['I', 1],
  ['V', 5],
  ['X', 10],
  ['L', 50],
  ['C', 100],
  ['D', 500],
  ['M', 1000],
];

/** For each form, how many times larger a numeral may be than one before it: than I, X or C, and than V or L. */
const limits = [
  [10, 0],
  [10, 20],
  [100, 20],
  [100, 200],
  [1000, 200],
] as const;

/** The numerals and the pairs that a form allows, largest value first. */
const tokensOfForm = limits.map(([ofOnes, ofFives]) => {
  const tokens = [...numerals];
  numerals.forEach(([small, value], index) => {
    for (const [large, whole] of numerals.slice(index + 1)) {
      // In form 0 the limit of 0 keeps V, L and D from standing before anything larger. Form 1
      // lets V stand before L, as 50/5=10 is within 20, which adds VL for 45.
      const within = Math.floor(whole / value) <= (index % 2 === 0 ? ofOnes : ofFives);
      // Leaves out pairs worth a single numeral, such as VX, which would be 5 again.
      const isNew = !numerals.some(([, known]) => known === whole - value);
      if (within && isNew) tokens.push([small + large, whole - value]);
    }
  });
  return tokens.sort((one, other) => other[1] - one[1] || one[0].length - other[0].length);
});

function roman(args: Args): string {
  // TRUE means the classic form 0 and FALSE the shortest form 4, so these are looked at before the
  // argument is read as a number.
  const form = args[1]?.value === true ? 0 : args[1]?.value === false ? 4 : int(args, 1, 0);
  const tokens = tokensOfForm[form];
  let left = int(args, 0);
  // A form outside 0 to 4 has no tokens and ends here too. Zero passes and gives an empty text.
  if (left < 0 || left > 3999 || !tokens) throw ERR.value;
  let result = '';
  while (left > 0) {
    const [token, value] = tokens.find(([, each]) => each <= left)!;
    result += token;
    left -= value;
  }
  return result;
}

function arabic(args: Args): number {
  // The pattern matches any text, even an empty one, as `s` lets the dot take line breaks; hence
  // the result is never null.
  const [, sign, letters] = /^(-?)(.*)$/s.exec(text(args, 0).trim())!;
  if ([...letters].length + sign.length > 255) throw ERR.value;
  const values = [...letters.toUpperCase()].map(letter => {
    const value = numerals.find(([numeral]) => numeral === letter)?.[1];
    if (value === undefined) throw ERR.value;
    return value;
  });
  // A numeral smaller than its right neighbour is subtracted, so XIV is 10-1+5=14. The last one is
  // compared with undefined, which is false, and is added.
  const sum = values.reduce((total, value, at) => total + (value < values[at + 1] ? -value : value), 0);
  // A minus sign alone would otherwise give -0.
  return sign && sum !== 0 ? -sum : sum;
}

/**
 * The range that `toString` accepts; outside it, it throws a RangeError.
 */
const isRadix = (radix: number) => radix >= 2 && radix <= 36;

export const numeralFunctions: FunctionTable = {
  ROMAN: {
    args: 'number, [form]',
    purpose: 'A number as a Roman numeral',
    family: 'math',
    german: 'RÖMISCH',
    body: scalarFunction(roman),
  },
  ARABIC: {
    args: 'text',
    purpose: 'The number that a Roman numeral stands for',
    family: 'math',
    german: 'ARABISCH',
    stored: '_xlfn.',
    body: scalarFunction(arabic),
  },
  BASE: {
    args: 'number, radix, [min_length]',
    purpose: 'A number in another base, as text',
    family: 'math',
    german: 'BASIS',
    stored: '_xlfn.',
    body: scalarFunction(args => {
      const [value, radix, length] = [int(args, 0), int(args, 1), int(args, 2, 0)];
      // From 2^53 on, not every whole number has its own floating-point value, so the digits could
      // be wrong.
      if (value < 0 || value >= 2 ** 53 || !isRadix(radix) || length < 0 || length > 255) throw ERR.num;
      return value.toString(radix).toUpperCase().padStart(length, '0');
    }),
  },
  DECIMAL: {
    args: 'text, radix',
    purpose: 'The number that a text of another base stands for',
    family: 'math',
    german: 'DEZIMAL',
    stored: '_xlfn.',
    body: scalarFunction(args => {
      const [digits, radix] = [text(args, 0), int(args, 1)];
      if (!isRadix(radix) || digits.length > 255) throw ERR.num;
      let value = 0;
      for (const digit of digits.trim()) {
        // Letters of either case count from 10 to 35. Any other character gets 36, which no
        // permitted radix exceeds, and is refused on the next line.
        const worth = /[0-9a-z]/i.test(digit) ? Number.parseInt(digit, 36) : 36;
        if (worth >= radix) throw ERR.num;
        value = value * radix + worth;
      }
      // One check at the end is enough: the value never shrinks in the loop, and an overflow to
      // infinity is caught as well.
      if (value >= 2 ** 53) throw ERR.num;
      return value;
    }),
  },
};
