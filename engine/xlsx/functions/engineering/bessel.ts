// BESSELI, BESSELJ, BESSELK and BESSELY.
import { ERR } from '#xlsx/formula/values/errors.ts';
import { int, num, numVal } from '#xlsx/functions/arguments.ts';
import { type FunctionBody, type FunctionTable, scalarFunction } from '#xlsx/functions/contract.ts';
import { besselI, besselJ, besselK, besselY } from '#xlsx/functions/math/special/bessel.ts';

/**
 * The largest order accepted; 1,000,000 itself still passes and anything above it is #NUM!.
 */
const highestOrder = 1_000_000;

/**
 * Turns a Bessel function into a worksheet body. The sheet gives x first and the order second,
 * while the maths functions take the order first, so the two swap places in the call. With
 * positive set, as for K and Y, zero and negative x are refused too: BESSELY(0,1) is #NUM!.
 */
const bessel = (of: (order: number, x: number) => number, positive: boolean): FunctionBody =>
  scalarFunction(args => {
    const [x, order] = [num(args, 0), int(args, 1)];
    if (order < 0 || order > highestOrder || (positive && x <= 0)) throw ERR.num;
    return numVal(of(order, x));
  });

export const besselFunctions: FunctionTable = {
  BESSELI: {
    args: 'x, n',
    purpose: 'The modified Bessel function In',
    family: 'engineering',
    body: bessel(besselI, false),
  },
  BESSELJ: {
    args: 'x, n',
    purpose: 'The Bessel function Jn',
    family: 'engineering',
    body: bessel(besselJ, false),
  },
  BESSELK: {
    args: 'x, n',
    purpose: 'The modified Bessel function Kn',
    family: 'engineering',
    body: bessel(besselK, true),
  },
  BESSELY: {
    args: 'x, n',
    purpose: 'The Bessel function Yn',
    family: 'engineering',
    body: bessel(besselY, true),
  },
};
