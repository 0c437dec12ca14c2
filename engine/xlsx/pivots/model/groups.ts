// Items that were put together: into groups with names, into ranges of numbers, or into months, quarters and years.
import { attr, attrIfAny, child, childElements, numberAttr, type XmlNode } from '#core/xml/node.ts';
import { type DateSystem, datetimeFromSerial } from '#formats/dates/serials.ts';
import { dateNames } from '#formats/locale/date-names.ts';
import { builtInDateCode, regionalDate } from '#formats/locale/regional-dates.ts';
import { formatNumberValueWithFill } from '#formats/number-format/display-text.ts';
import { tr } from '#types/tr.ts';
import { type PivotValue, serialOf } from './values.ts';

/**
 * Reads from XML how the values of a field are grouped, finds the group of a single value and
 * writes the labels of the groups. groupOfValue and groupLabels both ask groupCount for the number
 * of inner groups, so a number from the one is an index into the labels of the other: 0 for what
 * lies before the start, 1 to count for the inner groups, count + 1 for what lies behind the end.
 * A change to one of the three has to keep the others in step.
 */
export const dateLevels = ['seconds', 'minutes', 'hours', 'days', 'months', 'quarters', 'years'] as const;
export type DateLevel = (typeof dateLevels)[number];

export interface RangeLevel {
  readonly by: 'range' | DateLevel;
  readonly start: number;
  readonly end: number;
  readonly interval: number;
}

export interface FieldGroup {
  /** The field whose values are grouped. */
  readonly base: number | undefined;
  readonly range: RangeLevel | undefined;
  /** Of each item of the base field, the group. */
  readonly groupOf: readonly number[];
  readonly labels: readonly string[];
}

export function readGroup(field: XmlNode, system: DateSystem): FieldGroup | undefined {
  const group = child(field, 'fieldGroup');
  if (!group) return undefined;
  const labels = childElements(child(group, 'groupItems')).map(each =>
    each.name === 'm' ? '' : attr(each, 'v'),
  );
  // A group without items counts as no grouping.
  if (labels.length === 0) return undefined;
  return {
    base: attrIfAny(group, 'base') === undefined ? undefined : numberAttr(group, 'base', 0),
    range: readRange(child(group, 'rangePr'), system),
    groupOf: childElements(child(group, 'discretePr')).map(each => numberAttr(each, 'v', 0)),
    labels,
  };
}

function readRange(range: XmlNode | undefined, system: DateSystem): RangeLevel | undefined {
  if (!range) return undefined;
  const by = attr(range, 'groupBy', 'range');
  const level = dateLevels.find(each => each === by);
  if (!level && by !== 'range') return undefined;
  // Limits of date levels are texts in startDate and endDate, which serialOf turns into serials;
  // those of ranges are plain numbers. A missing start becomes 0, a missing end the start.
  const number = (name: string, date: string) =>
    level ? serialOf(attr(range, date), system) : numberAttr(range, name);
  const start = number('startNum', 'startDate') ?? 0;
  const end = number('endNum', 'endDate') ?? start;
  // An interval of 0 becomes 1, as later steps divide by it.
  return { by: level ?? 'range', start, end, interval: numberAttr(range, 'groupInterval', 1) || 1 };
}

/** How many whole intervals lie between two numbers, and whether the second one ends the last of them. */
function wholeIntervals(from: number, to: number, interval: number): { count: number; exact: boolean } {
  // In binary, 0.3 / 0.1 is 2.9999999999999996, which floor would turn into 2. The noise allowed
  // there is about 5e-15, so the quotient counts as exactly 3.
  const quotient = (to - from) / interval;
  const whole = Math.round(quotient);
  const noise =
    4 * Number.EPSILON * (Math.max(Math.abs(from), Math.abs(to)) / Math.abs(interval) + Math.abs(quotient));
  const exact = Math.abs(quotient - whole) <= noise;
  return { count: exact ? whole : Math.floor(quotient), exact };
}

/**
 * Days are numbered as in a leap year, so the 1st of March is 31 + 29 + 1 = 61 in every year.
 */
const leapMonths = [31, 29, 31, 30, 31, 30, 31, 31, 30, 31, 30, 31];
const yearOf = (serial: number, system: DateSystem) => datetimeFromSerial(system, serial)?.year;

/** The groups between the first, for what lies before the start, and the last, for what lies behind the end. */
function groupCount({ by, start, end, interval }: RangeLevel, system: DateSystem): number {
  switch (by) {
    case 'range': {
      const { count, exact } = wholeIntervals(start, end, interval);
      // A rest gets a range of its own: 0 to 1 by 0.3 makes 4 ranges, while 0 to 150 by 50 makes
      // 3.
      return Math.max(1, exact ? count : count + 1);
    }
    case 'seconds':
    case 'minutes':
      return 60;
    case 'hours':
      return 24;
    case 'days':
      // From the 5th to the 20th of January by 7 days makes ceil(15 / 7) = 3 groups; single days
      // don't depend on start and end.
      return interval > 1 ? Math.max(1, Math.ceil((Math.floor(end) - Math.floor(start)) / interval)) : 366;
    case 'months':
      return 12;
    case 'quarters':
      return 4;
    case 'years': {
      const first = yearOf(start, system) ?? 0;
      return Math.max(1, (yearOf(end, system) ?? first) - first + 1);
    }
  }
}

