// Loans and savings with equal payments. Money that is received is positive, money that is paid negative.
import { ERR } from '#xlsx/formula/values/errors.ts';
import { int, num, numVal } from '#xlsx/functions/arguments.ts';
import { type FunctionArgument, type FunctionTable, scalarFunction } from '#xlsx/functions/contract.ts';
import { solveRate } from './rate-solver.ts';

type Args = readonly FunctionArgument[];

export interface Annuity {
  /**
   * The rate per period as a fraction: 0.1 is ten percent.
   */
  readonly rate: number;
  readonly periods: number;
  readonly present: number;
  readonly future: number;
  /** 1 for payments at the beginning of a period, 0 for those at its end. */
  readonly due: 0 | 1;
}

/**
 * Any number but 0 counts as 1, and an omitted argument as 0.
 */
const typeArg = (args: Args, index: number): 0 | 1 => (num(args, index, 0) === 0 ? 0 : 1);

/** What 1 grows to. Whole numbers of periods are multiplied, which keeps more digits than a power. */
function compound(rate: number, periods: number): number {
  // Fractional and negative counts can't be built up by the multiplication below, so they take the
  // power operator.
  if (!Number.isInteger(periods) || periods < 0 || periods > 2 ** 31) return (1 + rate) ** periods;
  let [result, factor] = [1, 1 + rate];
  // Squares the factor in each round and multiplies it in where the count has a binary 1. For 5
  // periods at 0.1 that is 1.1 * 1.4641 = 1.61051, in three rounds instead of five.
  for (let left = periods; left > 0; left >>= 1) {
    if (left & 1) result *= factor;
    factor *= factor;
  }
  return result;
}

/** What equal payments grow to. */
function grown(pay: number, rate: number, periods: number, due: 0 | 1): number {
  // The sum of a geometric series, which would divide by zero without interest, so that case is a
  // plain product. Two payments of 100 at 0.1 grow to 0.21 * 100 / 0.1 = 210; made at the
  // beginning of the periods, each earns one period more, which makes 231.
  return rate === 0 ? pay * periods : ((compound(rate, periods) - 1) * (1 + rate * due) * pay) / rate;
}

/**
 * The minus signs keep the direction of the money: 1000 received now and left for one period at
 * 0.1 without payments is -1100, an amount to pay.
 */
function futureValue(rate: number, periods: number, pay: number, present: number, due: 0 | 1): number {
  return -grown(pay, rate, periods, due) - present * compound(rate, periods);
}

/**
 * Finds the payment that brings present, payments and future to zero together. What payments grow
 * to is proportional to their size, so dividing by the growth of a payment of 1 is enough. A loan
 * of 1000 over 2 periods at 0.1 needs -1210 / 2.1 = -576.19.
 */
function payment({ rate, periods, present, future, due }: Annuity): number {
  // Over no periods a payment grows to 0, and the division would fail.
  if (periods === 0) throw ERR.num;
  return -(present * compound(rate, periods) + future) / grown(1, rate, periods, due);
}

/** The part of a period's payment that is interest. */
function ipmtCalc(loan: Annuity, period: number): number {
  const { rate, present, due } = loan;
  // A payment at the very beginning comes before any interest has run up.
  if (due === 1 && period === 1) return 0;
  // The balance after the payments before this one, negative for a loan received. In period 2 of
  // 1000 at 0.1 over 2 periods it is 576.19 - 1100 = -523.81, so the interest is -52.38.
  const owed = futureValue(rate, period - 1, payment(loan), present, due);
  // With payments at the beginning, the balance already holds the interest of the period before;
  // dividing by 1 + rate takes it out again.
  return (owed * rate) / (1 + rate * due);
}

/** The arguments rate, period, nper, pv, fv and type. */
function periodOf(args: Args): { loan: Annuity; period: number } {
  const loan: Annuity = {
    rate: num(args, 0),
    periods: num(args, 2),
    present: num(args, 3),
    future: num(args, 4, 0),
    due: typeArg(args, 5),
  };
  const period = num(args, 1);
  // Fractional periods are allowed up to, but not including, one past the last: with 12 periods,
  // 12.5 passes and 13 doesn't.
  if (period < 1 || period >= loan.periods + 1) throw ERR.num;
  return { loan, period };
}

