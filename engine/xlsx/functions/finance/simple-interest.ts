// Securities that pay once, at maturity, and bills that are sold below their worth.
import { ERR } from '#xlsx/formula/values/errors.ts';
import { int, num, numVal } from '#xlsx/functions/arguments.ts';
import {
  type FunctionArgument,
  type FunctionBody,
  type FunctionContext,
  type FunctionTable,
  scalarFunction,
} from '#xlsx/functions/contract.ts';
import { basisArg, dateArg, yearFrac } from './day-counts.ts';

type Args = readonly FunctionArgument[];

/** For functions of settlement, maturity, two amounts that must be positive, and a basis. */
const discounted = (tell: (one: number, other: number, years: number) => number): FunctionBody =>
  scalarFunction((args, context) => {
    const [from, to] = [dateArg(args, 0, context), dateArg(args, 1, context)];
    // The amounts keep the order of the formula's arguments; each `tell` below gives them their
    // meaning, and the second may be a redemption or a discount.
    const [one, other] = [num(args, 2), num(args, 3)];
    // Settlement must come before maturity, as several of the callers divide by `years`.
    if (from >= to || one <= 0 || other <= 0) throw ERR.num;
    return numVal(tell(one, other, yearFrac(from, to, basisArg(args, 4))));
  });

/** For PRICEMAT and YIELDMAT: the parts of a year from issue to maturity, to settlement, and from there on. */
const atMaturity = (tell: (rate: number, other: number, years: Years) => number): FunctionBody =>
  scalarFunction((args, context) => {
    const [settlement, maturity] = [dateArg(args, 0, context), dateArg(args, 1, context)];
    const issue = dateArg(args, 2, context);
    const [rate, other, basis] = [num(args, 3), num(args, 4), basisArg(args, 5)];
    // Looser than `discounted`: a settlement on the issue date is allowed and simply has nothing
    // accrued, and the rate and the other amount may be 0.
    if (settlement >= maturity || issue > settlement || rate < 0 || other < 0) throw ERR.num;
    const years = {
      whole: yearFrac(issue, maturity, basis),
      accrued: yearFrac(issue, settlement, basis),
      left: yearFrac(settlement, maturity, basis),
    };
    return numVal(tell(rate, other, years));
  });

interface Years {
  readonly whole: number;
  readonly accrued: number;
  readonly left: number;
}

/** A bill's days to maturity, at most a year, and its discount or price. */
function tbillArgs(args: Args, context: FunctionContext): { days: number; value: number } {
  const [settlement, maturity] = [dateArg(args, 0, context), dateArg(args, 1, context)];
  const value = num(args, 2);
  // Date numbers count days, so the difference is the actual number of days, with no basis
  // involved.
  const days = maturity - settlement;
  // 366 lets through a full year that contains a leap day.
  if (days <= 0 || days > 366 || value <= 0) throw ERR.num;
  return { days, value };
}

/** The yield that a bond with two coupons a year would have. */
function bondEquivalent(args: Args, context: FunctionContext): number {
  const { days, value: discount } = tbillArgs(args, context);
  // Up to half a year, simple interest is enough: the discount formula is turned into a yield on
  // the price and moved from 360 to 365 days. A discount of 0.05 over 90 days gives 18.25 / 355.5,
  // about 0.0513.
  if (days <= 182) return numVal((365 * discount) / (360 - discount * days));
  const price = 100 * (1 - (discount * days) / 360);
  const years = days / 365;
  // Beyond half a year, a bond would have paid a coupon in between, so interest compounds once:
  // price * (1 + y / 2) * (1 + y * (years - 0.5)) = 100. This is the part under the root when that
  // quadratic is solved for y.
  const root = years ** 2 - (2 * years - 1) * (1 - 100 / price);
  // A price of 0 can be checked this late because dividing by it gives infinity in JavaScript and
  // doesn't throw.
  if (price <= 0 || root < 0) throw ERR.num;
  // The divisor stays above 0 because shorter bills have returned already: 183 / 365 is about
  // 0.5014.
  return numVal((Math.sqrt(root) - years) / (years - 0.5));
}

/** Prices in fractions: 1.02 in sixteenths is one and two sixteenths. */
const fraction = (convert: (whole: number, rest: number, parts: number, scale: number) => number) =>
  scalarFunction(args => {
    const [value, parts] = [num(args, 0), int(args, 1)];
    if (parts < 0) throw ERR.num;
    if (parts === 0) throw ERR.div0;
    // Cutting towards zero leaves `rest` with the sign of the value, so -1.02 splits into -1 and
    // -0.02 and mirrors the positive case.
    const whole = Math.trunc(value);
    // The scale has as many zeros as the numerator needs digits: 10 for eighths, 100 for
    // sixteenths. DOLLARDE turns 1.02 into 1 + 0.02 * 100 / 16 = 1.125, and DOLLARFR turns that
    // back into 1.02.
    return numVal(convert(whole, value - whole, parts, 10 ** Math.ceil(Math.log10(parts))));
  });

