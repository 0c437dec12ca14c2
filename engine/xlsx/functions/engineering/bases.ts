// Binary, octal and hexadecimal texts of ten digits, where the largest numbers stand for negative ones; and bits.
import { toNumber } from '#xlsx/formula/values/coercion.ts';
import { ERR } from '#xlsx/formula/values/errors.ts';
import { has, int, num, scalar, text } from '#xlsx/functions/arguments.ts';
import {
  type FunctionArgument,
  type FunctionSpec,
  type FunctionTable,
  scalarFunction,
} from '#xlsx/functions/contract.ts';

type Args = readonly FunctionArgument[];
type Radix = 2 | 8 | 10 | 16;

const digitCount = 10;
/** How many numbers ten digits can tell apart. */
const range = (radix: Radix) => radix ** digitCount;

function read(args: Args, radix: Radix): number {
  const value = scalar(args, 0);
  if (typeof value === 'boolean') throw ERR.value;
  if (radix === 10) {
    const number = Math.trunc(toNumber(value));
    if (Math.abs(number) > 1e15) throw ERR.num;
    return number;
  }
  const digits = text(args, 0).trim();
  if (digits.length > digitCount || !/^[0-9a-f]*$/i.test(digits)) throw ERR.num;
  let number = 0;
  for (const digit of digits) {
    const worth = Number.parseInt(digit, 16);
    if (worth >= radix) throw ERR.num;
    number = number * radix + worth;
  }
  return number >= range(radix) / 2 ? number - range(radix) : number;
}

function write(value: number, radix: Radix, places: number | undefined): string | number {
  if (radix === 10) return value;
  const half = range(radix) / 2;
  if (value < -half || value >= half) throw ERR.num;
  if (value < 0) return (value + range(radix)).toString(radix).toUpperCase();
  const digits = value.toString(radix).toUpperCase();
  if (places !== undefined && digits.length > places) throw ERR.num;
  return digits.padStart(places ?? 0, '0');
}

function convert(from: Radix, to: Radix): FunctionSpec {
  return scalarFunction(1, to === 10 ? 1 : 2, args => {
    const places = has(args, 1) ? int(args, 1) : undefined;
    if (places !== undefined && (places < 1 || places > digitCount)) throw ERR.num;
    return write(read(args, from), to, places);
  });
}

const mostBits = 2 ** 48;

/** A whole number of at most 48 bits. */
function bitsArg(args: Args, index: number): number {
  const value = num(args, index);
  if (!Number.isInteger(value) || value < 0 || value >= mostBits) throw ERR.num;
  return value;
}

const combined = (combine: (one: bigint, other: bigint) => bigint) =>
  scalarFunction(2, 2, args => Number(combine(BigInt(bitsArg(args, 0)), BigInt(bitsArg(args, 1)))));

const shifted = (direction: 1 | -1) =>
  scalarFunction(2, 2, args => {
    const [value, by] = [bitsArg(args, 0), int(args, 1) * direction];
    if (Math.abs(by) > 53) throw ERR.num;
    const result = Math.floor(value * 2 ** by);
    if (result >= mostBits) throw ERR.num;
    return result;
  });

export const baseFunctions: FunctionTable = {
  BIN2DEC: convert(2, 10),
  BIN2OCT: convert(2, 8),
  BIN2HEX: convert(2, 16),
  OCT2BIN: convert(8, 2),
  OCT2DEC: convert(8, 10),
  OCT2HEX: convert(8, 16),
  DEC2BIN: convert(10, 2),
  DEC2OCT: convert(10, 8),
  DEC2HEX: convert(10, 16),
  HEX2BIN: convert(16, 2),
  HEX2OCT: convert(16, 8),
  HEX2DEC: convert(16, 10),
  BITAND: combined((one, other) => one & other),
  BITOR: combined((one, other) => one | other),
  BITXOR: combined((one, other) => one ^ other),
  BITLSHIFT: shifted(1),
  BITRSHIFT: shifted(-1),
  DELTA: scalarFunction(1, 2, args => (num(args, 0) === num(args, 1, 0) ? 1 : 0)),
  GESTEP: scalarFunction(1, 2, args => (num(args, 0) >= num(args, 1, 0) ? 1 : 0)),
};
