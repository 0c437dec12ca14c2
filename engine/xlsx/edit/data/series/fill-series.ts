// How a few cells go on when they are dragged further: numbers, dates, names of days and months, texts with a number.

import { isDateFormat } from '#formats/number-format/format-number.ts';
import { monthOf, monthsLater } from '#xlsx/edit/data/series/date-steps.ts';
import { knownLists } from '#xlsx/entry/known-lists.ts';
import { type Cell, isBlank } from '#xlsx/model/cell.ts';

/** The value at a place behind the source; counts from 0, negative before the source's first cell. */
export type SeriesValue = (index: number) => Cell['value'];

/**
 * Cells go on as a series where one is likely, repeat as they are, or do the opposite of what is likely: that is what a
 * person asks for who holds Ctrl. As a `series`, a single number counts too.
 */
export type FillWay = 'likely' | 'copy' | 'unlikely' | 'series';

export interface SeriesGround {
  readonly locale?: string;
  readonly date1904?: boolean;
}

/** How a line of cells continues. A single number is likely to repeat; two or more go on in equal steps. */
export function seriesOf(
  cells: readonly Cell[],
  way: FillWay,
  { locale = 'en-US', date1904 = false }: SeriesGround = {},
): SeriesValue {
  const values = cells.map(cell => (isBlank(cell) || cell.formula !== undefined ? null : cell.value));
  const repeated: SeriesValue = index => values[remainder(index, values.length)];
  if (way === 'copy') return repeated;
  if (values.length === 1) return singleSeries(cells[0], values[0], way, { locale, date1904 }) ?? repeated;
  if (way === 'unlikely') return repeated;
  // Numbers between texts go on by themselves, and so do texts between numbers.
  const places = new Map<number, readonly [line: SeriesValue, at: number, size: number]>();
  for (const group of groupsOf(values)) {
    const line = groupSeries(
      group.map(place => cells[place]),
      { locale, date1904 },
    );
    for (const [at, place] of group.entries()) if (line) places.set(place, [line, at, group.length]);
  }
  return index => {
    const place = places.get(remainder(index, values.length));
    if (!place) return repeated(index);
    const [line, at, size] = place;
    return line(Math.floor(index / values.length) * size + at);
  };
}

const remainder = (index: number, count: number) => ((index % count) + count) % count;

/** The places of neighbors of one kind; blank cells part nothing. */
function groupsOf(values: readonly Cell['value'][]): readonly (readonly number[])[] {
  const groups: number[][] = [];
  let kind = '';
  for (const [place, value] of values.entries()) {
    if (value === null) continue;
    if (typeof value === kind) groups.at(-1)!.push(place);
    else groups.push([place]);
    kind = typeof value;
  }
  return groups;
}

function groupSeries(
  cells: readonly Cell[],
  { locale, date1904 }: Required<SeriesGround>,
): SeriesValue | undefined {
  const values = cells.map(cell => cell.value);
  if (values.every(value => typeof value === 'number')) {
    const [first] = values;
    if (values.length === 1) return index => first + index;
    const areDates = cells.every(({ style }) => isDateFormat(style.numberFormat));
    return (areDates && monthSeries(values, date1904)) || trend(values);
  }
  return values.every(value => typeof value === 'string') ? textSeries(values, locale) : undefined;
}

/** Dates on the same day of their months, or on the last one, go on by months. */
function monthSeries(values: readonly number[], date1904: boolean): SeriesValue | undefined {
  const [first, second] = values;
  const step = monthOf(second, date1904) - monthOf(first, date1904);
  const next = (index: number) => monthsLater(first, index * step, date1904);
  return step !== 0 && values.every((value, index) => value === next(index)) ? next : undefined;
}

const textSeries = (values: readonly string[], locale: string): SeriesValue | undefined =>
  listSeries(values, locale) ?? quarterSeries(values) ?? numberedSeries(values);

/** Nothing for a cell that repeats. */
function singleSeries(
  cell: Cell,
  value: Cell['value'],
  way: FillWay,
  { locale, date1904 }: Required<SeriesGround>,
): SeriesValue | undefined {
  if (typeof value === 'string') return way === 'unlikely' ? undefined : textSeries([value], locale);
  if (typeof value !== 'number') return undefined;
  const format = cell.style.numberFormat;
  const isDate = isDateFormat(format);
  if (way !== 'series' && isDate !== (way === 'likely')) return undefined;
  // A time of day goes on by hours.
  if (isDate && value < 1 && /h/i.test(format))
    return index => Math.round(value * 86_400 + index * 3600) / 86_400;
  const months = isDate ? monthsShown(format) : 0;
  return months > 0 ? index => monthsLater(value, index * months, date1904) : index => value + index;
}

