// Two lists of numbers that belong together, element by element.
import { ERR, FormulaError } from '#xlsx/formula/values/errors.ts';
import { array } from '#xlsx/functions/arguments.ts';
import type { FunctionArgument } from '#xlsx/functions/contract.ts';

/**
 * Calls back for each place where both arguments hold a number and tells how many there are. Lists of different
 * length are #N/A.
 */
export function eachPair(
  args: readonly FunctionArgument[],
  first: number,
  second: number,
  visit: (x: number, y: number) => void,
): number {
  const [xs, ys] = [array(args, first).data, array(args, second).data];
  if (xs.length !== ys.length) throw ERR.na;
  let count = 0;
  for (let at = 0; at < xs.length; at++) {
    const [x, y] = [xs[at], ys[at]];
    if (x instanceof FormulaError) throw x;
    if (y instanceof FormulaError) throw y;
    if (typeof x !== 'number' || typeof y !== 'number') continue;
    visit(x, y);
    count++;
  }
  return count;
}

/** The pairs as two lists. */
export function pairs(
  args: readonly FunctionArgument[],
  first: number,
  second: number,
): { readonly xs: readonly number[]; readonly ys: readonly number[] } {
  const xs: number[] = [];
  const ys: number[] = [];
  eachPair(args, first, second, (x, y) => {
    xs.push(x);
    ys.push(y);
  });
  return { xs, ys };
}
