// Bonds with regular coupons: price, yield, duration and interest so far.
import { ERR } from '#xlsx/formula/values/errors.ts';
import { boolean, num, numVal } from '#xlsx/functions/arguments.ts';
import {
  type FunctionArgument,
  type FunctionContext,
  type FunctionTable,
  scalarFunction,
} from '#xlsx/functions/contract.ts';
import { type BondPeriod, bondPeriod, CouponDates, freqArg, periodLength } from './coupons.ts';
import { basisArg, dateArg, daysBetween } from './day-counts.ts';

/**
 * Prices a bond from its yield, finds the yield from a price, and works out duration and accrued
 * interest. For the first three, the arguments become a BondPeriod that places the settlement
 * within its coupon period, and the formulas work per 100 of face value from that. Yield runs the
 * price formula backwards, by search or in closed form. Accrued interest takes another path and
 * walks real coupon dates counted from the first interest date. Numbers out of range throw
 * ERR.num.
 */
type Args = readonly FunctionArgument[];

/**
 * Discounts the redemption and each coupon to the settlement, then takes off the coupon share
 * already earned, so the result is the price without accrued interest. Yield and rate are per
 * year, and dividing by frequency makes them per period.
 */
function bondPrice(bond: BondPeriod, rate: number, yearly: number, redemption: number): number {
  const { count, frequency, days, before, behind } = bond;
  const coupon = (100 * rate) / frequency;
  const accrued = (coupon * before) / days;
  // The part of the current period still to run. With 90 of 180 days left, share is 0.5, so
  // payments fall 0.5, 1.5, 2.5 periods away.
  const share = behind / days;
  // In the last period discounting is simple, not compound. bondYield solves this same equation
  // for one coupon, so the two must change together.
  if (count === 1) return (redemption + coupon) / (1 + (share * yearly) / frequency) - accrued;
  const base = 1 + yearly / frequency;
  let price = redemption / base ** (count - 1 + share);
  for (let at = 0; at < count; at++) price += coupon / base ** (at + share);
  return price - accrued;
}

/** The yield at which a price that falls with it is the wanted one. */
export function bisectYield(price: (yearly: number) => number, wanted: number, frequency: number): number {
  // The low end stays just above minus frequency, which keeps 1 + yearly / frequency positive at
  // 0.000001. At or below zero the powers in the price would break down.
  let [low, high] = [-0.999999 * frequency, 1];
  for (let step = 0; step < 60 && price(high) > wanted; step++) high *= 2;
  // The test is written as a negation so that a NaN price also ends in ERR.num. Past this point
  // the wanted price lies between the two ends.
  if (!(price(low) >= wanted && price(high) <= wanted)) throw ERR.num;
  // Low keeps a price not below the wanted one and high a price not above it. The range is at most
  // about 2 ** 60 wide, so 200 halvings go beyond what a double can resolve and no tolerance is
  // needed.
  for (let step = 0; step < 200; step++) {
    const middle = (low + high) / 2;
    if (price(middle) > wanted) low = middle;
    else high = middle;
  }
  return (low + high) / 2;
}

/**
 * Settlement and maturity come first in the callers' argument lists, but the place of frequency
 * differs: 5 for price and yield, 4 for duration. The basis is read from the place right after it.
 */
function bondOf(args: Args, context: FunctionContext, frequency: number): BondPeriod {
  return bondPeriod(
    dateArg(args, 0, context),
    dateArg(args, 1, context),
    freqArg(args, frequency),
    basisArg(args, frequency + 1),
  );
}

function price(args: Args, context: FunctionContext): number {
  const bond = bondOf(args, context, 5);
  const [rate, yearly, redemption] = [num(args, 2), num(args, 3), num(args, 4)];
  if (rate < 0 || yearly < 0 || redemption <= 0) throw ERR.num;
  return numVal(bondPrice(bond, rate, yearly, redemption));
}

function bondYield(args: Args, context: FunctionContext): number {
  const bond = bondOf(args, context, 5);
  const [rate, paid, redemption] = [num(args, 2), num(args, 3), num(args, 4)];
  if (rate < 0 || paid <= 0 || redemption <= 0) throw ERR.num;
  const { count, frequency, days, before, behind } = bond;
  // With several coupons the yield has no closed form, so it is searched for with the same
  // bondPrice that PRICE uses.
  if (count > 1) return bisectYield(yearly => bondPrice(bond, rate, yearly, redemption), paid, frequency);
  // Price plus accrued interest, per 1 of face value. At rate 0.06, twice a year, 90 of 180 days
  // gone and 100 paid, base is 1.015; a redemption of 100 then yields 0.015 / 1.015 * 2 * 180 /
  // 90, about 0.0591.
  const base = paid / 100 + ((before / days) * rate) / frequency;
  return numVal((((redemption / 100 + rate / frequency - base) / base) * frequency * days) / behind);
}

