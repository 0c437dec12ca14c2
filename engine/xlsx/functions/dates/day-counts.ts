// The distance of two days as banks and people count it: in months of 30 days, in parts of a year, in whole months.
import type { DateSystem } from '#formats/dates/serials.ts';
import { ERR } from '#xlsx/formula/values/errors.ts';
import { boolean, int, text } from '#xlsx/functions/arguments.ts';
import {
  type FunctionArgument,
  type FunctionContext,
  type FunctionTable,
  scalarFunction,
} from '#xlsx/functions/contract.ts';
import { dayArg, daysInMonth, isLeapYear, partsOf, serialOf } from './calendar.ts';

/**
 * Just the fields that counting needs, so that a copy with an adjusted day can stand in for a real
 * date.
 */
interface Day {
  readonly year: number;
  readonly month: number;
  readonly day: number;
}

/**
 * Does no adjusting of its own; the callers differ in how they move the 31st and the end of
 * February beforehand. From 30 January to 1 February it gives 30 + 1 - 30 = 1.
 */
function days30(start: Day, end: Day): number {
  return (end.year - start.year) * 360 + (end.month - start.month) * 30 + end.day - start.day;
}

/** European: the 31st counts as the 30th. */
export function europeanDays360(system: DateSystem, from: number, to: number): number {
  // The end of February stays as it is here: 31 January to 28 February 2011 is 30 + 28 - 30 = 28.
  const [start, end] = [partsOf(from, system), partsOf(to, system)];
  return days30({ ...start, day: Math.min(start.day, 30) }, { ...end, day: Math.min(end.day, 30) });
}

/** DAYS360 without the method: a start at the end of a month counts as the 30th, an end on the 31st may go on. */
function days360(system: DateSystem, from: number, to: number): number {
  const [start, end] = [partsOf(from, system), partsOf(to, system)];
  // This matters for the 31st and for the end of February, as 28 February 2011 also counts as the
  // 30th.
  const atEnd = start.day === daysInMonth(system, start.year, start.month);
  const startDay = atEnd ? 30 : start.day;
  // An end on the 31st is pulled back only after a start that counts as the 30th: 30 January to 31
  // March is 60 days, but 15 January to 31 January is 16.
  return days30(
    { ...start, day: startDay },
    { ...end, day: end.day === 31 && startDay === 30 ? 30 : end.day },
  );
}

/**
 * The dates are put in order first, so swapping them changes nothing and the result is not
 * negative. DAYS360 does not do this and can return a negative count.
 */
function yearfracCore(system: DateSystem, one: number, other: number, basis: number): number {
  const [from, to] = [Math.min(one, other), Math.max(one, other)];
  switch (basis) {
    case 0:
      return americanDays(system, from, to) / 360;
    case 1:
      return (to - from) / yearLength(system, from, to);
    case 2:
      return (to - from) / 360;
    case 3:
      return (to - from) / 365;
    case 4:
      return europeanDays360(system, from, to) / 360;
    default:
      throw ERR.num;
  }
}

/**
 * Unlike days360, a start at the end of February leaves an end on the 31st alone: 28 February to
 * 31 March 2023 is 30 + 31 - 30 = 31 days, where days360 gives 30.
 */
function americanDays(system: DateSystem, from: number, to: number): number {
  const [start, end] = [partsOf(from, system), partsOf(to, system)];
  const isFebruaryEnd = ({ year, month, day }: Day) => month === 2 && day === daysInMonth(system, year, 2);
  let [a, b] = [start.day, end.day];
  // At most one branch applies, and each tests the days as they were given. If both dates end a
  // February, both become the 30th, so 28 February 2023 to 29 February 2024 is exactly 360 days.
  if (a === 31 && b === 31) [a, b] = [30, 30];
  else if (a === 31) a = 30;
  else if (a === 30 && b === 31) b = 30;
  else if (isFebruaryEnd(start)) [a, b] = [30, isFebruaryEnd(end) ? 30 : b];
  return days30({ ...start, day: a }, { ...end, day: b });
}