/** The group that a value falls into; nothing for what is no number. */
export function groupOfValue(
  level: RangeLevel,
  { kind, value }: PivotValue,
  system: DateSystem,
): number | undefined {
  // A date whose text couldn't be read keeps kind "d" with that text as its value, so the kind
  // alone isn't enough.
  if ((kind !== 'n' && kind !== 'd') || typeof value !== 'number' || !Number.isFinite(value))
    return undefined;
  const { by, start, end, interval } = level;
  const count = groupCount(level, system);
  if (value < start) return 0;
  if (value > end) return count + 1;
  // The end itself still belongs to the last range: with 0 to 10 by 5, the value 10 is 2 whole
  // intervals from the start but is held to group 2, not 3.
  if (by === 'range') return 1 + Math.min(count - 1, wholeIntervals(start, value, interval).count);
  const date = datetimeFromSerial(system, value);
  if (!date) return undefined;
  const { year, month, day, hour, minute, second } = date;
  switch (by) {
    case 'seconds':
      return 1 + second;
    case 'minutes':
      return 1 + minute;
    case 'hours':
      return 1 + hour;
    case 'days': {
      if (interval > 1) {
        return 1 + Math.min(count - 1, Math.floor((Math.floor(value) - Math.floor(start)) / interval));
      }
      return day + leapMonths.slice(0, month - 1).reduce((sum, days) => sum + days, 0);
    }
    case 'months':
      return month;
    case 'quarters':
      return 1 + Math.floor((month - 1) / 3);
    case 'years':
      return 1 + year - (yearOf(start, system) ?? year);
  }
}

const two = (number: number) => String(number).padStart(2, '0');

/**
 * What the groups are called: "0-9" where all values `areWhole`, else "0-10"; with those before the start and behind the
 * end. Dates and months are written as in the region.
 */
export function groupLabels(
  level: RangeLevel,
  system: DateSystem,
  locale: string,
  areWhole: boolean,
): readonly string[] {
  const count = groupCount(level, system);
  const text = (value: number) =>
    level.by === 'range' ? rounded(value) : dateText(value, regionalDate(locale).date, system, locale);
  const inner = Array.from({ length: count }, (_, at) =>
    level.by === 'range' ? rangeLabel(level, at, count, areWhole) : dateLabel(level, at, system, locale),
  );
  return [`<${text(level.start)}`, ...inner, `>${text(level.end)}`];
}

/**
 * Whole numbers get ranges that don't touch, such as 0-9 and 10-19; others share their ends. The
 * last range is widened to the end: 0 to 10 by 10 gives 0-10 even for whole numbers.
 */
function rangeLabel(
  { start, end, interval }: RangeLevel,
  at: number,
  count: number,
  areWhole: boolean,
): string {
  const from = start + at * interval;
  const isWhole = areWhole && Number.isInteger(start) && Number.isInteger(interval);
  const to = from + interval - (isWhole ? 1 : 0);
  return `${rounded(from)}-${rounded(at === count - 1 ? Math.max(to, end) : to)}`;
}

/** Without what sums of decimals are off by. */
const rounded = (value: number): string => String(Number(value.toPrecision(15)));

const dateText = (serial: number, code: string, system: DateSystem, locale: string) =>
  formatNumberValueWithFill(serial, code, { locale, date1904: system === 1904 });

/** The first of January in a year that has a 29th of February. */
const leapYear = 36_526;

function dateLabel(
  { by, start, interval }: RangeLevel,
  at: number,
  system: DateSystem,
  locale: string,
): string {
  switch (by) {
    case 'hours':
      // Hour 0 becomes 12 AM, 12 becomes 12 PM and 13 becomes 1 PM.
      return `${at % 12 || 12} ${at < 12 ? 'AM' : 'PM'}`;
    case 'days': {
      // The serials from leapYear on are of the 1900 system, so that system is passed here
      // whatever the workbook has.
      if (interval === 1)
        return dateText(leapYear + at, builtInDateCode(16, locale) ?? 'd-mmm', 1900, locale);
      const from = Math.floor(start) + at * interval;
      const { date } = regionalDate(locale);
      // Both ends are included, so 7 days from 1/5/2026 run to 1/11/2026.
      return [from, from + interval - 1].map(day => dateText(day, date, system, locale)).join(' - ');
    }
    case 'months':
      return dateNames(locale).shortMonths[at]!;
    case 'quarters':
      return tr('Qtr{number}', { number: at + 1 });
    case 'years':
      return String((yearOf(start, system) ?? 0) + at);
    default:
      return `:${two(at)}`;
  }
}
