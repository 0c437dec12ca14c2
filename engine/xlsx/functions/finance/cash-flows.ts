// What a series of payments is worth, and which rate it earns.
import { toNumber } from '#xlsx/formula/values/coercion.ts';
import { ERR, FormulaError } from '#xlsx/formula/values/errors.ts';
import { array, arrayNumbers, num, numbers, numVal } from '#xlsx/functions/arguments.ts';
import type { FunctionArgument, FunctionTable } from '#xlsx/functions/contract.ts';
import { solveRate } from './rate-solver.ts';

/**
 * Values series of payments and finds the rates they earn, for evenly spaced flows and for flows
 * on given dates. Each kind has one discounting function, used directly for a net present value
 * and handed to solveRate to find the rate at which the value is zero. Dated flows are first
 * checked and turned into amounts with a distance in years. The modified rate needs no search, and
 * FVSCHEDULE compounds a principal forwards instead.
 */
type Args = readonly FunctionArgument[];

/**
 * The factor grows before the first flow is added, so even that flow is discounted by one period:
 * 110 and 121 at 0.1 give 100 + 100 = 200. A rate of -1 makes the factor zero, which NPV rules out
 * beforehand.
 */
function presentValue(rate: number, flows: readonly number[]): number {
  let [sum, factor] = [0, 1];
  for (const flow of flows) {
    factor *= 1 + rate;
    sum += flow / factor;
  }
  return sum;
}

function internalRate(args: Args): number {
  const flows = arrayNumbers(args[0].value);
  // Flows of one sign never sum to zero at a rate above -1, so there would be no rate to find.
  if (!flows.some(flow => flow > 0) || !flows.some(flow => flow < 0)) throw ERR.num;
  // Discounting the first flow by one period too many scales the whole sum by the same factor and
  // leaves its zero where it is.
  return solveRate(rate => presentValue(rate, flows), num(args, 1, 0.1));
}

function modifiedRate(args: Args): number {
  const flows = arrayNumbers(args[0].value);
  // One flow spans no periods, and the root 1 / periods below would divide by zero.
  if (flows.length < 2) throw ERR.div0;
  const [finance, reinvest] = [num(args, 1), num(args, 2)];
  let [earned, paid] = [0, 0];
  flows.forEach((flow, period) => {
    if (flow > 0) earned += flow / (1 + reinvest) ** period;
    else paid += flow / (1 + finance) ** period;
  });
  if (paid === 0) throw ERR.div0;
  const periods = flows.length - 1;
  // Carries the gains to the last period, divides by the present value of the payments and takes
  // the root over the periods. For -100, 0, 121 with both rates 0.1, earned is 100, which grows to
  // 121; 121 / 100 is 1.21, its square root 1.1, and the result 0.1. The minus sign offsets paid,
  // which is negative.
  return numVal(((-earned * (1 + reinvest) ** periods) / paid) ** (1 / periods) - 1);
}

/**
 * One payment, placed by its distance from the first date rather than by its position in the list.
 */
interface DatedFlow {
  readonly amount: number;
  /** In years of 365 days since the first flow. */
  readonly years: number;
}

/**
 * Reads amounts at the given argument and dates at the one after it, paired by position. An error
 * value in either list is thrown on as it is.
 */
function datedFlows(args: Args, first: number): DatedFlow[] {
  const [amounts, dates] = [array(args, first).data, array(args, first + 1).data];
  if (amounts.length !== dates.length) throw ERR.num;
  const days = dates.map(date => {
    if (date instanceof FormulaError) throw date;
    // Dates may be numbers or text that converts to a number, while amounts below must already be
    // numbers.
    if (typeof date !== 'number' && typeof date !== 'string') throw ERR.value;
    return Math.trunc(toNumber(date));
  });
  // The first date is the point to which all flows are discounted, so none may come before it. The
  // others may be in any order.
  if (days.some(day => day < days[0] || day < 0)) throw ERR.num;
  return amounts.map((amount, at) => {
    if (amount instanceof FormulaError) throw amount;
    if (typeof amount !== 'number') throw ERR.value;
    return { amount, years: (days[at] - days[0]) / 365 };
  });
}

/**
 * The first flow has years 0 and counts in full, unlike in presentValue. A flow 730 days later is
 * divided by (1 + rate) ** 2.
 */
const datedValue = (rate: number, flows: readonly DatedFlow[]) =>
  flows.reduce((sum, { amount, years }) => sum + amount / (1 + rate) ** years, 0);

export const cashFlowFunctions: FunctionTable = {
  NPV: {
    args: 'rate, value1, [value2], …',
    purpose: 'What future payments are worth today',
    family: 'financial',
    german: 'NBW',
    body: {
      scalar: [true, false],
      run: args => {
        const rate = num(args, 0);
        if (rate === -1) throw ERR.div0;
        return numVal(presentValue(rate, numbers(args.slice(1))));
      },
    },
  },
  IRR: {
    args: 'values, [guess]',
    purpose: 'The rate that a series of payments earns',
    family: 'financial',
    german: 'IKV',
    body: { scalar: [false, true], run: internalRate },
  },
  MIRR: {
    args: 'values, finance_rate, reinvest_rate',
    purpose: 'The rate of payments that are financed and reinvested',
    family: 'financial',
    german: 'QIKV',
    body: { scalar: [false, true], run: modifiedRate },
  },
  XNPV: {
    args: 'rate, values, dates',
    purpose: 'What payments on any dates are worth at the first one',
    family: 'financial',
    german: 'XKAPITALWERT',
    body: {
      scalar: [true, false],
      run: args => {
        const rate = num(args, 0);
        // The years are mostly fractions, and a fractional power of a negative number is NaN.
        if (rate <= -1) throw ERR.num;
        return numVal(datedValue(rate, datedFlows(args, 1)));
      },
    },
  },
  XIRR: {
    args: 'values, dates, [guess]',
    purpose: 'The rate that payments on any dates earn',
    family: 'financial',
    german: 'XINTZINSFUSS',
    body: {
      scalar: [false, false, true],
      run: args => {
        const flows = datedFlows(args, 0);
        if (!flows.some(flow => flow.amount > 0) || !flows.some(flow => flow.amount < 0)) throw ERR.num;
        return solveRate(rate => datedValue(rate, flows), num(args, 2, 0.1));
      },
    },
  },
  FVSCHEDULE: {
    args: 'principal, schedule',
    purpose: 'What an amount comes to at changing rates',
    family: 'financial',
    german: 'ZW2',
    body: {
      scalar: [true, false],
      // Each rate applies to what the ones before it left: 1000 with 0.1 and -0.05 becomes 1100,
      // then 1045. Text and booleans are refused before toNumber could convert them.
      run: args =>
        numVal(
          array(args, 1).data.reduce<number>(
            (worth, rate) => {
              if (typeof rate === 'string' || typeof rate === 'boolean') throw ERR.value;
              return worth * (1 + toNumber(rate));
            },
            num(args, 0),
          ),
        ),
    },
  },
};
