// What arguments of distributions have in common.
import { ERR } from '#xlsx/formula/values/errors.ts';
import { int, num } from '#xlsx/functions/arguments.ts';
import type { FunctionArgument } from '#xlsx/functions/contract.ts';

type Args = readonly FunctionArgument[];

/** Whole degrees of freedom, at least 1. */
export function dfArg(args: Args, index: number): number {
  const freedom = int(args, index);
  if (freedom < 1 || freedom > 1e10) throw ERR.num;
  return freedom;
}

/** A share from 0 to 1; the ends only where the distribution reaches them. */
export function shareArg(args: Args, index: number, ends: 'open' | 'closed' | 'from 0' | 'to 1'): number {
  const share = num(args, index);
  const isIn = share > 0 && share < 1;
  const isEnd =
    (share === 0 && ends !== 'open' && ends !== 'to 1') ||
    (share === 1 && ends !== 'open' && ends !== 'from 0');
  if (!isIn && !isEnd) throw ERR.num;
  return share;
}

/** A number that must be above 0. */
export function positiveArg(args: Args, index: number): number {
  const value = num(args, index);
  if (!(value > 0)) throw ERR.num;
  return value;
}
