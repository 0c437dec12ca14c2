// Working days: weekends are a mask over the days of the week, holidays a list of days.
import { type DateSystem, maxSerial } from '#formats/dates/serials.ts';
import { Arr } from '#xlsx/formula/values/arr.ts';
import { toNumber } from '#xlsx/formula/values/coercion.ts';
import { ERR, FormulaError } from '#xlsx/formula/values/errors.ts';
import { int } from '#xlsx/functions/arguments.ts';
import type {
  FunctionArgument,
  FunctionBody,
  FunctionContext,
  FunctionTable,
} from '#xlsx/functions/contract.ts';
import { dayArg, dayOf } from './calendar.ts';
import { weekdayOf } from './weeks.ts';

type Args = readonly FunctionArgument[];

/** For each day of the week, from Sunday on, whether it is free. */
type Weekend = readonly boolean[];

const saturdayAndSunday: Weekend = [true, false, false, false, false, false, true];
const mostDays = 10_000_000;

/**
 * An argument left out or left empty means Saturday and Sunday, but a reference to an empty cell
 * does not count as left out and goes on to be read as a number.
 */
function weekendMask(arg: FunctionArgument | undefined): Weekend {
  if (!arg || (arg.value === null && !arg.fromRef)) return saturdayAndSunday;
  const { value } = arg;
  if (typeof value === 'string') {
    // A week without any working day is refused, as no working day could then be found.
    if (!/^[01]{7}$/.test(value) || value === '1111111') throw ERR.value;
    // The text starts with Monday and the mask with Sunday, so the last character moves to the
    // front: "0000011" becomes 1000001, Sunday and Saturday.
    return [...value.slice(6), ...value.slice(0, 6)].map(each => each === '1');
  }
  // Kinds 1 to 7 free two neighbouring days, from Saturday and Sunday (6 and 0) for 1 to Friday
  // and Saturday (5 and 6) for 7. Kinds 11 to 17 free one, from Sunday to Saturday.
  const kind = Math.trunc(toNumber(value));
  const free =
    kind >= 1 && kind <= 7
      ? [(kind + 5) % 7, (kind + 6) % 7]
      : kind >= 11 && kind <= 17
        ? [kind - 11]
        : undefined;
  if (!free) throw ERR.num;
  return saturdayAndSunday.map((_, weekday) => free.includes(weekday));
}

/** In ascending order, each once. */
function holidays(arg: FunctionArgument | undefined, system: DateSystem): readonly number[] {
  // Times are dropped before days enter the set, so one holiday given twice, even at different
  // hours, is subtracted once.
  const days = new Set<number>();
  const given = arg?.value ?? null;
  for (const value of given instanceof Arr ? given.data : [given]) {
    if (value instanceof FormulaError) throw value;
    if (value !== null) days.add(dayOf(toNumber(value), system));
  }
  return [...days].sort((one, other) => one - other);
}

/**
 * Both questions are answered first as if there were no holidays and then corrected by the
 * holidays in the span. This needs the list to hold no day twice and none that is free anyway.
 */
class Calendar {
  readonly #system: DateSystem;
  readonly #weekend: Weekend;
  readonly #holidays: readonly number[];
  readonly #perWeek: number;

  constructor(system: DateSystem, weekend: Weekend, holidays: readonly number[]) {
    this.#system = system;
    this.#weekend = weekend;
    this.#perWeek = weekend.filter(free => !free).length;
    // Has to come after the system and the weekend are set, since #isFree reads both. A holiday on
    // a weekend would otherwise be taken off a count that had left it out already.
    this.#holidays = holidays.filter(day => !this.#isFree(day));
  }

