// Days and parts of a year as securities count them. All dates here are serials of the 1900 system, whatever the workbook
// has: `dateArg` brings them in, `dateResult` takes them out.
import { ERR } from '#xlsx/formula/values/errors.ts';
import { int, num } from '#xlsx/functions/arguments.ts';
import type { FunctionArgument, FunctionContext } from '#xlsx/functions/contract.ts';
import { dayOf, daysInMonth, isLeapYear, partsOf, serialOf } from '#xlsx/functions/dates/calendar.ts';
import { europeanDays360 } from '#xlsx/functions/dates/day-counts.ts';

type Args = readonly FunctionArgument[];

/** Months of 30 days as in America (0) or Europe (4), or real days over real years (1), 360 (2) or 365 days (3). */
export type Basis = 0 | 1 | 2 | 3 | 4;

const from1904 = 1462;
const afterLastDay = 2_958_466;

export function dateArg(args: Args, index: number, { dateSystem }: FunctionContext): number {
  return dayOf(num(args, index), dateSystem) + (dateSystem === 1904 ? from1904 : 0);
}

export function dateResult(serial: number, { dateSystem }: FunctionContext): number {
  return serial - (dateSystem === 1904 ? from1904 : 0);
}

export function basisArg(args: Args, index: number): Basis {
  const basis = int(args, index, 0);
  if (basis < 0 || basis > 4) throw ERR.num;
  return basis as Basis;
}

/** The American count: ends of February count as the 30th. */
function americanDays360(from: number, to: number): number {
  const [start, end] = [partsOf(from, 1900), partsOf(to, 1900)];
  const isFebruaryEnd = ({ year, month, day }: typeof start) =>
    month === 2 && day === daysInMonth(1900, year, 2);
  let [a, b] = [start.day, end.day];
  if (isFebruaryEnd(start) && isFebruaryEnd(end)) b = 30;
  if (isFebruaryEnd(start)) a = 30;
  if (b === 31 && a >= 30) b = 30;
  if (a === 31) a = 30;
  return (end.year - start.year) * 360 + (end.month - start.month) * 30 + b - a;
}

/** The days from one date to a later one. */
export function daysBetween(from: number, to: number, basis: Basis): number {
  if (basis === 0) return americanDays360(from, to);
  return basis === 4 ? europeanDays360(1900, from, to) : to - from;
}

export function yearFrac(one: number, other: number, basis: Basis): number {
  const [from, to] = [Math.min(one, other), Math.max(one, other)];
  const days = daysBetween(from, to, basis);
  if (basis === 1) return days / yearLength(from, to);
  return days / (basis === 3 ? 365 : 360);
}

function yearLength(from: number, to: number): number {
  const [start, end] = [partsOf(from, 1900), partsOf(to, 1900)];
  if (start.year === end.year) return isLeapYear(start.year) ? 366 : 365;
  const withinYear =
    end.year === start.year + 1 &&
    (end.month < start.month || (end.month === start.month && end.day <= start.day));
  if (withinYear) {
    const holdsFirst = isLeapYear(start.year) && from <= serialOf(1900, start.year, 2, 29);
    const holdsSecond = isLeapYear(end.year) && to >= serialOf(1900, end.year, 2, 29);
    return holdsFirst || holdsSecond ? 366 : 365;
  }
  const last = end.year === 9999 ? afterLastDay : serialOf(1900, end.year + 1, 1, 1);
  return (last - serialOf(1900, start.year, 1, 1)) / (end.year - start.year + 1);
}
