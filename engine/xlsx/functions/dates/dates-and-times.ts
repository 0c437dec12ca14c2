// Dates and times put together and taken apart.
import { maxSerial } from '#formats/dates/serials.ts';
import { parseNumeric } from '#formats/typed/typed-number.ts';
import { ERR } from '#xlsx/formula/values/errors.ts';
import { formulaLocale } from '#xlsx/formula/values/formula-locale.ts';
import { int, num, scalar } from '#xlsx/functions/arguments.ts';
import {
  type FunctionArgument,
  type FunctionContext,
  type FunctionTable,
  scalarFunction,
} from '#xlsx/functions/contract.ts';
import { addMonths, dayArg, daysInMonth, partsOf, serialOf } from './calendar.ts';

/**
 * These names double as the fields of what partsOf returns, since part looks its result up by
 * name. A name added here has to be a field there too.
 */
type Part = 'year' | 'month' | 'day' | 'hour' | 'minute' | 'second';

/**
 * TIMEVALUE rounds to this grain: the fraction cut from a date and time together carries the
 * floating-point error of the larger number.
 */
const millisecondsPerDay = 86_400_000;
const secondsPerDay = 86_400;

/** Clocks show whole seconds, the half rounded up. */
const part = (name: Part) =>
  scalarFunction((args, { dateSystem }) => {
    // The serial is read unrounded here, because the date parts need it as it is.
    const serial = num(args, 0);
    const isTime = name === 'hour' || name === 'minute' || name === 'second';
    // For hour, minute and second, the serial is first brought to a whole second, which may carry
    // into the next day: 0.9999999 is 86399.99 seconds, rounds to 86400, becomes 1 and gives hour
    // 0. The date parts skip this, or the last half second of a day would already show the next
    // date.
    return partsOf(isTime ? Math.round(serial * secondsPerDay) / secondsPerDay : serial, dateSystem)[name];
  });

/** The value of a text that is a date or a time. */
function parsedText(args: readonly FunctionArgument[], { dateSystem }: FunctionContext): number {
  // A number is refused even if it would be a valid serial, and so is a text that starts with an
  // apostrophe.
  const value = scalar(args, 0);
  if (typeof value !== 'string' || value.startsWith("'")) throw ERR.value;
  // A text may parse as a plain number, so the format found with it decides: it must hold a d, y
  // or h. "12.5" has a value but no such format and ends as #VALUE!. DATEVALUE then keeps the
  // whole part of the result and TIMEVALUE the fraction.
  const typed = parseNumeric(value, dateSystem, formulaLocale().tag);
  if (!typed || !/[dyh]/i.test(typed.format ?? '')) throw ERR.value;
  return typed.value;
}

/**
 * NOW and TODAY are marked volatile because their results change with the clock while their
 * arguments stay the same.
 */
