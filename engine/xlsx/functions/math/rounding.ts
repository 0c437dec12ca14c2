// Rounding to places, to multiples and to whole numbers. All judge a number by its 15 digits, so that 0.1+0.2 is 0.3.
import { ERR } from '#xlsx/formula/values/errors.ts';
import { fifteenDigits, roundHalfAway } from '#xlsx/formula/values/rounding.ts';
import { int, num } from '#xlsx/functions/arguments.ts';
import { type FunctionBody, type FunctionTable, scalarFunction } from '#xlsx/functions/contract.ts';

type ToWhole = (value: number) => number;

/** Away from zero (`Math.ceil`) or toward it (`Math.floor`) at that many decimals. */
function roundDir(value: number, digits: number, toWhole: ToWhole): number {
  if (value === 0 || !Number.isFinite(value)) return value;
  // Negative digits divide by a whole power instead of multiplying by a fraction such as 0.01,
  // which has no exact binary value.
  const power = 10 ** Math.abs(digits);
  // Works on the size and puts the sign back at the end. That is why `Math.ceil` leads away from
  // zero and `Math.floor` toward it for negative numbers too: ROUNDDOWN(-2.5,0) goes from 2.5 to 2
  // to -2.
  const size = fifteenDigits(Math.abs(value));
  const scaled = digits >= 0 ? size * power : size / power;
  // A number this large has no digits left at the wanted place and is returned as it is, such as
  // 1E+20 with two decimals. Written as a negation, the test also catches NaN.
  if (!(scaled < 1e17)) return value;
  // Scaling brings in errors of its own: 1.1*100 is 110.00000000000001, which `Math.ceil` would
  // take to 111 without the second cut to 15 digits.
  const whole = toWhole(fifteenDigits(scaled));
  // Very negative digits make the power infinite, and zero times infinity would be NaN; hence the
  // separate case for zero.
  const rounded = digits >= 0 ? fifteenDigits(whole / power) : whole === 0 ? 0 : whole * power;
  return value < 0 && rounded !== 0 ? -rounded : rounded;
}

function directed(toWhole: ToWhole): FunctionBody {
  return scalarFunction(args => roundDir(num(args, 0), int(args, 1, 0), toWhole));
}

/** The multiple of a unit to which `toWhole` leads. */
function multiple(value: number, unit: number, toWhole: ToWhole): number {
  // 0.3/0.1 comes out just below 3, and `Math.floor` would give 2, so the quotient is cut to 15
  // digits first. The product is cut again because 3*0.1 isn't exactly 0.3. Adding 0 turns -0 into
  // 0.
  return unit === 0 ? 0 : fifteenDigits(toWhole(fifteenDigits(value / unit)) * unit) + 0;
}

/** CEILING and FLOOR: a positive number has no multiples of a negative unit; of two negative ones, signs cancel. */
function oldMultiple(toWhole: ToWhole): FunctionBody {
  return scalarFunction(args => {
    const [value, unit] = [num(args, 0), num(args, 1)];
    // With two negative numbers the quotient is positive, so CEILING(-2.5,-2) goes from 1.25 to 2
    // and gives -4, while CEILING(-2.5,2) goes from -1.25 to -1 and gives -2.
    if (value > 0 && unit < 0) throw ERR.num;
    // Only FLOOR fails on a unit of zero; CEILING gets the 0 of `multiple`. FLOOR is recognized by
    // the function itself, so it must be handed `Math.floor` and not a wrapper around it.
    if (unit === 0 && value !== 0 && toWhole === Math.floor) throw ERR.div0;
    return multiple(value, unit, toWhole);
  });
}

/** CEILING.MATH and FLOOR.MATH: the unit's sign doesn't count, a mode turns the direction of negative numbers. */
function mathMultiple(toWhole: ToWhole, turned: ToWhole): FunctionBody {
  return scalarFunction(args => {
    const value = num(args, 0);
    // Any mode but zero turns the direction, a negative one too. CEILING.MATH(-5.5,2,-1) takes
    // -2.75 down to -3 and gives -6; without the mode it gives -4.
    const turns = value < 0 && num(args, 2, 0) !== 0;
    return multiple(value, Math.abs(num(args, 1, 1)), turns ? turned : toWhole);
  });
}

/**
 * Has no mode, so the direction is that of the number line for negative numbers as well: rounding
 * -5.5 up to a multiple of 2 gives -4.
 */
const preciseMultiple = (toWhole: ToWhole) =>
  scalarFunction(args => multiple(num(args, 0), Math.abs(num(args, 1, 1)), toWhole));

/** The next even or odd number away from zero. */
const awayTo = (next: (size: number) => number) =>
  scalarFunction(args => {
    const value = num(args, 0);
    // `next` sees only the size, and the sign returns afterwards. EVEN(-1) goes from 1 to 2 to -2;
    // ODD(1.5) goes from 1.5 to 3.
    const size = next(fifteenDigits(Math.abs(value)));
    return value < 0 && size !== 0 ? -size : size;
  });

/**
 * ROUNDDOWN and TRUNC share one calculation and differ from INT below zero: TRUNC(-2.5) is -2,
 * INT(-2.5) is -3.
 */
