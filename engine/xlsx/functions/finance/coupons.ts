// The dates on which a bond pays interest, counted back from its maturity.
import { ERR } from '#xlsx/formula/values/errors.ts';
import { int } from '#xlsx/functions/arguments.ts';
import {
  type FunctionArgument,
  type FunctionContext,
  type FunctionTable,
  scalarFunction,
} from '#xlsx/functions/contract.ts';
import { daysInMonth, partsOf, serialOf } from '#xlsx/functions/dates/calendar.ts';
import { type Basis, basisArg, dateArg, dateResult, daysBetween } from './day-counts.ts';

type Args = readonly FunctionArgument[];

/** Payments a year. */
export type Frequency = 1 | 2 | 4;

export function freqArg(args: Args, index: number): Frequency {
  const frequency = int(args, index);
  if (frequency !== 1 && frequency !== 2 && frequency !== 4) throw ERR.num;
  return frequency;
}

/** Dates that lie whole coupon periods from an anchor; from the end of a month they go to ends of months. */
export class CouponDates {
  readonly #months: number;
  readonly #step: number;
  readonly #day: number;
  readonly #atEnd: boolean;

  constructor(anchor: number, frequency: Frequency) {
    const { year, month, day } = partsOf(anchor, 1900);
    this.#months = year * 12 + month - 1;
    this.#step = 12 / frequency;
    this.#day = day;
    this.#atEnd = day === daysInMonth(1900, year, month);
  }

  /** The date so many periods after the anchor, or before it. */
  at(periods: number): number {
    const index = this.#months + periods * this.#step;
    const [year, month] = [Math.floor(index / 12), (index % 12) + 1];
    if (year < 1900 || year > 9999) throw ERR.num;
    const last = daysInMonth(1900, year, month);
    return serialOf(1900, year, month, this.#atEnd ? last : Math.min(this.#day, last));
  }
}

export interface Coupons {
  readonly previous: number;
  readonly next: number;
  /** How many are still paid after the settlement. */
  readonly count: number;
}

const mostCoupons = 100_000;

export function coupons(settlement: number, maturity: number, frequency: Frequency): Coupons {
  if (settlement >= maturity) throw ERR.num;
  const dates = new CouponDates(maturity, frequency);
  let count = Math.max(Math.floor(((maturity - settlement) / 365.25) * frequency), 1);
  while (count > 1 && dates.at(1 - count) <= settlement) count--;
  const estimate = count;
  while (dates.at(-count) > settlement) {
    count++;
    if (count - estimate > mostCoupons) throw ERR.num;
  }
  return { previous: dates.at(-count), next: dates.at(1 - count), count };
}

/** The days that a coupon period has by its basis. */
export function periodLength(start: number, end: number, frequency: Frequency, basis: Basis): number {
  if (basis === 1) return end - start;
  return (basis === 3 ? 365 : 360) / frequency;
}

/** Where a settlement lies among the coupons of a bond. */
export interface BondPeriod {
  readonly count: number;
  readonly frequency: Frequency;
  /** The days of the coupon period, those before the settlement and those behind it. */
  readonly days: number;
  readonly before: number;
  readonly behind: number;
}

export function bondPeriod(
  settlement: number,
  maturity: number,
  frequency: Frequency,
  basis: Basis,
): BondPeriod {
  const { previous, next, count } = coupons(settlement, maturity, frequency);
  const days = periodLength(previous, next, frequency, basis);
  const before = daysBetween(previous, settlement, basis);
  // Months of 30 days have no real distance to the next coupon; what is left of the period stands for it.
  const behind = basis === 0 || basis === 4 ? days - before : next - settlement;
  return { count, frequency, days, before, behind };
}

const ofCoupons = (tell: (coupons: Coupons, context: FunctionContext) => number) =>
  scalarFunction((args, context) => {
    const [settlement, maturity] = [dateArg(args, 0, context), dateArg(args, 1, context)];
    basisArg(args, 3);
    return tell(coupons(settlement, maturity, freqArg(args, 2)), context);
  });

const ofPeriod = (tell: (period: BondPeriod) => number) =>
  scalarFunction((args, context) => {
    const [settlement, maturity] = [dateArg(args, 0, context), dateArg(args, 1, context)];
    return tell(bondPeriod(settlement, maturity, freqArg(args, 2), basisArg(args, 3)));
  });

export const couponFunctions: FunctionTable = {
  COUPNUM: {
    args: 'settlement, maturity, frequency, [basis]',
    purpose: 'Coupons between settlement and maturity',
    family: 'financial',
    german: 'ZINSTERMZAHL',
    body: ofCoupons(({ count }) => count),
  },
  COUPPCD: {
    args: 'settlement, maturity, frequency, [basis]',
    purpose: 'The last coupon date before the settlement',
    family: 'financial',
    german: 'ZINSTERMVZ',
    body: ofCoupons(({ previous }, context) => dateResult(previous, context)),
  },
  COUPNCD: {
    args: 'settlement, maturity, frequency, [basis]',
    purpose: 'The next coupon date after the settlement',
    family: 'financial',
    german: 'ZINSTERMNZ',
    body: ofCoupons(({ next }, context) => dateResult(next, context)),
  },
  COUPDAYS: {
    args: 'settlement, maturity, frequency, [basis]',
    purpose: 'Days in the coupon period of the settlement',
    family: 'financial',
    german: 'ZINSTERMTAGE',
    body: ofPeriod(({ days }) => days),
  },
  COUPDAYBS: {
    args: 'settlement, maturity, frequency, [basis]',
    purpose: 'Days from the last coupon to the settlement',
    family: 'financial',
    german: 'ZINSTERMTAGVA',
    body: ofPeriod(({ before }) => before),
  },
  COUPDAYSNC: {
    args: 'settlement, maturity, frequency, [basis]',
    purpose: 'Days from the settlement to the next coupon',
    family: 'financial',
    german: 'ZINSTERMTAGNZ',
    body: ofPeriod(({ behind }) => behind),
  },
};
