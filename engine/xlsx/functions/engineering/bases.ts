// Binary, octal and hexadecimal texts of ten digits, where the largest numbers stand for negative ones; and bits.
import { toNumber } from '#xlsx/formula/values/coercion.ts';
import { ERR } from '#xlsx/formula/values/errors.ts';
import { has, int, num, scalar, text } from '#xlsx/functions/arguments.ts';
import {
  type FunctionArgument,
  type FunctionBody,
  type FunctionTable,
  scalarFunction,
} from '#xlsx/functions/contract.ts';

type Args = readonly FunctionArgument[];
/**
 * With 2, 8 and 16 a value is a text of digits; 10 stands for an ordinary number, which read and
 * write treat apart.
 */
type Radix = 2 | 8 | 10 | 16;

/**
 * The width decides where negative numbers begin: half of all texts with ten digits stand for
 * them.
 */
const digitCount = 10;
/** How many numbers ten digits can tell apart. */
const range = (radix: Radix) => radix ** digitCount;

/**
 * Turns the first argument into a signed number, the common form between any two bases, which
 * write then puts into the target base.
 */
function read(args: Args, radix: Radix): number {
  const value = scalar(args, 0);
  if (typeof value === 'boolean') throw ERR.value;
  if (radix === 10) {
    const number = Math.trunc(toNumber(value));
    if (Math.abs(number) > 1e15) throw ERR.num;
    return number;
  }
  const digits = text(args, 0).trim();
  // This lets hexadecimal digits through for each base; the loop below refuses those too large for
  // the radix, such as 2 in a binary number.
  if (digits.length > digitCount || !/^[0-9a-f]*$/i.test(digits)) throw ERR.num;
  let number = 0;
  for (const digit of digits) {
    const worth = Number.parseInt(digit, 16);
    if (worth >= radix) throw ERR.num;
    number = number * radix + worth;
  }
  // The upper half wraps round to negative numbers: binary 1111111111 is 1023, at least 512, and
  // so 1023 - 1024 = -1. It takes all ten digits to get there, so a shorter text is not negative.
  return number >= range(radix) / 2 ? number - range(radix) : number;
}

/**
 * The counterpart of read. A decimal result stays a number, while the other bases give text, as
 * leading zeros would be lost otherwise.
 */
function write(value: number, radix: Radix, places: number | undefined): string | number {
  if (radix === 10) return value;
  const half = range(radix) / 2;
  // The range is lopsided, as zero takes a place among the positive numbers: binary reaches from
  // -512 to 511.
  if (value < -half || value >= half) throw ERR.num;
  // A negative number fills all ten digits by itself, so places has no effect: -1 in hexadecimal
  // is FFFFFFFFFF.
  if (value < 0) return (value + range(radix)).toString(radix).toUpperCase();
  const digits = value.toString(radix).toUpperCase();
  // Digits are not cut off to fit: 9 is 1001 in binary and fails with 3 places, while 6 with 4
  // places becomes 0110.
  if (places !== undefined && digits.length > places) throw ERR.num;
  return digits.padStart(places ?? 0, '0');
}

function convert(from: Radix, to: Radix): FunctionBody {
  return scalarFunction(args => {
    // Places left out has to stay apart from a number given, since 0 is refused and no padding is
    // wanted without it.
    const places = has(args, 1) ? int(args, 1) : undefined;
    if (places !== undefined && (places < 1 || places > digitCount)) throw ERR.num;
    return write(read(args, from), to, places);
  });
}

/**
 * The first number that is too large. All below it are exact as floating-point numbers, so
 * changing to bigint and back loses nothing.
 */
const mostBits = 2 ** 48;

/** A whole number of at most 48 bits. */
function bitsArg(args: Args, index: number): number {
  // Fractions are refused, not cut off, as they have no bits to combine and BigInt would throw on
  // them.
  const value = num(args, index);
  if (!Number.isInteger(value) || value < 0 || value >= mostBits) throw ERR.num;
  return value;
}

/**
 * The bitwise operators cut ordinary numbers down to 32 bits, so the work is done on bigint.
 * Neither operand has a bit from the 48th place up, so neither has the result.
 */
const combined = (combine: (one: bigint, other: bigint) => bigint) =>
  scalarFunction(args => Number(combine(BigInt(bitsArg(args, 0)), BigInt(bitsArg(args, 1)))));

const shifted = (direction: 1 | -1) =>
  scalarFunction(args => {
    // A negative shift turns the direction round: BITRSHIFT(4,-1) moves left by 1 and gives 8.
    const [value, by] = [bitsArg(args, 0), int(args, 1) * direction];
    if (Math.abs(by) > 53) throw ERR.num;
    // Multiplying by a power of two moves the bits without the 32-bit limit of the shift
    // operators. Rounding down drops those pushed out on the right: 13 moved right by 2 is 3.25,
    // so 3.
    const result = Math.floor(value * 2 ** by);
    // Just a move to the left can get here: 2 ** 47 moved by 1 reaches the limit and fails; the
    // top bit is not dropped.
    if (result >= mostBits) throw ERR.num;
    return result;
  });

