// BESSELI, BESSELJ, BESSELK and BESSELY.
import { ERR } from '#xlsx/formula/values/errors.ts';
import { int, num, numVal } from '#xlsx/functions/arguments.ts';
import { type FunctionSpec, type FunctionTable, scalarFunction } from '#xlsx/functions/contract.ts';
import { besselI, besselJ, besselK, besselY } from '#xlsx/functions/math/special/bessel.ts';

const highestOrder = 1_000_000;

const bessel = (of: (order: number, x: number) => number, positive: boolean): FunctionSpec =>
  scalarFunction(2, 2, args => {
    const [x, order] = [num(args, 0), int(args, 1)];
    if (order < 0 || order > highestOrder || (positive && x <= 0)) throw ERR.num;
    return numVal(of(order, x));
  });

export const besselFunctions: FunctionTable = {
  BESSELI: bessel(besselI, false),
  BESSELJ: bessel(besselJ, false),
  BESSELK: bessel(besselK, true),
  BESSELY: bessel(besselY, true),
};
