// Dates as filters ask for them: groups such as a month, and periods around today.
import { type DateField, type DateGroup, dateFields } from './column-filter.ts';

const secondsOfDay = 86_400;
/** The day 0 of both date systems. */
const origin = (date1904: boolean) => (date1904 ? Date.UTC(1904, 0, 1) : Date.UTC(1899, 11, 30));

/**
 * Every field is present, months from 1 to 12, so groupHolds can compare the parts with a group
 * field by field.
 */
export type DateParts = Readonly<Record<DateField, number>>;

/** Rounded to whole seconds; months count from 1. */
export function serialParts(serial: number, date1904: boolean): DateParts {
  // Rounding comes before the split into fields so that a float error carries through all of them:
  // 0.999999 is 86399.91 seconds, becomes 86400 and reads as midnight of the next day. The origin
  // is a UTC time, so the UTC getters keep the local time zone out.
  const date = new Date(origin(date1904) + Math.round(serial * secondsOfDay) * 1000);
  return {
    year: date.getUTCFullYear(),
    month: date.getUTCMonth() + 1,
    day: date.getUTCDate(),
    hour: date.getUTCHours(),
    minute: date.getUTCMinutes(),
    second: date.getUTCSeconds(),
  };
}

export function groupHolds(group: DateGroup, parts: DateParts): boolean {
  // Takes the fields of dateFields up to and including the grouping; finer ones that the group may
  // hold are ignored. A field that the group lacks counts as 0, which can match an hour but no
  // month.
  const fields = dateFields.slice(0, dateFields.indexOf(group.grouping) + 1);
  return fields.every(field => (group[field] ?? 0) === parts[field]);
}

/** A test of serial numbers; nothing for a period that isn't known. `today` is a whole serial number. */
export function periodTest(
  type: string,
  today: number,
  date1904: boolean,
): ((serial: number) => boolean) | undefined {
  const repeated = /^([QM])(\d{1,2})$/.exec(type);
  if (repeated) {
    const number = Number(repeated[2]);
    // Q3 becomes months 7 to 9, whatever the year. A number beyond the calendar, such as M13,
    // matches nothing.
    const [first, last] = repeated[1] === 'M' ? [number, number] : [number * 3 - 2, number * 3];
    return serial => {
      const { month } = serialParts(serial, date1904);
      return month >= first && month <= last;
    };
  }
  const span = periodSpan(type, today, date1904);
  // The end is exclusive so that times on the last day still count: for the span 45000 to 45001,
  // 45000.75 holds and 45001 does not.
  return span && (serial => serial >= span[0] && serial < span[1]);
}

/** From the first day to the one after the last. */
function periodSpan(type: string, today: number, date1904: boolean): readonly [number, number] | undefined {
  const { year, month, day } = serialParts(today, date1904);
  // Date.UTC carries months outside 1 to 12 into other years, so callers may add to or subtract
  // from a month freely.
  const serial = (y: number, m: number, d = 1) =>
    Math.round((Date.UTC(y, m - 1, d) - origin(date1904)) / 1000 / secondsOfDay);
  const weekday = new Date(Date.UTC(year, month - 1, day)).getUTCDay();
  const quarter = Math.floor((month - 1) / 3) * 3 + 1;
  const length = { Week: 7, Month: 1, Quarter: 3, Year: 1 };
  const named = /^(last|this|next)(Week|Month|Quarter|Year)$/.exec(type);
  if (named) {
    const unit = named[2] as keyof typeof length;
    const away = { last: -1, this: 0, next: 1 }[named[1] as 'last' | 'this' | 'next'];
    // The first day of the unit that lies so many steps from the current one; weeks begin on
    // Sunday. The start of the following unit serves as the end. For lastQuarter in February,
    // month 1 - 3 = -2 is October of the year before, and the end is January 1.
    const start = (steps: number) => {
      if (unit === 'Week') return today - weekday + 7 * steps;
      if (unit === 'Year') return serial(year + steps, 1);
      return serial(year, (unit === 'Quarter' ? quarter : month) + length[unit] * steps);
    };
    return [start(away), start(away + 1)];
  }
  switch (type) {
    case 'yesterday':
      return [today - 1, today];
    case 'today':
      return [today, today + 1];
    case 'tomorrow':
      return [today + 1, today + 2];
    case 'yearToDate':
      return [serial(year, 1), today + 1];
    default:
      return undefined;
  }
}

/** The local day. */
export function todaySerial(date1904: boolean): number {
  // The local calendar day is passed on as if it were UTC, so the division gives a whole number
  // whatever the zone or daylight saving. The numbers added are the days from each system's day 0
  // to 1970-01-01.
  const now = new Date();
  const day = Date.UTC(now.getFullYear(), now.getMonth(), now.getDate()) / 86_400_000;
  return day + (date1904 ? 24_107 : 25_569);
}
