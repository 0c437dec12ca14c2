// Days of a workbook's date system, as date functions read and count them.
import {
  type DateSystem,
  type DateTimeParts,
  datetimeFromSerial,
  maxSerial,
  serialFromYmd,
} from '#formats/dates/serials.ts';
import { ERR } from '#xlsx/formula/values/errors.ts';
import { num } from '#xlsx/functions/arguments.ts';
import type { FunctionArgument, FunctionContext } from '#xlsx/functions/contract.ts';

/** A date argument without its time; #NUM! outside of the date system. */
export function dayArg(
  args: readonly FunctionArgument[],
  index: number,
  { dateSystem }: FunctionContext,
): number {
  return dayOf(num(args, index), dateSystem);
}

export function dayOf(serial: number, system: DateSystem): number {
  if (!(serial >= 0 && serial < maxSerial(system) + 1)) throw ERR.num;
  return Math.floor(serial);
}

export function partsOf(serial: number, system: DateSystem): DateTimeParts {
  const parts = datetimeFromSerial(system, serial);
  if (!parts) throw ERR.num;
  return parts;
}

/** The serial of a date; months and days may overflow. */
export function serialOf(system: DateSystem, year: number, month: number, day: number): number {
  const serial = serialFromYmd(system, year, month, day);
  if (serial === undefined) throw ERR.num;
  return serial;
}

export function isLeapYear(year: number): boolean {
  return (year % 4 === 0 && year % 100 !== 0) || year % 400 === 0;
}

/** The 1900 system knows a 29 February 1900. */
export function daysInMonth(system: DateSystem, year: number, month: number): number {
  if (month !== 2) return [4, 6, 9, 11].includes(month) ? 30 : 31;
  return isLeapYear(year) || (system === 1900 && year === 1900) ? 29 : 28;
}

/** The same day that many months later, or the last one of a shorter month. */
export function addMonths(system: DateSystem, serial: number, months: number): number {
  const { year, month, day } = partsOf(serial, system);
  const index = year * 12 + month - 1 + months;
  const [toYear, toMonth] = [Math.floor(index / 12), (((index % 12) + 12) % 12) + 1];
  if (toYear < system || toYear > 9999) throw ERR.num;
  return serialOf(system, toYear, toMonth, Math.min(day, daysInMonth(system, toYear, toMonth)));
}
