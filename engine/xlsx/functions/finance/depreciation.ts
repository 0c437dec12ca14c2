// What a thing loses in worth each period, by the methods of bookkeeping.
import { ERR } from '#xlsx/formula/values/errors.ts';
import { roundHalfAway } from '#xlsx/formula/values/rounding.ts';
import { boolean, int, num, numVal } from '#xlsx/functions/arguments.ts';
import {
  type FunctionArgument,
  type FunctionContext,
  type FunctionTable,
  scalarFunction,
} from '#xlsx/functions/contract.ts';
import { basisArg, dateArg, yearFrac } from './day-counts.ts';

/**
 * Works out how much of an asset's cost is written off in a period, by straight-line,
 * sum-of-years, declining and French methods. Each function reads and checks its own arguments,
 * except that the two French ones share a reader. Methods whose amount depends on earlier periods
 * step through these from the start, carrying the book value or the total written off; the others
 * use a formula. Most of them also keep the loss from going below the salvage value or past the
 * end of life.
 */
type Args = readonly FunctionArgument[];

/**
 * Bounds the loops of fixedDeclining and variableDeclining, whose length comes straight from the
 * arguments.
 */
const mostPeriods = 10_000_000;

/** A fixed share of what is left; the first year may have fewer months. */
function fixedDeclining(args: Args): number {
  const [cost, salvage, life] = [num(args, 0), num(args, 1), num(args, 2)];
  const [period, months] = [int(args, 3), int(args, 4, 12)];
  // A short first year pushes its missing months into one extra period at the end: a life of 6
  // with 7 months in the first year allows period 7.
  const last = Math.max(Math.trunc(life) + (months === 12 ? 0 : 1), 1);
  const valid = cost >= 0 && salvage >= 0 && life > 0 && period > 0 && months >= 1 && months <= 12;
  if (!valid || period > last || period > mostPeriods) throw ERR.num;
  // Must come before the rate, which divides by cost.
  if (cost === 0) return 0;
  // The rate is rounded to three decimals before use, and this affects all later amounts. Cost
  // 1,000,000, salvage 100,000 and life 6 give 0.319, so a first year of 7 months loses 1,000,000
  // * 0.319 * 7 / 12, about 186,083.
  const rate = roundHalfAway(1 - (salvage / cost) ** (1 / life), 3);
  let [total, amount] = [0, 0];
  for (let each = 1; each <= period; each++) {
    // The first period takes the given months and the extra one after the full life takes the
    // rest, here 7 / 12 and 5 / 12. With 12 months the extra period is never reached.
    const share = each === 1 ? months / 12 : each === Math.trunc(life) + 1 ? (12 - months) / 12 : 1;
    amount = (cost - total) * rate * share;
    total += amount;
  }
  return numVal(amount);
}

/** A multiple of the straight-line share of what is left. */
function doubleDeclining(args: Args): number {
  const [cost, salvage, life, period] = [num(args, 0), num(args, 1), num(args, 2), num(args, 3)];
  const factor = num(args, 4, 2);
  const valid = cost >= 0 && salvage >= 0 && life > 0 && period > 0 && factor > 0 && period <= life;
  if (!valid) throw ERR.num;
  const rate = Math.min(factor / life, 1);
  // Book value at the start of the period. A rate of 1 is handled apart because a period below 1
  // would raise zero to a negative power.
  const before = rate === 1 ? (period === 1 ? cost : 0) : cost * (1 - rate) ** (period - 1);
  const after = cost * (1 - rate) ** period;
  // The loss stops at salvage. With cost 1000, salvage 300, life 4 and factor 2, period 2 goes
  // from 500 towards 250 but loses only 200; period 3 starts at 250, already below salvage, and
  // loses 0.
  return numVal(Math.max(before - Math.max(after, salvage), 0));
}

/** As above over any span of time, going over to equal amounts once these are larger. */
function variableDeclining(args: Args): number {
  const [cost, salvage, life] = [num(args, 0), num(args, 1), num(args, 2)];
  const [start, end, factor] = [num(args, 3), num(args, 4), num(args, 5, 2)];
  const staysDeclining = boolean(args, 6, false);
  const valid =
    cost >= 0 && salvage >= 0 && life > 0 && start >= 0 && end >= start && end <= life && factor > 0;
  if (!valid || Math.ceil(end) > mostPeriods) throw ERR.num;
  let [book, sum] = [cost, 0];
  let straight: number | undefined;
  // Starts from period 0 even when start is later, because the book value at start depends on all
  // periods before it.
  for (let period = 0; period < end; period++) {
    const left = Math.max(book - salvage, 0);
    const declining = Math.min((book * factor) / life, left);
    const equal = life > period ? (book - salvage) / Math.max(life - period, 1) : 0;
    // Once the equal amount is larger, it is fixed for the rest of the life. For cost 1000,
    // salvage 0, life 5 and factor 2 the losses are 400, 240 and 144; then 216 / 2 = 108 beats
    // 86.4 and stays.
    if (straight === undefined && !staysDeclining && equal > declining) straight = equal;
    const amount = straight === undefined ? declining : Math.min(straight, left);
    book -= amount;
    // Counts only the part of this period that lies between start and end: from 0.5 to 2.5 the
    // weights are 0.5, 1 and 0.5.
    sum += amount * Math.max(Math.min(end, period + 1) - Math.max(start, period), 0);
  }
  return numVal(sum);
}

