// Loans and savings with equal payments. Money that is received is positive, money that is paid negative.
import { ERR } from '#xlsx/formula/values/errors.ts';
import { int, num, numVal } from '#xlsx/functions/arguments.ts';
import { type FunctionArgument, type FunctionTable, scalarFunction } from '#xlsx/functions/contract.ts';
import { solveRate } from './rate-solver.ts';

type Args = readonly FunctionArgument[];

export interface Annuity {
  readonly rate: number;
  readonly periods: number;
  readonly present: number;
  readonly future: number;
  /** 1 for payments at the beginning of a period, 0 for those at its end. */
  readonly due: 0 | 1;
}

const typeArg = (args: Args, index: number): 0 | 1 => (num(args, index, 0) === 0 ? 0 : 1);

/** What 1 grows to. Whole numbers of periods are multiplied, which keeps more digits than a power. */
function compound(rate: number, periods: number): number {
  if (!Number.isInteger(periods) || periods < 0 || periods > 2 ** 31) return (1 + rate) ** periods;
  let [result, factor] = [1, 1 + rate];
  for (let left = periods; left > 0; left >>= 1) {
    if (left & 1) result *= factor;
    factor *= factor;
  }
  return result;
}

/** What equal payments grow to. */
function grown(pay: number, rate: number, periods: number, due: 0 | 1): number {
  return rate === 0 ? pay * periods : ((compound(rate, periods) - 1) * (1 + rate * due) * pay) / rate;
}

export function futureValue(rate: number, periods: number, pay: number, present: number, due: 0 | 1): number {
  return -grown(pay, rate, periods, due) - present * compound(rate, periods);
}

export function payment({ rate, periods, present, future, due }: Annuity): number {
  if (periods === 0) throw ERR.num;
  return -(present * compound(rate, periods) + future) / grown(1, rate, periods, due);
}

/** The part of a period's payment that is interest. */
export function ipmtCalc(loan: Annuity, period: number): number {
  const { rate, present, due } = loan;
  if (due === 1 && period === 1) return 0;
  const owed = futureValue(rate, period - 1, payment(loan), present, due);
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
  if (period < 1 || period >= loan.periods + 1) throw ERR.num;
  return { loan, period };
}

function periodCount(args: Args): number {
  const [rate, pay, present, future] = [num(args, 0), num(args, 1), num(args, 2), num(args, 3, 0)];
  if (rate === 0) {
    if (pay === 0) throw ERR.num;
    return -(present + future) / pay;
  }
  const due = pay * (1 + rate * typeArg(args, 4));
  const ratio = (due - future * rate) / (present * rate + due);
  if (!(ratio > 0) || !Number.isFinite(ratio) || rate <= -1) throw ERR.num;
  return Math.log(ratio) / Math.log(1 + rate);
}

const mostPeriods = 10_000_000;

function cumulative(args: Args, ofPeriod: (loan: Annuity, period: number) => number): number {
  const [rate, periods, present] = [num(args, 0), int(args, 1), num(args, 2)];
  const [start, end, due] = [int(args, 3), int(args, 4), num(args, 5)];
  if (rate <= 0 || periods <= 0 || present <= 0 || (due !== 0 && due !== 1)) throw ERR.num;
  if (start < 1 || end < start || end > periods || end - start > mostPeriods || periods > 1e15) throw ERR.num;
  const loan: Annuity = { rate, periods, present, future: 0, due };
  let sum = 0;
  for (let period = start; period <= end; period++) sum += ofPeriod(loan, period);
  return numVal(sum);
}

function interestRate(args: Args): number {
  const [periods, pay, present, future] = [num(args, 0), num(args, 1), num(args, 2), num(args, 3, 0)];
  const due = typeArg(args, 4);
  if (periods <= 0) throw ERR.num;
  const balance = (rate: number) =>
    Math.abs(rate) < 1e-12
      ? present + pay * periods + future
      : present * compound(rate, periods) + grown(pay, rate, periods, due) + future;
  return solveRate(balance, num(args, 5, 0.1));
}

export const annuityFunctions: FunctionTable = {
  PMT: scalarFunction(3, 5, args =>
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
  FV: scalarFunction(3, 5, args =>
    numVal(futureValue(num(args, 0), num(args, 1), num(args, 2), num(args, 3, 0), typeArg(args, 4))),
  ),
  PV: scalarFunction(3, 5, args => {
    const [rate, periods, pay, future] = [num(args, 0), num(args, 1), num(args, 2), num(args, 3, 0)];
    return numVal(-(future + grown(pay, rate, periods, typeArg(args, 4))) / compound(rate, periods));
  }),
  NPER: scalarFunction(3, 5, periodCount),
  RATE: scalarFunction(3, 6, interestRate),
  IPMT: scalarFunction(4, 6, args => {
    const { loan, period } = periodOf(args);
    return numVal(ipmtCalc(loan, period));
  }),
  PPMT: scalarFunction(4, 6, args => {
    const { loan, period } = periodOf(args);
    return numVal(payment(loan) - ipmtCalc(loan, period));
  }),
  CUMIPMT: scalarFunction(6, 6, args => cumulative(args, ipmtCalc)),
  CUMPRINC: scalarFunction(6, 6, args =>
    cumulative(args, (loan, period) => payment(loan) - ipmtCalc(loan, period)),
  ),
  ISPMT: scalarFunction(4, 4, args => {
    const [rate, period, periods, present] = [num(args, 0), num(args, 1), num(args, 2), num(args, 3)];
    if (periods === 0) throw ERR.div0;
    return numVal(present * rate * (period / periods - 1));
  }),
  EFFECT: scalarFunction(2, 2, args => {
    const [rate, periods] = [num(args, 0), int(args, 1)];
    if (rate <= 0 || periods < 1) throw ERR.num;
    return numVal((1 + rate / periods) ** periods - 1);
  }),
  NOMINAL: scalarFunction(2, 2, args => {
    const [rate, periods] = [num(args, 0), int(args, 1)];
    if (rate <= 0 || periods < 1) throw ERR.num;
    return numVal(((1 + rate) ** (1 / periods) - 1) * periods);
  }),
  PDURATION: scalarFunction(3, 3, args => {
    const [rate, present, future] = [num(args, 0), num(args, 1), num(args, 2)];
    if (rate <= 0 || present <= 0 || future <= 0) throw ERR.num;
    return numVal((Math.log(future) - Math.log(present)) / Math.log(1 + rate));
  }),
  RRI: scalarFunction(3, 3, args => {
    const [periods, present, future] = [num(args, 0), num(args, 1), num(args, 2)];
    if (periods <= 0 || present === 0 || future / present < 0) throw ERR.num;
    return numVal((future / present) ** (1 / periods) - 1);
  }),
};
