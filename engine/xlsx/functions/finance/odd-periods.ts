// Bonds whose first or last coupon period is longer or shorter than the others. The odd period is measured in regular ones.
import { ERR } from '#xlsx/formula/values/errors.ts';
import { num, numVal } from '#xlsx/functions/arguments.ts';
import {
  type FunctionArgument,
  type FunctionContext,
  type FunctionTable,
  scalarFunction,
} from '#xlsx/functions/contract.ts';
import { bisectYield } from './bonds.ts';
import { CouponDates, coupons, type Frequency, freqArg, periodLength } from './coupons.ts';
import { type Basis, basisArg, dateArg, daysBetween } from './day-counts.ts';

type Args = readonly FunctionArgument[];

/**
 * Both period loops below move one regular period per turn; dates that would need more turns than
 * this end in #NUM! instead of a very long loop.
 */
const mostPeriods = 10_000;

/**
 * Reversed or equal dates count as no days. The loops rely on this: a period wholly on the wrong
 * side of the settlement adds nothing, without a branch of its own.
 */
const span = (from: number, to: number, basis: Basis) => (to > from ? daysBetween(from, to, basis) : 0);

interface OddFirst {
  readonly frequency: Frequency;
  /** Coupons after the first one. */
  readonly count: number;
  /** Regular periods from the settlement to the first coupon. */
  readonly untilFirst: number;
  /** Regular periods from the issue to the first coupon, and to the settlement. */
  readonly firstPeriods: number;
  readonly accrued: number;
}

function oddFirst(
  settlement: number,
  maturity: number,
  issue: number,
  first: number,
  frequency: Frequency,
  basis: Basis,
): OddFirst {
  // The order must be strict: issue, settlement, first coupon, maturity. Two equal dates already
  // give #NUM!.
  if (!(maturity > first && first > settlement && settlement > issue)) throw ERR.num;
  const dates = new CouponDates(first, frequency);
  let [firstPeriods, accrued, untilFirst] = [0, 0, 0];
  // Walks back from the first coupon, one regular period at a time, until a period reaches the
  // issue. With an issue one and a half periods before the first coupon, period 0 adds 1 to
  // `firstPeriods` and period 1 adds 0.5. Each part is divided by the length of its own period,
  // since lengths can differ.
  for (let period = 0; ; period++) {
    if (period === mostPeriods) throw ERR.num;
    const [start, end] = [dates.at(-period - 1), dates.at(-period)];
    const length = periodLength(start, end, frequency, basis);
    // Cuts the earliest period at the issue, so that no interest is counted from before it.
    const from = Math.max(start, issue);
    firstPeriods += span(from, end, basis) / length;
    accrued += span(from, Math.min(settlement, end), basis) / length;
    // The end is excluded, so a settlement on a boundary falls into one period, not two. `period`
    // is the number of whole periods still to come: a settlement in period 1 with a quarter of it
    // left gives 1.25.
    if (settlement >= start && settlement < end) untilFirst = period + span(settlement, end, basis) / length;
    if (start <= issue) break;
  }
  const { count } = coupons(first, maturity, frequency);
  return { frequency, count, untilFirst, firstPeriods, accrued };
}

function oddFirstPrice(bond: OddFirst, rate: number, yearly: number, redemption: number): number {
  const { frequency, count, untilFirst, firstPeriods, accrued } = bond;
  const coupon = (100 * rate) / frequency;
  const base = 1 + yearly / frequency;
  // The first coupon is scaled by the length of its period: at a rate of 0.06 twice a year a
  // regular coupon is 3, and 1.5 periods pay 4.5. Exponents are regular periods from the
  // settlement, hence the fraction in `untilFirst`.
  let price = redemption / base ** (count + untilFirst) + (coupon * firstPeriods) / base ** untilFirst;
  for (let at = 1; at <= count; at++) price += coupon / base ** (at + untilFirst);
  // Interest earned before the settlement is left out of the price. With a yield of 0, two later
  // coupons, 0.5 periods accrued and a redemption of 100, the figures above give 100 + 4.5 + 6 -
  // 1.5 = 109.
  return price - coupon * accrued;
}

interface OddLast {
  readonly frequency: Frequency;
  /** In regular periods: from the last interest to maturity, to the settlement, and from there to maturity. */
  readonly whole: number;
  readonly accrued: number;
  readonly left: number;
}