/** How many months a format such as "Jan 26" or "2026" tells apart; none where it shows days or times. */
function monthsShown(format: string): number {
  const signs = format.replace(/"[^"]*"|\\.|\[[^\]]*\]/g, '');
  if (/[dhs]/i.test(signs)) return 0;
  return /m/i.test(signs) ? 1 : 12;
}

/** The line of least squares through the numbers; two of them are simply followed. */
function trend(numbers: readonly number[]): SeriesValue {
  const count = numbers.length;
  const middle = (count - 1) / 2;
  const mean = numbers.reduce((sum, value) => sum + value, 0) / count;
  const spread = numbers.reduce((sum, _, index) => sum + (index - middle) ** 2, 0);
  const slope = numbers.reduce((sum, value, index) => sum + (index - middle) * (value - mean), 0) / spread;
  return index => Number((mean + slope * (index - middle)).toPrecision(15));
}

function listSeries(values: readonly string[], locale: string): SeriesValue | undefined {
  for (const list of knownLists(locale)) {
    const places = values.map(value => list.findIndex(each => each.toLowerCase() === value.toLowerCase()));
    if (places.includes(-1)) continue;
    const step = places.length > 1 ? places[1] - places[0] : 1;
    if (places.some((place, at) => at > 0 && (place - places[at - 1] - step) % list.length !== 0)) continue;
    return index => inCaseOf(values[0], list[remainder(places[0] + index * step, list.length)]);
  }
  return undefined;
}

/** The text in capitals or small letters, where the pattern is written so. */
function inCaseOf(pattern: string, text: string): string {
  if (pattern === pattern.toUpperCase()) return text.toUpperCase();
  return pattern === pattern.toLowerCase() ? text.toLowerCase() : text;
}

const quarter = /^((?:q|qtr\.?|quarter|quartal) ?)([1-4])()$/i;
const germanQuarter = /^()([1-4])(\. ?quartal)$/i;

/** After the fourth quarter comes the first one. */
function quarterSeries(values: readonly string[]): SeriesValue | undefined {
  const parts = values.map(value => quarter.exec(value) ?? germanQuarter.exec(value));
  if (parts.includes(null)) return undefined;
  const [, before, , behind] = parts[0]!;
  const numbers = parts.map(part => Number(part![2]));
  const next = numbers.length > 1 ? trend(numbers) : (index: number) => numbers[0] + index;
  return index => `${before}${remainder(Math.round(Number(next(index))) - 1, 4) + 1}${behind}`;
}

/** "Week 1" goes on with "Week 2", "1st day" with "2nd day", "1. Tag" with "2. Tag", and "3 pieces" with "4 pieces". */
function numberedSeries(values: readonly string[]): SeriesValue | undefined {
  const ending = values.map(value => /^(.*?)(\d{1,15})()$/s.exec(value));
  const parts = ending.includes(null)
    ? values.map(value => /^()(\d{1,15})((?:st|nd|rd|th|\.)?(?:\s.*)?)$/is.exec(value))
    : ending;
  if (parts.includes(null)) return undefined;
  const [, stem, digits, rest] = parts[0]!;
  const tail = withoutOrdinal(rest);
  if (parts.some(part => part![1] !== stem || withoutOrdinal(part![3]) !== tail)) return undefined;
  const numbers = parts.map(part => Number(part![2]));
  const next = numbers.length > 1 ? trend(numbers) : (index: number) => numbers[0] + index;
  return index => {
    const number = Math.abs(Math.round(Number(next(index))));
    const shown = String(number).padStart(digits.startsWith('0') ? digits.length : 0, '0');
    return `${stem}${shown}${tail === rest ? '' : ordinal(number)}${tail}`;
  };
}

const withoutOrdinal = (text: string) => text.replace(/^(?:st|nd|rd|th)/i, '');

const ordinals = new Intl.PluralRules('en', { type: 'ordinal' });

const ordinal = (number: number) =>
  ({ one: 'st', two: 'nd', few: 'rd' })[ordinals.select(number) as 'one'] ?? 'th';