export const simpleInterestFunctions: FunctionTable = {
  DISC: {
    args: 'settlement, maturity, pr, redemption, [basis]',
    purpose: 'The discount rate of a security',
    family: 'financial',
    german: 'DISAGIO',
    body: discounted((price, redemption, years) => (redemption - price) / redemption / years),
  },
  YIELDDISC: {
    args: 'settlement, maturity, pr, redemption, [basis]',
    purpose: 'The yield of a discounted security',
    family: 'financial',
    german: 'RENDITEDIS',
    body: discounted((price, redemption, years) => (redemption - price) / price / years),
  },
  INTRATE: {
    args: 'settlement, maturity, investment, redemption, [basis]',
    purpose: 'The interest rate of a security that pays at maturity',
    family: 'financial',
    german: 'ZINSSATZ',
    body: discounted((investment, redemption, years) => (redemption - investment) / investment / years),
  },
  PRICEDISC: {
    args: 'settlement, maturity, discount, redemption, [basis]',
    purpose: 'The price of a discounted security',
    family: 'financial',
    german: 'KURSDISAGIO',
    body: discounted((discount, redemption, years) => redemption * (1 - discount * years)),
  },
  RECEIVED: {
    args: 'settlement, maturity, investment, discount, [basis]',
    purpose: 'What a security pays at maturity',
    family: 'financial',
    german: 'AUSZAHLUNG',
    body: discounted((investment, discount, years) => {
      // The part of the final payment that the investment makes up, so this is PRICEDISC
      // backwards: 950 at a discount of 0.1 for half a year is 950 / 0.95 = 1000. At 0 or below,
      // no payment would fit.
      const share = 1 - discount * years;
      if (share <= 0) throw ERR.num;
      return investment / share;
    }),
  },
  PRICEMAT: {
    args: 'settlement, maturity, issue, rate, yld, [basis]',
    purpose: 'The price of a security that pays at maturity',
    family: 'financial',
    german: 'KURSFÄLLIG',
    body: atMaturity(
      (rate, yearly, { whole, accrued, left }) =>
        (100 + whole * rate * 100) / (1 + left * yearly) - accrued * rate * 100,
    ),
  },
  YIELDMAT: {
    args: 'settlement, maturity, issue, rate, pr, [basis]',
    purpose: 'The yield of a security that pays at maturity',
    family: 'financial',
    german: 'RENDITEFÄLL',
    body: atMaturity((rate, price, { whole, accrued, left }) => {
      // What the buyer lays out for each 1 of face value, accrued interest included. A price of
      // 100 at a rate of 0.06, half a year after the issue, makes 1.03.
      const paid = price / 100 + accrued * rate;
      // PRICEMAT solved for the yield. With a whole year from issue to maturity and half of it
      // left, the example goes on as (1.06 - 1.03) / 1.03 / 0.5, about 0.058.
      return (1 + whole * rate - paid) / paid / left;
    }),
  },
  ACCRINTM: {
    args: 'issue, settlement, rate, [par], [basis]',
    purpose: 'Interest of a security that pays at maturity',
    family: 'financial',
    german: 'AUFGELZINSF',
    body: scalarFunction((args, context) => {
      const [issue, settlement] = [dateArg(args, 0, context), dateArg(args, 1, context)];
      // A par value that is left out counts as 1000.
      const [rate, par] = [num(args, 2), num(args, 3, 1000)];
      if (issue >= settlement || rate <= 0 || par <= 0) throw ERR.num;
      return numVal(par * rate * yearFrac(issue, settlement, basisArg(args, 4)));
    }),
  },
  TBILLEQ: {
    args: 'settlement, maturity, discount',
    purpose: 'The yield of a treasury bill like that of a bond',
    family: 'financial',
    german: 'TBILLÄQUIV',
    body: scalarFunction(bondEquivalent),
  },
  TBILLPRICE: {
    args: 'settlement, maturity, discount',
    purpose: 'The price of a treasury bill',
    family: 'financial',
    german: 'TBILLKURS',
    body: scalarFunction((args, context) => {
      const { days, value: discount } = tbillArgs(args, context);
      // Bills are discounted over a year of 360 days: 0.05 for 90 days takes off 1.25 and leaves
      // 98.75. A large discount could push the price below 0, which is refused next.
      const price = 100 * (1 - (discount * days) / 360);
      if (price < 0) throw ERR.num;
      return price;
    }),
  },
  TBILLYIELD: {
    args: 'settlement, maturity, pr',
    purpose: 'The yield of a treasury bill',
    family: 'financial',
    german: 'TBILLRENDITE',
    body: scalarFunction((args, context) => {
      const { days, value: price } = tbillArgs(args, context);
      // The gain is measured against the price, not the face value, so 98.75 over 90 days yields
      // about 0.0506, more than the discount of 0.05 behind it.
      return numVal(((100 - price) / price) * (360 / days));
    }),
  },
  DOLLARDE: {
    args: 'fractional_dollar, fraction',
    purpose: 'A price in fractions as a decimal number',
    family: 'financial',
    german: 'NOTIERUNGDEZ',
    body: fraction((whole, rest, parts, scale) => whole + (rest * scale) / parts),
  },
  DOLLARFR: {
    args: 'decimal_dollar, fraction',
    purpose: 'A decimal price in fractions',
    family: 'financial',
    german: 'NOTIERUNGBRU',
    body: fraction((whole, rest, parts, scale) => whole + (rest * parts) / scale),
  },
};
