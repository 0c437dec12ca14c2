// Sums and what is counted like them.

import { roundHalfAway } from '#xlsx/formula/values/rounding.ts';
import { eachNumber, int, num, numVal } from '#xlsx/functions/arguments.ts';
import { type FunctionTable, rangeFunction, scalarFunction } from '#xlsx/functions/contract.ts';

export const sumFunctions: FunctionTable = {
  SUM: rangeFunction(1, 255, args => {
    // The sum starts at 0, which is also the result when eachNumber finds no numbers. The total
    // goes through numVal once, after the last addition, not at each step.
    let sum = 0;
    eachNumber(args, value => {
      sum += value;
    });
    return numVal(sum);
  }),
  ABS: scalarFunction(1, 1, args => Math.abs(num(args, 0))),
  ROUND: scalarFunction(2, 2, args => roundHalfAway(num(args, 0), int(args, 1))),
};