/**
 * Each conversion is a pair of bases given to convert, so a rule changed in read or write applies
 * to all of them. DELTA and GESTEP compare with 0 when their second argument is left out.
 */
export const baseFunctions: FunctionTable = {
  BIN2DEC: {
    args: 'number',
    purpose: 'A binary number as a decimal one',
    family: 'engineering',
    german: 'BININDEZ',
    body: convert(2, 10),
  },
  BIN2OCT: {
    args: 'number, [places]',
    purpose: 'A binary number as an octal one',
    family: 'engineering',
    german: 'BININOKT',
    body: convert(2, 8),
  },
  BIN2HEX: {
    args: 'number, [places]',
    purpose: 'A binary number as a hexadecimal one',
    family: 'engineering',
    german: 'BININHEX',
    body: convert(2, 16),
  },
  OCT2BIN: {
    args: 'number, [places]',
    purpose: 'An octal number as a binary one',
    family: 'engineering',
    german: 'OKTINBIN',
    body: convert(8, 2),
  },
  OCT2DEC: {
    args: 'number',
    purpose: 'An octal number as a decimal one',
    family: 'engineering',
    german: 'OKTINDEZ',
    body: convert(8, 10),
  },
  OCT2HEX: {
    args: 'number, [places]',
    purpose: 'An octal number as a hexadecimal one',
    family: 'engineering',
    german: 'OKTINHEX',
    body: convert(8, 16),
  },
  DEC2BIN: {
    args: 'number, [places]',
    purpose: 'A decimal number as a binary one',
    family: 'engineering',
    german: 'DEZINBIN',
    body: convert(10, 2),
  },
  DEC2OCT: {
    args: 'number, [places]',
    purpose: 'A decimal number as an octal one',
    family: 'engineering',
    german: 'DEZINOKT',
    body: convert(10, 8),
  },
  DEC2HEX: {
    args: 'number, [places]',
    purpose: 'A decimal number as a hexadecimal one',
    family: 'engineering',
    german: 'DEZINHEX',
    body: convert(10, 16),
  },
  HEX2BIN: {
    args: 'number, [places]',
    purpose: 'A hexadecimal number as a binary one',
    family: 'engineering',
    german: 'HEXINBIN',
    body: convert(16, 2),
  },
  HEX2OCT: {
    args: 'number, [places]',
    purpose: 'A hexadecimal number as an octal one',
    family: 'engineering',
    german: 'HEXINOKT',
    body: convert(16, 8),
  },
  HEX2DEC: {
    args: 'number',
    purpose: 'A hexadecimal number as a decimal one',
    family: 'engineering',
    german: 'HEXINDEZ',
    body: convert(16, 10),
  },
  BITAND: {
    args: 'number1, number2',
    purpose: 'The bits that two numbers share',
    family: 'engineering',
    german: 'BITUND',
    stored: '_xlfn.',
    body: combined((one, other) => one & other),
  },
  BITOR: {
    args: 'number1, number2',
    purpose: 'The bits of either of two numbers',
    family: 'engineering',
    german: 'BITODER',
    stored: '_xlfn.',
    body: combined((one, other) => one | other),
  },
  BITXOR: {
    args: 'number1, number2',
    purpose: 'The bits in which two numbers differ',
    family: 'engineering',
    german: 'BITXODER',
    stored: '_xlfn.',
    body: combined((one, other) => one ^ other),
  },
  BITLSHIFT: {
    args: 'number, shift_amount',
    purpose: 'A number with its bits moved to the left',
    family: 'engineering',
    german: 'BITLVERSCHIEB',
    stored: '_xlfn.',
    body: shifted(1),
  },
  BITRSHIFT: {
    args: 'number, shift_amount',
    purpose: 'A number with its bits moved to the right',
    family: 'engineering',
    german: 'BITRVERSCHIEB',
    stored: '_xlfn.',
    body: shifted(-1),
  },
  DELTA: {
    args: 'number1, [number2]',
    purpose: '1 when two numbers are equal, else 0',
    family: 'engineering',
    body: scalarFunction(args => (num(args, 0) === num(args, 1, 0) ? 1 : 0)),
  },
  GESTEP: {
    args: 'number, [step]',
    purpose: '1 when a number reaches a step, else 0',
    family: 'engineering',
    german: 'GGANZZAHL',
    body: scalarFunction(args => (num(args, 0) >= num(args, 1, 0) ? 1 : 0)),
  },
};
