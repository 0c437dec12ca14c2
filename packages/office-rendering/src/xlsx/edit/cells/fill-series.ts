// How a few cells go on when they are dragged further: numbers, dates, names of days and months, texts with a number.
import { isDateFormat } from '#formats/number-format/format-number.ts';
import { type Cell, isBlank } from '#xlsx/model/cell.ts';

/** The value at a place behind the source; counts from 0, negative before the source's first cell. */
export type SeriesValue = (index: number) => Cell['value'];

/** Lists whose members follow each other, in the case in which they are written. */
function usualLists(locale: string): readonly (readonly string[])[] {
  const named = (count: number, options: Intl.DateTimeFormatOptions, date: (index: number) => Date) => {
    const format = new Intl.DateTimeFormat(locale, { ...options, timeZone: 'UTC' });
    return Array.from({ length: count }, (_, index) => format.format(date(index)));
  };
  // The 4th of January 1970 was a Sunday.
  const day = (index: number) => new Date(Date.UTC(1970, 0, 4 + index));
  const month = (index: number) => new Date(Date.UTC(1970, index, 1));
  return (['long', 'short'] as const).flatMap(length => [
    named(7, { weekday: length }, day),
    named(12, { month: length }, month),
  ]);
}

/**
 * Cells go on as a series where one is likely, repeat as they are, or do the opposite of what is likely: that is what a
 * person asks for who holds Ctrl.
 */
export type FillWay = 'likely' | 'copy' | 'unlikely';

/** How a line of cells continues. A single number is likely to repeat; two or more go on in equal steps. */
export function seriesOf(cells: readonly (Cell | undefined)[], way: FillWay, locale: string): SeriesValue {
  const values = cells.map(cell => (isBlank(cell) ? null : cell!.value));
  const repeated: SeriesValue = index => values[((index % values.length) + values.length) % values.length];
  const [first] = values;
  if (values.length === 1 && typeof first === 'number') {
    const counts = isDateFormat(cells[0]!.style.numberFormat) ? way === 'likely' : way === 'unlikely';
    return counts ? index => first + index : repeated;
  }
  if (way !== 'likely') return repeated;
  if (values.every(value => typeof value === 'number')) return trend(values);
  if (!values.every(value => typeof value === 'string')) return repeated;
  return listSeries(values, locale) ?? numberedSeries(values) ?? repeated;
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
  for (const list of usualLists(locale)) {
    const places = values.map(value => list.findIndex(each => each.toLowerCase() === value.toLowerCase()));
    if (places.includes(-1)) continue;
    const step = places.length > 1 ? places[1] - places[0] : 1;
    if (places.some((place, at) => at > 0 && (place - places[at - 1] - step) % list.length !== 0)) continue;
    const recase =
      values[0] === values[0].toUpperCase()
        ? (text: string) => text.toUpperCase()
        : values[0] === values[0].toLowerCase()
          ? (text: string) => text.toLowerCase()
          : (text: string) => text;
    return index => {
      const at = (places[0] + index * step) % list.length;
      return recase(list[(at + list.length) % list.length]);
    };
  }
  return undefined;
}

/** "Week 1" goes on with "Week 2", and "1st plan" doesn't count. */
function numberedSeries(values: readonly string[]): SeriesValue | undefined {
  const parts = values.map(value => /^(.*?)(\d{1,15})$/s.exec(value));
  if (parts.some(part => !part || part[1] !== parts[0]![1])) return undefined;
  const numbers = parts.map(part => Number(part![2]));
  const next = numbers.length > 1 ? trend(numbers) : (index: number) => numbers[0] + index;
  const [, stem, digits] = parts[0]!;
  return index =>
    stem +
    String(Math.abs(Math.round(Number(next(index))))).padStart(
      digits.startsWith('0') ? digits.length : 0,
      '0',
    );
}
