// Days of the week and numbers of weeks.
import { civilFromDays, daysFromCivil } from '#formats/dates/civil-days.ts';
import type { DateSystem } from '#formats/dates/serials.ts';
import { ERR } from '#xlsx/formula/values/errors.ts';
import { int } from '#xlsx/functions/arguments.ts';
import { type FunctionTable, scalarFunction } from '#xlsx/functions/contract.ts';
import { dayArg, partsOf, serialOf } from './calendar.ts';

/** From 0 for Sunday. */
export function weekdayOf(system: DateSystem, serial: number): number {
  // The added number aligns serial and weekday: serial 1 of the 1900 system gives 0, a Sunday, and
  // serial 0 of the 1904 system gives 5, a Friday. The second remainder keeps negative serials
  // within 0 to 6, which Calendar relies on when it steps before day 0.
  return (((serial + (system === 1900 ? 6 : 5)) % 7) + 7) % 7;
}

/** Where weeks begin, by the return types that WEEKDAY and WEEKNUM share. */
function firstWeekday(type: number): number {
  // Types 3 and 21 have rules of their own, so WEEKDAY and WEEKNUM must deal with them before
  // calling this.
  if (type === 1 || type === 17) return 0;
  if (type === 2) return 1;
  if (type >= 11 && type <= 16) return type - 10;
  throw ERR.num;
}

/** The ISO week: it belongs to the year of its Thursday. */
function isoweek(system: DateSystem, serial: number): number {
  // Goes back to Monday and on to Thursday. For Sunday 3 January 2021 that is 31 December 2020,
  // hence week 53 of 2020.
  const thursday = serial - ((weekdayOf(system, serial) + 6) % 7) + 3;
  const firstDay = system === 1900 ? 1 : 0;
  // Near the start of the system, the Thursday can fall before its first day, where no serial
  // exists. Plain calendar days take over: serial 1 of 1900 leads to 29 December 1899 and week 52.
  if (thursday >= firstDay) {
    return Math.floor((thursday - serialOf(system, partsOf(thursday, system).year, 1, 1)) / 7) + 1;
  }
  const days = thursday + (system === 1900 ? daysFromCivil(1899, 12, 31) : daysFromCivil(1904, 1, 1));
  return Math.floor((days - daysFromCivil(civilFromDays(days).year, 1, 1)) / 7) + 1;
}

export const weekFunctions: FunctionTable = {
  WEEKDAY: {
    args: 'serial_number, [return_type]',
    purpose: 'The day of the week as a number',
    family: 'date',
    german: 'WOCHENTAG',
    body: scalarFunction((args, context) => {
      const weekday = weekdayOf(context.dateSystem, dayArg(args, 0, context));
      const type = int(args, 1, 1);
      // Type 3 counts Monday as 0; the others count their first day as 1.
      return type === 3 ? (weekday + 6) % 7 : ((weekday + 7 - firstWeekday(type)) % 7) + 1;
    }),
  },
  WEEKNUM: {
    args: 'serial_number, [return_type]',
    purpose: 'The week of a date',
    family: 'date',
    german: 'KALENDERWOCHE',
    body: scalarFunction((args, context) => {
      const { dateSystem } = context;
      const day = dayArg(args, 0, context);
      const type = int(args, 1, 1);
      if (type === 21) return isoweek(dateSystem, day);
      const first = firstWeekday(type);
      const newYear = serialOf(dateSystem, partsOf(day, dateSystem).year, 1, 1);
      // The days of the first week that lie before 1 January. In 2024 that is 1 for weeks from
      // Sunday, so 7 January gives (6 + 1) / 7 + 1 = 2.
      const offset = (weekdayOf(dateSystem, newYear) + 7 - first) % 7;
      return Math.floor((day - newYear + offset) / 7) + 1;
    }),
  },
  ISOWEEKNUM: {
    args: 'date',
    purpose: 'The week of a date by ISO 8601',
    family: 'date',
    german: 'ISOKALENDERWOCHE',
    stored: '_xlfn.',
    body: scalarFunction((args, context) => isoweek(context.dateSystem, dayArg(args, 0, context))),
  },
};