export const roundingFunctions: FunctionTable = {
  ABS: {
    args: 'number',
    purpose: 'The size of a number, without its sign',
    family: 'math',
    body: scalarFunction(args => Math.abs(num(args, 0))),
  },
  SIGN: {
    args: 'number',
    purpose: '1, 0 or -1 by the sign of a number',
    family: 'math',
    german: 'VORZEICHEN',
    body: scalarFunction(args => Math.sign(num(args, 0))),
  },
  ROUND: {
    args: 'number, num_digits',
    purpose: 'A number rounded to some decimals',
    family: 'math',
    german: 'RUNDEN',
    body: scalarFunction(args => roundHalfAway(num(args, 0), int(args, 1))),
  },
  ROUNDUP: {
    args: 'number, num_digits',
    purpose: 'A number rounded away from zero',
    family: 'math',
    german: 'AUFRUNDEN',
    body: directed(Math.ceil),
  },
  ROUNDDOWN: {
    args: 'number, num_digits',
    purpose: 'A number rounded toward zero',
    family: 'math',
    german: 'ABRUNDEN',
    body: directed(Math.floor),
  },
  TRUNC: {
    args: 'number, [num_digits]',
    purpose: 'A number without its later decimals',
    family: 'math',
    german: 'KÜRZEN',
    body: directed(Math.floor),
  },
  INT: {
    args: 'number',
    purpose: 'A number rounded down to a whole one',
    family: 'math',
    german: 'GANZZAHL',
    body: scalarFunction(args => Math.floor(fifteenDigits(num(args, 0)))),
  },
  EVEN: {
    args: 'number',
    purpose: 'A number rounded away from zero to an even one',
    family: 'math',
    german: 'GERADE',
    body: awayTo(size => Math.ceil(size / 2) * 2),
  },
  ODD: {
    args: 'number',
    purpose: 'A number rounded away from zero to an odd one',
    family: 'math',
    german: 'UNGERADE',
    body: awayTo(size => (size <= 1 ? 1 : Math.ceil((size - 1) / 2) * 2 + 1)),
  },
  CEILING: {
    args: 'number, significance',
    purpose: 'A number rounded up to a multiple',
    family: 'compatibility',
    german: 'OBERGRENZE',
    body: oldMultiple(Math.ceil),
  },
  FLOOR: {
    args: 'number, significance',
    purpose: 'A number rounded down to a multiple',
    family: 'compatibility',
    german: 'UNTERGRENZE',
    body: oldMultiple(Math.floor),
  },
  'CEILING.MATH': {
    args: 'number, [significance], [mode]',
    purpose: 'A number rounded up to a multiple',
    family: 'math',
    german: 'OBERGRENZE.MATHEMATIK',
    stored: '_xlfn.',
    body: mathMultiple(Math.ceil, Math.floor),
  },
  'FLOOR.MATH': {
    args: 'number, [significance], [mode]',
    purpose: 'A number rounded down to a multiple',
    family: 'math',
    german: 'UNTERGRENZE.MATHEMATIK',
    stored: '_xlfn.',
    body: mathMultiple(Math.floor, Math.ceil),
  },
  'CEILING.PRECISE': {
    args: 'number, [significance]',
    purpose: 'A number rounded up to a multiple, whatever its sign',
    family: 'math',
    german: 'OBERGRENZE.GENAU',
    stored: '_xlfn.',
    body: preciseMultiple(Math.ceil),
  },
  'ISO.CEILING': {
    args: 'number, [significance]',
    purpose: 'A number rounded up to a multiple, whatever its sign',
    family: 'math',
    german: 'ISO.OBERGRENZE',
    body: preciseMultiple(Math.ceil),
  },
  'FLOOR.PRECISE': {
    args: 'number, [significance]',
    purpose: 'A number rounded down to a multiple, whatever its sign',
    family: 'math',
    german: 'UNTERGRENZE.GENAU',
    stored: '_xlfn.',
    body: preciseMultiple(Math.floor),
  },
  MROUND: {
    args: 'number, multiple',
    purpose: 'A number rounded to the nearest multiple',
    family: 'math',
    german: 'VRUNDEN',
    body: scalarFunction(args => {
      const [value, unit] = [num(args, 0), num(args, 1)];
      // Opposite signs are refused, while a zero on either side passes and gives 0.
      if (value * unit < 0) throw ERR.num;
      // MROUND(1.3,0.2) has the quotient 6.5, which goes away from zero to 7 and gives 1.4.
      return multiple(value, unit, quotient => roundHalfAway(quotient, 0));
    }),
  },
  MOD: {
    args: 'number, divisor',
    purpose: 'The rest of a division',
    family: 'math',
    german: 'REST',
    body: scalarFunction(args => {
      const [value, divisor] = [num(args, 0), num(args, 1)];
      if (divisor === 0) throw ERR.div0;
      // So large a quotient leaves hardly any digits for the rest, so it gives #NUM! instead.
      if (Math.abs(value / divisor) >= 2 ** 50) throw ERR.num;
      const rest = value % divisor;
      // The rest in JavaScript has the sign of the value, but MOD has that of the divisor, so one
      // divisor is added where they differ: MOD(-3,2) is -1+2=1 and MOD(3,-2) is 1-2=-1. Adding 0
      // clears the -0 that -4 % 2 leaves.
      return rest !== 0 && rest < 0 !== divisor < 0 ? rest + divisor : rest + 0;
    }),
  },
  QUOTIENT: {
    args: 'numerator, denominator',
    purpose: 'The whole part of a division',
    family: 'math',
    body: scalarFunction(args => {
      const divisor = num(args, 1);
      if (divisor === 0) throw ERR.div0;
      // Cuts to 15 digits before dropping the decimals, so 0.3/0.1 counts as 3 and not 2. Adding 0
      // clears the -0 of a quotient such as -1/3.
      return Math.trunc(fifteenDigits(num(args, 0) / divisor)) + 0;
    }),
  },
};