export const dateTimeFunctions: FunctionTable = {
  DATE: {
    args: 'year, month, day',
    purpose: 'A date of its year, month and day',
    family: 'date',
    german: 'DATUM',
    body: scalarFunction((args, { dateSystem }) => {
      // Month and day go on without a range check, since serialOf lets them overflow: month 14 of
      // 2024 becomes February 2025. A negative year is refused before that.
      const [year, month, day] = [int(args, 0), int(args, 1), int(args, 2)];
      if (year < 0) throw ERR.num;
      return serialOf(dateSystem, year, month, day);
    }),
  },
  TIME: {
    args: 'hour, minute, second',
    purpose: 'A time of its hours, minutes and seconds',
    family: 'date',
    german: 'ZEIT',
    body: scalarFunction(args => {
      // The limit holds for each part and either sign, but a negative part is fine while the sum
      // is not negative: TIME(1,-30,0) is 3600 - 1800 = 1800 seconds.
      const parts = [int(args, 0), int(args, 1), int(args, 2)];
      if (parts.some(each => Math.abs(each) > 32_767)) throw ERR.num;
      const seconds = parts[0] * 3600 + parts[1] * 60 + parts[2];
      if (seconds < 0) throw ERR.num;
      // Whole days drop out, so the result stays below 1: 27 hours are 97200 seconds, which leave
      // 10800, or 0.125.
      return (seconds % secondsPerDay) / secondsPerDay;
    }),
  },
  NOW: {
    args: '',
    purpose: 'The current date and time',
    family: 'date',
    german: 'JETZT',
    isVolatile: true,
    body: scalarFunction((_, context) => context.now()),
  },
  TODAY: {
    args: '',
    purpose: 'The current date',
    family: 'date',
    german: 'HEUTE',
    isVolatile: true,
    body: scalarFunction((_, context) => Math.floor(context.now())),
  },
  YEAR: {
    args: 'serial_number',
    purpose: 'The year of a date',
    family: 'date',
    german: 'JAHR',
    body: part('year'),
  },
  MONTH: {
    args: 'serial_number',
    purpose: 'The month of a date, from 1 to 12',
    family: 'date',
    german: 'MONAT',
    body: part('month'),
  },
  DAY: {
    args: 'serial_number',
    purpose: 'The day of a date, from 1 to 31',
    family: 'date',
    german: 'TAG',
    body: part('day'),
  },
  HOUR: {
    args: 'serial_number',
    purpose: 'The hour of a time, from 0 to 23',
    family: 'date',
    german: 'STUNDE',
    body: part('hour'),
  },
  MINUTE: {
    args: 'serial_number',
    purpose: 'The minute of a time, from 0 to 59',
    family: 'date',
    body: part('minute'),
  },
  SECOND: {
    args: 'serial_number',
    purpose: 'The second of a time, from 0 to 59',
    family: 'date',
    german: 'SEKUNDE',
    body: part('second'),
  },
  DATEVALUE: {
    args: 'date_text',
    purpose: 'The date that a text stands for',
    family: 'date',
    german: 'DATWERT',
    body: scalarFunction((args, context) => Math.floor(parsedText(args, context))),
  },
  // Beside a date, a time has lost its last digits.
  TIMEVALUE: {
    args: 'time_text',
    purpose: 'The time that a text stands for',
    family: 'date',
    german: 'ZEITWERT',
    body: scalarFunction(
      (args, context) =>
        Math.round((parsedText(args, context) % 1) * millisecondsPerDay) / millisecondsPerDay,
    ),
  },
  EDATE: {
    args: 'start_date, months',
    purpose: 'The same day some months before or after',
    family: 'date',
    german: 'EDATUM',
    body: scalarFunction((args, context) =>
      addMonths(context.dateSystem, dayArg(args, 0, context), int(args, 1)),
    ),
  },
  EOMONTH: {
    args: 'start_date, months',
    purpose: 'The last day of a month before or after',
    family: 'date',
    german: 'MONATSENDE',
    body: scalarFunction((args, context) => {
      // The same system has to serve each step, as a serial means another date in the other one.
      const system = context.dateSystem;
      const { year, month } = partsOf(dayArg(args, 0, context), system);
      // The shift starts from the first of the month, a day that each month has, and just the year
      // and month of the result are used. From 15 January 2024 and 1 month it reaches 1 February
      // 2024, whose month has 29 days, so the answer is 29 February.
      const first = partsOf(addMonths(system, serialOf(system, year, month, 1), int(args, 1)), system);
      return serialOf(system, first.year, first.month, daysInMonth(system, first.year, first.month));
    }),
  },
  DAYS: {
    args: 'end_date, start_date',
    purpose: 'The days between two dates',
    family: 'date',
    german: 'TAGE',
    stored: '_xlfn.',
    body: scalarFunction(args => {
      // Times are dropped from each side before subtracting: 2.1 and 1.9 are one day apart, though
      // their difference is just 0.2. An end before the start gives a negative count.
      const [end, start] = [Math.floor(num(args, 0)), Math.floor(num(args, 1))];
      const outside = (day: number) => day < 0 || day > maxSerial(1900);
      if (outside(end) || outside(start)) throw ERR.num;
      return end - start;
    }),
  },
};
