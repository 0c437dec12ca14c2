// Arrays made from nothing: SEQUENCE, RANDARRAY, MUNIT, and single random numbers.
import { Arr } from '#xlsx/formula/values/arr.ts';
import { ERR } from '#xlsx/formula/values/errors.ts';
import { boolean, int, num, numVal } from '#xlsx/functions/arguments.ts';
import {
  type FunctionArgument,
  type FunctionContext,
  type FunctionTable,
  scalarFunction,
} from '#xlsx/functions/contract.ts';
import { checkOutputSize } from './lines.ts';

type Args = readonly FunctionArgument[];

/**
 * Rows and columns, each 1 when not given. Negative sides are #VALUE! and are looked for first, so
 * SEQUENCE(0,-1) is #VALUE! while SEQUENCE(0) is #CALC!. The size is checked before the callers
 * build their arrays.
 */
function dims(args: Args): readonly [rows: number, cols: number] {
  const sides = [int(args, 0, 1), int(args, 1, 1)] as const;
  if (sides.some(side => !(side >= 0) || !Number.isFinite(side))) throw ERR.value;
  if (sides.includes(0)) throw ERR.calc;
  checkOutputSize(...sides);
  return sides;
}

function sequence(args: Args): Arr {
  const [rows, cols] = dims(args);
  const [start, step] = [num(args, 2, 1), num(args, 3, 1)];
  // Values fill the array row by row: 2 by 2 from 5 with step -1 gives 5, 4, then 3, 2.
  // Multiplying the index avoids the rounding errors that repeated adding would pile up, and
  // `numVal` makes an overflow #NUM!.
  return new Arr(
    rows,
    cols,
    Array.from({ length: rows * cols }, (_, index) => numVal(start + index * step)),
  );
}

/** A random whole number from the lowest to the highest, both included. */
function randomWhole(from: number, to: number, { random }: FunctionContext): number {
  // Narrows the limits to whole numbers: 1.2 to 3.8 becomes 2 to 3. Callers must first make sure
  // that one lies between them.
  const [low, high] = [Math.ceil(from), Math.floor(to)];
  // For 2 to 3 there are two values, so a draw of 0.99 gives 2 + floor(1.98) = 3. The cap keeps
  // the result within `high` if the product reaches the full count.
  return Math.min(low + Math.floor(random() * (high - low + 1)), high);
}

function randomArray(args: Args, context: FunctionContext): Arr {
  const [rows, cols] = dims(args);
  const [low, high] = [num(args, 2, 0), num(args, 3, 1)];
  const whole = boolean(args, 4, false);
  // Limits such as 1.2 and 1.8 are in order but have no whole number between them.
  if (low > high || (whole && Math.ceil(low) > Math.floor(high))) throw ERR.value;
  // Called once for each cell, so every cell gets its own draw.
  const next = () => (whole ? randomWhole(low, high, context) : low + context.random() * (high - low));
  return new Arr(rows, cols, Array.from({ length: rows * cols }, next));
}

export const sequenceFunctions: FunctionTable = {
  SEQUENCE: {
    args: 'rows, [columns], [start], [step]',
    purpose: 'Numbers one after the other',
    family: 'math',
    german: 'SEQUENZ',
    stored: '_xlfn.',
    givesArray: true,
    body: scalarFunction(sequence),
  },
  RANDARRAY: {
    args: '[rows], [columns], [min], [max], [integer]',
    purpose: 'An array of random numbers',
    family: 'math',
    german: 'ZUFALLSMATRIX',
    stored: '_xlfn.',
    givesArray: true,
    isVolatile: true,
    body: scalarFunction(randomArray),
  },
  RAND: {
    args: '',
    purpose: 'A random number from 0 to 1',
    family: 'math',
    german: 'ZUFALLSZAHL',
    isVolatile: true,
    body: scalarFunction((_, context) => context.random()),
  },
  RANDBETWEEN: {
    args: 'bottom, top',
    purpose: 'A random whole number between two others',
    family: 'math',
    german: 'ZUFALLSBEREICH',
    isVolatile: true,
    body: scalarFunction((args, context) => {
      const [low, high] = [num(args, 0), num(args, 1)];
      // The same test as in `randomArray`, but here the error is #NUM!, not #VALUE!.
      if (Math.ceil(low) > Math.floor(high)) throw ERR.num;
      return randomWhole(low, high, context);
    }),
  },
  MUNIT: {
    args: 'dimension',
    purpose: 'The identity matrix',
    family: 'math',
    german: 'MEINHEIT',
    stored: '_xlfn.',
    givesArray: true,
    body: scalarFunction(args => {
      const size = int(args, 0);
      // Zero is #VALUE! here, unlike in `dims`, where it is #CALC!.
      if (size < 1) throw ERR.value;
      checkOutputSize(size, size);
      // In row order the diagonal comes every `size + 1` places: 0, 4 and 8 for size 3.
      const isDiagonal = (index: number) => index % (size + 1) === 0;
      return new Arr(
        size,
        size,
        Array.from({ length: size * size }, (_, index) => (isDiagonal(index) ? 1 : 0)),
      );
    }),
  },
};