/** The days of the year in which two dates lie, or the mean of all years that they touch. */
function yearLength(system: DateSystem, from: number, to: number): number {
  // A span of up to one year, the same day of the next year included, gets 365 or 366; a longer
  // one gets a mean.
  const [start, end] = [partsOf(from, system), partsOf(to, system)];
  const within =
    end.year === start.year ||
    (end.year === start.year + 1 &&
      (end.month < start.month || (end.month === start.month && end.day <= start.day)));
  if (!within) {
    // Each year touched counts in full: 2010 to 2014 are five years with 1826 days, so 365.2.
    const years = end.year - start.year + 1;
    const last = end.year === 9999 ? to + 1 : serialOf(system, end.year + 1, 1, 1);
    return (last - serialOf(system, start.year, 1, 1)) / years;
  }
  // The -1 for a year without a leap day lies before any valid start, so the test below fails for
  // it.
  const leapDay = (year: number) => (isLeapYear(year) ? serialOf(system, year, 2, 29) : -1);
  const holdsLeapDay = [start.year, end.year].some(year => leapDay(year) >= from && leapDay(year) <= to);
  // Two dates in one leap year give 366 even if 29 February is not between them. Across two years
  // the leap day must lie in the span: 1 March 2023 to 1 February 2024 gives 365, to 1 March 2024
  // it gives 366.
  return (start.year === end.year && isLeapYear(start.year)) || holdsLeapDay ? 366 : 365;
}

function dateDifference(args: readonly FunctionArgument[], context: FunctionContext): number {
  const system = context.dateSystem;
  const [from, to] = [dayArg(args, 0, context), dayArg(args, 1, context)];
  if (from > to) throw ERR.num;
  const [start, end] = [partsOf(from, system), partsOf(to, system)];
  // The last month counts only once its day is reached: 31 January to 1 March 2023 is 2 - 1 = 1.
  // As the dates are in order, this is not negative.
  const months = (end.year - start.year) * 12 + end.month - start.month - (end.day < start.day ? 1 : 0);
  switch (text(args, 2).toUpperCase()) {
    case 'D':
      return to - from;
    case 'M':
      return months;
    case 'Y':
      return Math.trunc(months / 12);
    case 'YM':
      return months % 12;
    // Days left over are borrowed from the month before the end, which for January is December of
    // the previous year. A short month can make the result negative: 31 January to 1 March 2023
    // gives 28 - 31 + 1 = -2.
    case 'MD': {
      if (end.day >= start.day) return end.day - start.day;
      const [year, month] = end.month === 1 ? [end.year - 1, 12] : [end.year, end.month - 1];
      return daysInMonth(system, year, month) - start.day + end.day;
    }
    // The start is moved to its latest anniversary not after the end. 29 February becomes the 28th
    // in a common year, so from 29 February 2020 to 1 March 2023 one day is left.
    case 'YD': {
      const later = start.month > end.month || (start.month === end.month && start.day > end.day);
      const year = later ? end.year - 1 : end.year;
      const day = Math.min(start.day, daysInMonth(system, year, start.month));
      return to - serialOf(system, year, start.month, day);
    }
    default:
      throw ERR.num;
  }
}

export const dayCountFunctions: FunctionTable = {
  DAYS360: {
    args: 'start_date, end_date, [method]',
    purpose: 'The days between two dates in years of 360 days',
    family: 'date',
    german: 'TAGE360',
    body: scalarFunction((args, context) => {
      const [from, to] = [dayArg(args, 0, context), dayArg(args, 1, context)];
      return (boolean(args, 2, false) ? europeanDays360 : days360)(context.dateSystem, from, to);
    }),
  },
  YEARFRAC: {
    args: 'start_date, end_date, [basis]',
    purpose: 'The part of a year between two dates',
    family: 'date',
    german: 'BRTEILJAHRE',
    body: scalarFunction((args, context) =>
      yearfracCore(context.dateSystem, dayArg(args, 0, context), dayArg(args, 1, context), int(args, 2, 0)),
    ),
  },
  DATEDIF: {
    args: 'start_date, end_date, unit',
    purpose: 'Whole days, months or years between two dates',
    family: 'date',
    body: scalarFunction(dateDifference),
  },
};