/** The mean time until a bond's payments, each weighed by its present value. */
function duration(args: Args, context: FunctionContext): number {
  const { count, frequency, days, behind } = bondOf(args, context, 4);
  const [rate, yearly] = [num(args, 2), num(args, 3)];
  if (rate < 0 || yearly < 0) throw ERR.num;
  const coupon = (rate * 100) / frequency;
  let [weighed, total] = [0, 0];
  for (let at = 1; at <= count; at++) {
    // Time is counted in coupon periods and becomes years only in the final division by frequency.
    // A single payment half a period away at two coupons a year gives 0.5 / 2 = 0.25.
    const time = at - 1 + behind / days;
    const value = (coupon + (at === count ? 100 : 0)) / (1 + yearly / frequency) ** time;
    weighed += time * value;
    total += value;
  }
  // A huge yield can shrink all present values to zero, and the mean would then be 0 / 0.
  if (total === 0) throw ERR.num;
  return numVal(weighed / total / frequency);
}

const mostPeriods = 100_000;

/** The interest that has grown since the issue, or since the last coupon. */
function accrint(args: Args, context: FunctionContext): number {
  const [issue, first] = [dateArg(args, 0, context), dateArg(args, 1, context)];
  const settlement = dateArg(args, 2, context);
  const [rate, par] = [num(args, 3), num(args, 4, 1000)];
  const [frequency, basis] = [freqArg(args, 5), basisArg(args, 6)];
  if (issue >= settlement || rate <= 0 || par <= 0) throw ERR.num;
  const dates = new CouponDates(first, frequency);
  // Finds the period with at(period) <= day < at(period + 1), where period 0 starts at the first
  // interest date and earlier ones are negative. The division by 365.25 is only an estimate, which
  // the two loops correct.
  const periodHolding = (day: number) => {
    let period = Math.floor(((day - first) / 365.25) * frequency);
    while (dates.at(period) > day) period--;
    while (dates.at(period + 1) <= day) period++;
    return period;
  };
  const fromIssue = boolean(args, 7, true) || settlement <= first;
  // When interest counts from the last coupon and the settlement is itself a coupon date, start
  // equals settlement, the loop below does not run and the result is 0.
  const start = fromIssue ? issue : dates.at(periodHolding(settlement));
  let sum = 0;
  const firstPeriod = periodHolding(start);
  for (let period = firstPeriod; dates.at(period) < settlement; period++) {
    if (period - firstPeriod > mostPeriods) throw ERR.num;
    const [from, to] = [dates.at(period), dates.at(period + 1)];
    // Clips the period to the span from start to settlement, so the first and last periods count
    // in part. With 90 of 180 days in each of two periods the sum is 1, and 1000 at 0.06 twice a
    // year gives 30.
    const days = daysBetween(Math.max(from, start), Math.min(to, settlement), basis);
    sum += days / periodLength(from, to, frequency, basis);
  }
  return numVal(((par * rate) / frequency) * sum);
}

/**
 * MDURATION reuses duration, which has already checked yield and frequency, and divides by one
 * period's growth: 5 years at a yield of 0.08 with two coupons a year becomes 5 / 1.04, about
 * 4.81.
 */
export const bondFunctions: FunctionTable = {
  PRICE: {
    args: 'settlement, maturity, rate, yld, redemption, frequency, [basis]',
    purpose: 'The price of a security that pays periodically',
    family: 'financial',
    german: 'KURS',
    body: scalarFunction(price),
  },
  YIELD: {
    args: 'settlement, maturity, rate, pr, redemption, frequency, [basis]',
    purpose: 'The yield of a security that pays periodically',
    family: 'financial',
    german: 'RENDITE',
    body: scalarFunction(bondYield),
  },
  DURATION: {
    args: 'settlement, maturity, coupon, yld, frequency, [basis]',
    purpose: "The mean time until a security's payments",
    family: 'financial',
    body: scalarFunction(duration),
  },
  MDURATION: {
    args: 'settlement, maturity, coupon, yld, frequency, [basis]',
    purpose: "How much a security's price changes with its yield",
    family: 'financial',
    body: scalarFunction((args, context) =>
      numVal(duration(args, context) / (1 + num(args, 3) / freqArg(args, 4))),
    ),
  },
  ACCRINT: {
    args: 'issue, first_interest, settlement, rate, par, frequency, [basis], [calc_method]',
    purpose: 'Interest of a security that pays periodically, so far',
    family: 'financial',
    german: 'AUFGELZINS',
    body: scalarFunction(accrint),
  },
};
