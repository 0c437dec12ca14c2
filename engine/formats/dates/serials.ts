// Dates and times as workbooks count them: days since the start of a date system, the fraction being the time of day.
import { civilFromDays, daysFromCivil } from './civil-days.ts';

/**
 * The 1900 system counts 1 January 1900 as 1 and knows a 29 February 1900 (60) that never was; the 1904 system counts
 * 1 January 1904 as 0.
 */
export type DateSystem = 1900 | 1904;

export interface DateTimeParts {
  readonly year: number;
  /** From 1. */
  readonly month: number;
  /** From 1; 0 for day 0 of the 1900 system. */
  readonly day: number;
  readonly hour: number;
  readonly minute: number;
  readonly second: number;
  readonly milli: number;
  /** From 0 for Sunday. */
  readonly weekday: number;
}

/** 31 December 9999. */
export function maxSerial(system: DateSystem): number {
  return system === 1900 ? 2_958_465 : 2_957_003;
}

const epoch = { 1900: 25_569, 1904: 24_107 } as const;
const millisPerDay = 86_400_000;

/**
 * The serial of a date as DATE gives it: years before 1900 count from 1900, months and days may overflow. Nothing for a
 * date that the system doesn't have.
 */
export function serialFromYmd(
  system: DateSystem,
  year: number,
  month: number,
  day: number,
): number | undefined {
  const shifted = (year >= 0 && year < 1900 ? year + 1900 : year) + Math.floor((month - 1) / 12);
  const inYear = ((((month - 1) % 12) + 12) % 12) + 1;
  if (!(shifted >= system && shifted <= 9999)) return undefined;
  const beforeLeapDay = system === 1900 && shifted === 1900 && inYear <= 2 ? 1 : 0;
  const serial = daysFromCivil(shifted, inYear, 1) + epoch[system] - beforeLeapDay + day - 1;
  return serial >= 0 && serial <= maxSerial(system) ? serial : undefined;
}

/** What calendar and clock show at a serial, to the millisecond; nothing outside of the system. */
export function datetimeFromSerial(system: DateSystem, serial: number): DateTimeParts | undefined {
  if (!(serial >= 0 && serial < maxSerial(system) + 1)) return undefined;
  let day = Math.floor(serial);
  let millis = Math.round((serial - day) * millisPerDay);
  if (millis === millisPerDay) {
    day++;
    millis = 0;
  }
  const time = {
    hour: Math.floor(millis / 3_600_000),
    minute: Math.floor(millis / 60_000) % 60,
    second: Math.floor(millis / 1000) % 60,
    milli: millis % 1000,
  };
  if (system === 1904) {
    const days = day - epoch[1904];
    return { ...civilFromDays(days), ...time, weekday: (((days + 4) % 7) + 7) % 7 };
  }
  const weekday = (day + 6) % 7;
  if (day === 0) return { year: 1900, month: 1, day: 0, ...time, weekday };
  if (day === 60) return { year: 1900, month: 2, day: 29, ...time, weekday };
  return { ...civilFromDays((day < 60 ? day + 1 : day) - epoch[1900]), ...time, weekday };
}