/** The arguments that the two French methods share. */
function frenchArgs(args: Args, context: FunctionContext) {
  // Salvage is argument 3 here, after the two dates, not argument 1 as in the other methods.
  // Period counts from 0, the time up to the end of the first accounting period.
  const [cost, salvage, period, rate] = [num(args, 0), num(args, 3), int(args, 4), num(args, 5)];
  const [bought, firstEnd] = [dateArg(args, 1, context), dateArg(args, 2, context)];
  const basis = basisArg(args, 6);
  const valid = cost >= 0 && salvage >= 0 && salvage <= cost && period >= 0 && rate > 0 && firstEnd >= bought;
  if (!valid) throw ERR.num;
  return { cost, salvage, period, rate, firstYear: yearFrac(bought, firstEnd, basis) };
}

function frenchLinear(args: Args, context: FunctionContext): number {
  const { cost, salvage, period, rate, firstYear } = frenchArgs(args, context);
  const [full, limit] = [cost * rate, cost - salvage];
  const first = Math.min(full * firstYear, limit);
  // Full amounts follow the first partial one until only a remainder is left, then zero. With cost
  // 2400, salvage 300, rate 0.15 and half a first year, period 0 gives 180, periods 1 to 5 give
  // 360, period 6 gives 120 and period 7 gives 0.
  return period === 0 ? first : Math.min(full, Math.max(limit - first - (period - 1) * full, 0));
}

function frenchDeclining(args: Args, context: FunctionContext): number {
  const { cost, salvage, period, rate, firstYear } = frenchArgs(args, context);
  if (period > 1_000_000) throw ERR.num;
  const life = 1 / rate;
  // The factor depends on the life that the rate implies: 0.15 means about 6.7 years, so the
  // declining rate is 0.15 * 2.5 = 0.375.
  const declining = rate * (life < 3 ? 1 : life < 5 ? 1.5 : life <= 6 ? 2 : 2.5);
  const rounded = (value: number) => roundHalfAway(value, 0);
  // Each amount is rounded to a whole number before it reduces the book value, so rounding carries
  // into later periods.
  let amount = rounded(firstYear * declining * cost);
  let book = cost - amount;
  let left = book - salvage;
  for (let each = 1; each <= period; each++) {
    amount = rounded(declining * book);
    left -= amount;
    // When an amount would go below salvage, that period and the next each give half the remaining
    // book value, and later ones 0. With cost 2400, salvage 300, rate 0.15 and half a first year,
    // period 4 finds 476 in the books but only 176 above salvage, so periods 4 and 5 give 238.
    if (left < 0) return period - each <= 1 ? rounded(book / 2) : 0;
    book -= amount;
  }
  return amount;
}

export const depreciationFunctions: FunctionTable = {
  SLN: {
    args: 'cost, salvage, life',
    purpose: 'Depreciation of a period in equal amounts',
    family: 'financial',
    german: 'LIA',
    body: scalarFunction(args => {
      const life = num(args, 2);
      if (life === 0) throw ERR.div0;
      return numVal((num(args, 0) - num(args, 1)) / life);
    }),
  },
  SYD: {
    args: 'cost, salvage, life, per',
    purpose: 'Depreciation of a period by the sum of the years',
    family: 'financial',
    german: 'DIA',
    body: scalarFunction(args => {
      const [cost, salvage, life, period] = [num(args, 0), num(args, 1), num(args, 2), num(args, 3)];
      // With cost 1000, salvage 100 and life 5, the shares fall from 5 / 15 to 1 / 15 of 900: 300
      // in period 1 and 60 in period 5.
      if (salvage < 0 || life <= 0 || period < 1 || period > life) throw ERR.num;
      return numVal(((cost - salvage) * (life - period + 1) * 2) / (life * (life + 1)));
    }),
  },
  DB: {
    args: 'cost, salvage, life, period, [month]',
    purpose: 'Depreciation of a period by a fixed share',
    family: 'financial',
    german: 'GDA2',
    body: scalarFunction(fixedDeclining),
  },
  DDB: {
    args: 'cost, salvage, life, period, [factor]',
    purpose: 'Depreciation of a period by a doubled share',
    family: 'financial',
    german: 'GDA',
    body: scalarFunction(doubleDeclining),
  },
  VDB: {
    args: 'cost, salvage, life, start_period, end_period, [factor], [no_switch]',
    purpose: 'Declining depreciation over any time',
    family: 'financial',
    body: scalarFunction(variableDeclining),
  },
  AMORLINC: {
    args: 'cost, date_purchased, first_period, salvage, period, rate, [basis]',
    purpose: 'Linear depreciation of a period, as in France',
    family: 'financial',
    german: 'AMORLINEARK',
    body: scalarFunction(frenchLinear),
  },
  AMORDEGRC: {
    args: 'cost, date_purchased, first_period, salvage, period, rate, [basis]',
    purpose: 'Declining depreciation of a period, as in France',
    family: 'financial',
    german: 'AMORDEGRK',
    body: scalarFunction(frenchDeclining),
  },
};