  #isFree(day: number): boolean {
    return this.#weekend[weekdayOf(this.#system, day)];
  }

  #holidaysWithin(from: number, to: number): number {
    return this.#holidays.filter(day => day >= from && day <= to).length;
  }

  /** The working days from one day to another, both included. */
  count(from: number, to: number): number {
    // Any seven days in a row hold the same number of working days, so just the last six days at
    // most are looked at one by one. Expects from not to be after to.
    const weeks = Math.floor((to - from + 1) / 7);
    let count = weeks * this.#perWeek;
    for (let day = from + weeks * 7; day <= to; day++) if (!this.#isFree(day)) count++;
    return count - this.#holidaysWithin(from, to);
  }

  /** The day that lies so many working days before or after another. */
  add(start: number, days: number): number {
    // Without a working day, #advance would divide by zero.
    if (this.#perWeek === 0) throw ERR.value;
    const step = Math.sign(days);
    let day = start;
    let left = Math.abs(days);
    // Each holiday passed has to be made up by one more working day, which may pass further
    // holidays. From Friday 5 January 2024, one day on with holidays on the 8th and 9th goes to
    // the 8th, the 9th and then the 10th. With 0 days the start comes back, even on a weekend.
    while (left > 0) {
      const before = day;
      day = this.#advance(day, left, step);
      // The day already reached is left out of the span, so no holiday is made up for twice.
      left = step > 0 ? this.#holidaysWithin(before + 1, day) : this.#holidaysWithin(day, before - 1);
    }
    if (day < 0 || day > maxSerial(this.#system)) throw ERR.num;
    return day;
  }

  /** As if there were no holidays; whole weeks are leapt over. */
  #advance(from: number, days: number, step: number): number {
    // Taking one off leaves between one and #perWeek days to walk, so the walk ends on a working
    // day. Five days from a Saturday, leapt as a whole week, would end on a Saturday.
    const weeks = Math.floor((days - 1) / this.#perWeek);
    let day = from + weeks * 7 * step;
    for (let left = days - weeks * this.#perWeek; left > 0; ) {
      day += step;
      if (!this.#isFree(day)) left--;
    }
    return day;
  }
}

/**
 * The two numbers are positions in the argument list, which lets the functions with and without a
 * weekend argument share one path.
 */
const calendarOf = (args: Args, { dateSystem }: FunctionContext, weekend: number, free: number) =>
  new Calendar(dateSystem, weekendMask(args[weekend]), holidays(args[free], dateSystem));

/** Without a weekend argument, its place is past the end. */
const none = 255;

function networkDays(weekend: number, free: number): FunctionBody['run'] {
  return (args, context) => {
    const [start, end] = [dayArg(args, 0, context), dayArg(args, 1, context)];
    const calendar = calendarOf(args, context, weekend, free);
    // Counting runs forwards whichever date comes first; the order shows in the sign, as in -23
    // for January 2024 backwards.
    return calendar.count(Math.min(start, end), Math.max(start, end)) * (start <= end ? 1 : -1);
  };
}

function workDay(weekend: number, free: number): FunctionBody['run'] {
  return (args, context) => {
    const start = dayArg(args, 0, context);
    const days = int(args, 1);
    if (Math.abs(days) > mostDays) throw ERR.num;
    return calendarOf(args, context, weekend, free).add(start, days);
  };
}

/**
 * The flag for the holidays is false, in keeping with holidays, which takes a whole Arr as well as
 * one value.
 */
export const workdayFunctions: FunctionTable = {
  NETWORKDAYS: {
    args: 'start_date, end_date, [holidays]',
    purpose: 'Working days between two dates',
    family: 'date',
    german: 'NETTOARBEITSTAGE',
    body: { scalar: [true, true, false], run: networkDays(none, 2) },
  },
  'NETWORKDAYS.INTL': {
    args: 'start_date, end_date, [weekend], [holidays]',
    purpose: 'Working days between two dates, with weekends of your own',
    family: 'date',
    german: 'NETTOARBEITSTAGE.INTL',
    body: { scalar: [true, true, true, false], run: networkDays(2, 3) },
  },
  WORKDAY: {
    args: 'start_date, days, [holidays]',
    purpose: 'The day some working days before or after',
    family: 'date',
    german: 'ARBEITSTAG',
    body: { scalar: [true, true, false], run: workDay(none, 2) },
  },
  'WORKDAY.INTL': {
    args: 'start_date, days, [weekend], [holidays]',
    purpose: 'The day some working days before or after, with weekends of your own',
    family: 'date',
    german: 'ARBEITSTAG.INTL',
    body: { scalar: [true, true, true, false], run: workDay(2, 3) },
  },
};