function oddLast(
  settlement: number,
  maturity: number,
  last: number,
  frequency: Frequency,
  basis: Basis,
): OddLast {
  if (!(maturity > settlement && settlement > last)) throw ERR.num;
  const dates = new CouponDates(last, frequency);
  let [whole, accrued, left] = [0, 0, 0];
  // Walks forward from the last interest and cuts the final period at maturity. With maturity
  // after 1.5 periods and settlement after 0.5, the two turns add up to 1.5 for `whole`, 0.5 for
  // `accrued` and 1 for `left`.
  for (let period = 0; dates.at(period) < maturity; period++) {
    if (period === mostPeriods) throw ERR.num;
    const [start, end] = [dates.at(period), dates.at(period + 1)];
    const length = periodLength(start, end, frequency, basis);
    const stop = Math.min(end, maturity);
    whole += span(start, stop, basis) / length;
    accrued += span(start, Math.min(settlement, stop), basis) / length;
    left += span(Math.max(settlement, start), stop, basis) / length;
  }
  return { frequency, whole, accrued, left };
}

function oddFirstArgs(args: Args, context: FunctionContext) {
  const date = (index: number) => dateArg(args, index, context);
  const [rate, other, redemption] = [num(args, 4), num(args, 5), num(args, 6)];
  // `other` is a yield or a price, depending on the caller, so its range is checked there: a yield
  // may be 0, a price may not.
  if (rate < 0 || redemption <= 0) throw ERR.num;
  const [frequency, basis] = [freqArg(args, 7), basisArg(args, 8)];
  return { bond: oddFirst(date(0), date(1), date(2), date(3), frequency, basis), rate, other, redemption };
}

function oddLastArgs(args: Args, context: FunctionContext) {
  const date = (index: number) => dateArg(args, index, context);
  const [rate, other, redemption] = [num(args, 3), num(args, 4), num(args, 5)];
  if (rate < 0 || redemption <= 0) throw ERR.num;
  const [frequency, basis] = [freqArg(args, 6), basisArg(args, 7)];
  const bond = oddLast(date(0), date(1), date(2), frequency, basis);
  const coupon = (100 * rate) / frequency;
  // No coupon falls between the last interest and maturity, so all interest is paid with the
  // redemption: 100 + 3 * 1.5 = 104.5.
  return { bond, other, atEnd: redemption + coupon * bond.whole, accrued: coupon * bond.accrued };
}

export const oddPeriodFunctions: FunctionTable = {
  ODDFPRICE: {
    args: 'settlement, maturity, issue, first_coupon, rate, yld, redemption, frequency, [basis]',
    purpose: 'The price of a security with an odd first period',
    family: 'financial',
    german: 'UNREGER.KURS',
    body: scalarFunction((args, context) => {
      const { bond, rate, other: yearly, redemption } = oddFirstArgs(args, context);
      if (yearly < 0) throw ERR.num;
      return numVal(oddFirstPrice(bond, rate, yearly, redemption));
    }),
  },
  ODDFYIELD: {
    args: 'settlement, maturity, issue, first_coupon, rate, pr, redemption, frequency, [basis]',
    purpose: 'The yield of a security with an odd first period',
    family: 'financial',
    german: 'UNREGER.REND',
    body: scalarFunction((args, context) => {
      const { bond, rate, other: paid, redemption } = oddFirstArgs(args, context);
      if (paid <= 0) throw ERR.num;
      // The yield sits in several different powers, so it is searched for by pricing the bond at
      // trial yields until the price paid is met.
      return bisectYield(yearly => oddFirstPrice(bond, rate, yearly, redemption), paid, bond.frequency);
    }),
  },
  ODDLPRICE: {
    args: 'settlement, maturity, last_interest, rate, yld, redemption, frequency, [basis]',
    purpose: 'The price of a security with an odd last period',
    family: 'financial',
    german: 'UNREGLE.KURS',
    body: scalarFunction((args, context) => {
      const { bond, other: yearly, atEnd, accrued } = oddLastArgs(args, context);
      if (yearly < 0) throw ERR.num;
      // With a single payment left, simple interest is enough: 104.5 at a yield of 0.04, one
      // period ahead and two a year, is 104.5 / 1.02 - 1.5, about 100.95.
      return numVal(atEnd / (1 + (bond.left * yearly) / bond.frequency) - accrued);
    }),
  },
  ODDLYIELD: {
    args: 'settlement, maturity, last_interest, rate, pr, redemption, frequency, [basis]',
    purpose: 'The yield of a security with an odd last period',
    family: 'financial',
    german: 'UNREGLE.REND',
    body: scalarFunction((args, context) => {
      const { bond, other: paid, atEnd, accrued } = oddLastArgs(args, context);
      if (paid <= 0) throw ERR.num;
      // The ODDLPRICE formula solved for the yield. The buyer lays out the price plus the accrued
      // interest, so the gain is measured against that sum.
      return numVal(((atEnd - paid - accrued) / (paid + accrued)) * (bond.frequency / bond.left));
    }),
  },
};