function periodCount(args: Args): number {
  const [rate, pay, present, future] = [num(args, 0), num(args, 1), num(args, 2), num(args, 3, 0)];
  // Without interest the logarithms below would be 0 / 0, so the amounts are simply divided by the
  // payment.
  if (rate === 0) {
    if (pay === 0) throw ERR.num;
    return -(present + future) / pay;
  }
  // Payments at the beginning of a period are worth one period's interest more.
  const due = pay * (1 + rate * typeArg(args, 4));
  // What 1 must grow to for the balance to reach zero. With a rate of 0.1, payments of -100 and
  // 500 received it is -100 / (50 - 100) = 2, and log 2 / log 1.1 gives 7.27 periods.
  const ratio = (due - future * rate) / (present * rate + due);
  // The negated comparison also catches NaN. A payment that only covers the interest, such as -50
  // on 500 at 0.1, divides by zero and ends here too: such a loan is never paid off.
  if (!(ratio > 0) || !Number.isFinite(ratio) || rate <= -1) throw ERR.num;
  return Math.log(ratio) / Math.log(1 + rate);
}

/**
 * Bounds the loop in cumulative, which does one step for each period.
 */
const mostPeriods = 10_000_000;

/**
 * Adds up interest or repayment, as ofPeriod says, from start to end, both included. It is
 * stricter than the functions for a single period: rate and present must be positive, and the type
 * exactly 0 or 1.
 */
function cumulative(args: Args, ofPeriod: (loan: Annuity, period: number) => number): number {
  const [rate, periods, present] = [num(args, 0), int(args, 1), num(args, 2)];
  const [start, end, due] = [int(args, 3), int(args, 4), num(args, 5)];
  if (rate <= 0 || periods <= 0 || present <= 0 || (due !== 0 && due !== 1)) throw ERR.num;
  if (start < 1 || end < start || end > periods || end - start > mostPeriods || periods > 1e15) throw ERR.num;
  // These functions take no future value, so the loan is paid off in full.
  const loan: Annuity = { rate, periods, present, future: 0, due };
  let sum = 0;
  for (let period = start; period <= end; period++) sum += ofPeriod(loan, period);
  return numVal(sum);
}

function interestRate(args: Args): number {
  const [periods, pay, present, future] = [num(args, 0), num(args, 1), num(args, 2), num(args, 3, 0)];
  const due = typeArg(args, 4);
  if (periods <= 0) throw ERR.num;
  // Zero at the rate that is sought. Close to a rate of 0 the formula with interest would divide a
  // rounded difference by a tiny number, so the sum without interest stands in.
  const balance = (rate: number) =>
    Math.abs(rate) < 1e-12
      ? present + pay * periods + future
      : present * compound(rate, periods) + grown(pay, rate, periods, due) + future;
  // The search gets 0.1 as its guess when the argument is omitted.
  return solveRate(balance, num(args, 5, 0.1));
}

