// Numbers to texts and back: FIXED, DOLLAR, VALUE, NUMBERVALUE.

import { type Punctuation, plainPunctuation, punctuationOf } from '#formats/locale/punctuation.ts';
import { regionalMoney } from '#formats/locale/regional-money.ts';
import { parseNumeric } from '#formats/typed/typed-number.ts';
import { toNumber } from '#xlsx/formula/values/coercion.ts';
import { ERR } from '#xlsx/formula/values/errors.ts';
import { formulaLocale } from '#xlsx/formula/values/formula-locale.ts';
import { roundHalfAway } from '#xlsx/formula/values/rounding.ts';
import { boolean, int, num, scalar, text } from '#xlsx/functions/arguments.ts';
import { type FunctionArgument, type FunctionTable, scalarFunction } from '#xlsx/functions/contract.ts';

type Args = readonly FunctionArgument[];

const mostDecimals = 127;

/** The decimal text of a number that isn't negative, exactly as the binary number lies; a half goes to the even digit. */
export function fixedDecimals(value: number, decimals: number): string {
  // The value is taken apart as mantissa times a power of two, and the rest is done in whole
  // numbers of any size, so no digit comes from a rounded floating-point step.
  const bits = new DataView(new ArrayBuffer(8));
  bits.setFloat64(0, value);
  const stored = Number(bits.getBigUint64(0) >> 52n) & 0x7ff;
  const fraction = bits.getBigUint64(0) & 0xfffffffffffffn;
  // A normal number has a leading 1 bit that isn't stored. With a stored exponent of 0 that bit is
  // missing, and the exponent counts as if 1 were stored.
  const mantissa = stored === 0 ? fraction : fraction | (1n << 52n);
  // 1075 is the exponent's bias of 1023 plus the 52 bits of the fraction, since the mantissa is
  // read as a whole number.
  const exponent = BigInt((stored || 1) - 1075);
  const scaled = mantissa * 10n ** BigInt(decimals);
  const digits = (exponent >= 0n ? scaled << exponent : halfToEven(scaled, -exponent)).toString();
  if (decimals === 0) return digits;
  // Zeros in front leave at least one digit before the point: 0.05 with 2 decimals has the digits
  // 5, padded to 005, and becomes 0.05.
  const padded = digits.padStart(decimals + 1, '0');
  return `${padded.slice(0, -decimals)}.${padded.slice(-decimals)}`;
}

/** The value over 2 to the power of `places`. */
function halfToEven(value: bigint, places: bigint): bigint {
  // `places` must be at least 1, or there is no half to compare with; fixedDecimals comes here
  // just for negative exponents. 2.5 without decimals gives 2, and 3.5 gives 4.
  const whole = value >> places;
  const rest = value - (whole << places);
  const half = 1n << (places - 1n);
  return rest > half || (rest === half && whole % 2n === 1n) ? whole + 1n : whole;
}

const punctuation = (): Punctuation => {
  const { tag } = formulaLocale();
  return tag === undefined ? plainPunctuation : punctuationOf(tag);
};

/** The size of a number with that many decimals, as the region writes it. */
function formatFixed(value: number, decimals: number, grouped: boolean): string {
  const { decimal, group } = punctuation();
  // Negative decimals have done their work in the rounding before, and here they count as 0,
  // because a negative power of ten can't be a bigint. The sign is left to the caller.
  const [whole, fraction] = fixedDecimals(Math.abs(value), Math.max(decimals, 0)).split('.');
  // A separator goes where a multiple of three digits remains up to the end: 1234567 becomes
  // 1,234,567.
  const shown = grouped ? whole.replace(/\B(?=(?:\d{3})+$)/g, () => group) : whole;
  return fraction === undefined ? shown : shown + decimal + fraction;
}

/**
 * Money signs come as pieces of a format code, where quotes and backslashes mark literal
 * characters.
 */
const withoutQuotes = (code: string) => code.replace(/["\\]/g, '');

function rounded(args: Args): { value: number; decimals: number } {
  // Decimals may be negative and then round before the point: FIXED(1234.5,-2) gives 1,200.
  const decimals = int(args, 1, 2);
  if (decimals > mostDecimals) throw ERR.value;
  // Halves are rounded away from zero here, before fixedDecimals with its even rule writes the
  // digits.
  return { value: roundHalfAway(num(args, 0), decimals), decimals };
}

function numberValue(args: Args): number {
  const mark = (index: number, fallback: string) => {
    if (args.length <= index) return fallback;
    // Just the first character of a separator counts; an empty one is #VALUE!.
    const [first] = text(args, index);
    if (first === undefined) throw ERR.value;
    return first;
  };
  const [decimal, group] = [mark(1, punctuation().decimal), mark(2, punctuation().group)];
  if (decimal === group) throw ERR.value;
  const typed = text(args, 0).replace(/\s/g, '');
  if (typed === '') return 0;
  // The percent signs at the end are split off, and each divides by 100: 50%% is 50 / 10000 =
  // 0.005.
  const [, plain, percents] = /^(.*?)(%*)$/s.exec(typed)!;
  const [whole, fraction, more] = plain.split(decimal);
  // A second decimal separator is an error, and so is a group separator behind the first: 1,5.3 is
  // read as 15.3, but 1.5,3 fails.
  if (more !== undefined || fraction?.includes(group)) throw ERR.value;
  const joined = whole.replaceAll(group, '') + (fraction === undefined ? '' : `.${fraction}`);
  const number = parseNumeric(joined, formulaLocale().system)?.value;
  if (number === undefined) throw ERR.value;
  return number / 100 ** percents.length;
}

export const numberTextFunctions: FunctionTable = {
  FIXED: {
    args: 'number, [decimals], [no_commas]',
    purpose: 'A number as text with fixed decimals',
    family: 'text',
    german: 'FEST',
    body: scalarFunction(args => {
      const { value, decimals } = rounded(args);
      // The sign is that of the rounded value, so a small negative number that rounds to zero
      // shows no minus.
      return (value < 0 ? '-' : '') + formatFixed(value, decimals, !boolean(args, 2, false));
    }),
  },
  DOLLAR: {
    args: 'number, [decimals]',
    purpose: 'An amount of money as text',
    family: 'text',
    german: 'DM',
    body: scalarFunction(args => {
      const { value, decimals } = rounded(args);
      const { before, behind } = regionalMoney(formulaLocale().tag ?? 'en-US');
      const amount = withoutQuotes(before) + formatFixed(value, decimals, true) + withoutQuotes(behind);
      if (value >= 0) return amount;
      // A dollar sign in front puts negative amounts in parentheses, as in ($1,234.57); other
      // regions get a minus before the whole, as in -5,00 €.
      return before === '"$"' ? `(${amount})` : `-${amount}`;
    }),
  },
  VALUE: {
    args: 'text',
    purpose: 'The number that a text stands for',
    family: 'text',
    german: 'WERT',
    body: scalarFunction(args => {
      const value = scalar(args, 0);
      // Truth values are turned away before the conversion, while an empty cell passes and gives
      // 0.
      if (typeof value === 'boolean') throw ERR.value;
      return toNumber(value);
    }),
  },
  NUMBERVALUE: {
    args: 'text, [decimal_separator], [group_separator]',
    purpose: 'The number of a text with separators of your own',
    family: 'text',
    german: 'ZAHLENWERT',
    stored: '_xlfn.',
    body: scalarFunction(numberValue),
  },
};
