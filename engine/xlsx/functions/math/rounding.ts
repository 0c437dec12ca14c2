// Rounding to places, to multiples and to whole numbers. All judge a number by its 15 digits, so that 0.1+0.2 is 0.3.
import { ERR } from '#xlsx/formula/values/errors.ts';
import { fifteenDigits, roundHalfAway } from '#xlsx/formula/values/rounding.ts';
import { int, num } from '#xlsx/functions/arguments.ts';
import { type FunctionSpec, type FunctionTable, scalarFunction } from '#xlsx/functions/contract.ts';

type ToWhole = (value: number) => number;

/** Away from zero (`Math.ceil`) or toward it (`Math.floor`) at that many decimals. */
function roundDir(value: number, digits: number, toWhole: ToWhole): number {
  if (value === 0 || !Number.isFinite(value)) return value;
  const power = 10 ** Math.abs(digits);
  const size = fifteenDigits(Math.abs(value));
  const scaled = digits >= 0 ? size * power : size / power;
  if (!(scaled < 1e17)) return value;
  const whole = toWhole(fifteenDigits(scaled));
  const rounded = digits >= 0 ? fifteenDigits(whole / power) : whole === 0 ? 0 : whole * power;
  return value < 0 && rounded !== 0 ? -rounded : rounded;
}

function directed(toWhole: ToWhole, min: number): FunctionSpec {
  return scalarFunction(min, 2, args => roundDir(num(args, 0), int(args, 1, 0), toWhole));
}

/** The multiple of a unit to which `toWhole` leads. */
function multiple(value: number, unit: number, toWhole: ToWhole): number {
  return unit === 0 ? 0 : fifteenDigits(toWhole(fifteenDigits(value / unit)) * unit) + 0;
}

/** CEILING and FLOOR: a positive number has no multiples of a negative unit; of two negative ones, signs cancel. */
function oldMultiple(toWhole: ToWhole): FunctionSpec {
  return scalarFunction(2, 2, args => {
    const [value, unit] = [num(args, 0), num(args, 1)];
    if (value > 0 && unit < 0) throw ERR.num;
    if (unit === 0 && value !== 0 && toWhole === Math.floor) throw ERR.div0;
    return multiple(value, unit, toWhole);
  });
}

/** CEILING.MATH and FLOOR.MATH: the unit's sign doesn't count, a mode turns the direction of negative numbers. */
function mathMultiple(toWhole: ToWhole, turned: ToWhole): FunctionSpec {
  return scalarFunction(1, 3, args => {
    const value = num(args, 0);
    const turns = value < 0 && num(args, 2, 0) !== 0;
    return multiple(value, Math.abs(num(args, 1, 1)), turns ? turned : toWhole);
  });
}

const preciseMultiple = (toWhole: ToWhole) =>
  scalarFunction(1, 2, args => multiple(num(args, 0), Math.abs(num(args, 1, 1)), toWhole));

/** The next even or odd number away from zero. */
const awayTo = (next: (size: number) => number) =>
  scalarFunction(1, 1, args => {
    const value = num(args, 0);
    const size = next(fifteenDigits(Math.abs(value)));
    return value < 0 && size !== 0 ? -size : size;
  });

export const roundingFunctions: FunctionTable = {
  ABS: scalarFunction(1, 1, args => Math.abs(num(args, 0))),
  SIGN: scalarFunction(1, 1, args => Math.sign(num(args, 0))),
  ROUND: scalarFunction(2, 2, args => roundHalfAway(num(args, 0), int(args, 1))),
  ROUNDUP: directed(Math.ceil, 2),
  ROUNDDOWN: directed(Math.floor, 2),
  TRUNC: directed(Math.floor, 1),
  INT: scalarFunction(1, 1, args => Math.floor(fifteenDigits(num(args, 0)))),
  EVEN: awayTo(size => Math.ceil(size / 2) * 2),
  ODD: awayTo(size => (size <= 1 ? 1 : Math.ceil((size - 1) / 2) * 2 + 1)),
  CEILING: oldMultiple(Math.ceil),
  FLOOR: oldMultiple(Math.floor),
  'CEILING.MATH': mathMultiple(Math.ceil, Math.floor),
  'FLOOR.MATH': mathMultiple(Math.floor, Math.ceil),
  'CEILING.PRECISE': preciseMultiple(Math.ceil),
  'ISO.CEILING': preciseMultiple(Math.ceil),
  'FLOOR.PRECISE': preciseMultiple(Math.floor),
  MROUND: scalarFunction(2, 2, args => {
    const [value, unit] = [num(args, 0), num(args, 1)];
    if (value * unit < 0) throw ERR.num;
    return multiple(value, unit, quotient => roundHalfAway(quotient, 0));
  }),
  MOD: scalarFunction(2, 2, args => {
    const [value, divisor] = [num(args, 0), num(args, 1)];
    if (divisor === 0) throw ERR.div0;
    if (Math.abs(value / divisor) >= 2 ** 50) throw ERR.num;
    const rest = value % divisor;
    return rest !== 0 && rest < 0 !== divisor < 0 ? rest + divisor : rest + 0;
  }),
  QUOTIENT: scalarFunction(2, 2, args => {
    const divisor = num(args, 1);
    if (divisor === 0) throw ERR.div0;
    return Math.trunc(fifteenDigits(num(args, 0) / divisor)) + 0;
  }),
};