export const annuityFunctions: FunctionTable = {
  PMT: {
    args: 'rate, nper, pv, [fv], [type]',
    purpose: 'The payment for a loan with equal payments',
    family: 'financial',
    german: 'RMZ',
    body: scalarFunction(args =>
      numVal(
        payment({
          rate: num(args, 0),
          periods: num(args, 1),
          present: num(args, 2),
          future: num(args, 3, 0),
          due: typeArg(args, 4),
        }),
      ),
    ),
  },
  FV: {
    args: 'rate, nper, pmt, [pv], [type]',
    purpose: 'What savings or a loan come to',
    family: 'financial',
    german: 'ZW',
    body: scalarFunction(args =>
      numVal(futureValue(num(args, 0), num(args, 1), num(args, 2), num(args, 3, 0), typeArg(args, 4))),
    ),
  },
  PV: {
    args: 'rate, nper, pmt, [fv], [type]',
    purpose: 'What equal payments are worth today',
    family: 'financial',
    german: 'BW',
    body: scalarFunction(args => {
      const [rate, periods, pay, future] = [num(args, 0), num(args, 1), num(args, 2), num(args, 3, 0)];
      // The equation of futureValue solved for present: two payments of -100 at 0.1 are worth 210
      // / 1.21 = 173.55 today.
      return numVal(-(future + grown(pay, rate, periods, typeArg(args, 4))) / compound(rate, periods));
    }),
  },
  NPER: {
    args: 'rate, pmt, pv, [fv], [type]',
    purpose: 'How many payments a loan or savings need',
    family: 'financial',
    german: 'ZZR',
    body: scalarFunction(periodCount),
  },
  RATE: {
    args: 'nper, pmt, pv, [fv], [type], [guess]',
    purpose: 'The interest rate of a loan or savings',
    family: 'financial',
    german: 'ZINS',
    body: scalarFunction(interestRate),
  },
  IPMT: {
    args: 'rate, per, nper, pv, [fv], [type]',
    purpose: 'The interest in a payment on a loan',
    family: 'financial',
    german: 'ZINSZ',
    body: scalarFunction(args => {
      const { loan, period } = periodOf(args);
      return numVal(ipmtCalc(loan, period));
    }),
  },
  PPMT: {
    args: 'rate, per, nper, pv, [fv], [type]',
    purpose: 'What a payment pays back of a loan',
    family: 'financial',
    german: 'KAPZ',
    body: scalarFunction(args => {
      const { loan, period } = periodOf(args);
      // Whatever isn't interest pays back the loan. For 1000 over 2 periods at 0.1 the parts are
      // -476.19 and -523.81, together -1000.
      return numVal(payment(loan) - ipmtCalc(loan, period));
    }),
  },
  CUMIPMT: {
    args: 'rate, nper, pv, start_period, end_period, type',
    purpose: 'Interest paid on a loan between two periods',
    family: 'financial',
    german: 'KUMZINSZ',
    body: scalarFunction(args => cumulative(args, ipmtCalc)),
  },
  CUMPRINC: {
    args: 'rate, nper, pv, start_period, end_period, type',
    purpose: 'What is paid back of a loan between two periods',
    family: 'financial',
    german: 'KUMKAPITAL',
    body: scalarFunction(args => cumulative(args, (loan, period) => payment(loan) - ipmtCalc(loan, period))),
  },
  ISPMT: {
    args: 'rate, per, nper, pv',
    purpose: 'The interest in a payment with equal instalments',
    family: 'financial',
    body: scalarFunction(args => {
      const [rate, period, periods, present] = [num(args, 0), num(args, 1), num(args, 2), num(args, 3)];
      if (periods === 0) throw ERR.div0;
      // The debt falls by equal steps, and the interest is taken on what is left after period of
      // them: 1000 at 0.1 over 4 gives -75 for period 1 and 0 for period 4.
      return numVal(present * rate * (period / periods - 1));
    }),
  },
  EFFECT: {
    args: 'nominal_rate, npery',
    purpose: 'The yearly rate that a nominal one comes to',
    family: 'financial',
    german: 'EFFEKTIV',
    body: scalarFunction(args => {
      const [rate, periods] = [num(args, 0), int(args, 1)];
      if (rate <= 0 || periods < 1) throw ERR.num;
      // A nominal 0.12 in 12 parts comes to 1.01 ** 12 - 1, about 0.1268.
      return numVal((1 + rate / periods) ** periods - 1);
    }),
  },
  NOMINAL: {
    args: 'effect_rate, npery',
    purpose: 'The nominal rate behind a yearly one',
    family: 'financial',
    body: scalarFunction(args => {
      const [rate, periods] = [num(args, 0), int(args, 1)];
      if (rate <= 0 || periods < 1) throw ERR.num;
      // Undoes EFFECT: the root gives the growth of one part of the year, times the number of
      // parts.
      return numVal(((1 + rate) ** (1 / periods) - 1) * periods);
    }),
  },
  PDURATION: {
    args: 'rate, pv, fv',
    purpose: 'How many periods an investment needs to reach a value',
    family: 'financial',
    stored: '_xlfn.',
    body: scalarFunction(args => {
      const [rate, present, future] = [num(args, 0), num(args, 1), num(args, 2)];
      if (rate <= 0 || present <= 0 || future <= 0) throw ERR.num;
      // From 100 to 121 at 0.1 takes 2 periods. All three inputs must be positive for the
      // logarithms and the division to work.
      return numVal((Math.log(future) - Math.log(present)) / Math.log(1 + rate));
    }),
  },
  RRI: {
    args: 'nper, pv, fv',
    purpose: 'The rate at which an amount grows to another',
    family: 'financial',
    german: 'ZSATZINVEST',
    stored: '_xlfn.',
    body: scalarFunction(args => {
      const [periods, present, future] = [num(args, 0), num(args, 1), num(args, 2)];
      // Amounts of opposite sign have no real growth rate; two negative ones are fine, as only
      // their ratio counts.
      if (periods <= 0 || present === 0 || future / present < 0) throw ERR.num;
      // From 100 to 121 in 2 periods is 1.21 ** 0.5 - 1 = 0.1.
      return numVal((future / present) ** (1 / periods) - 1);
    }),
  },
};
