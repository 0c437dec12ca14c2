// The steps of a timeline: so many days each, or so many months with the same day or the last one.
import { type DateSystem, type DateTimeParts, datetimeFromSerial } from '#formats/dates/serials.ts';
import { ERR } from '#xlsx/formula/values/errors.ts';
import { daysInMonth } from '#xlsx/functions/dates/calendar.ts';

/** Where a time lies, counted in steps from the first one; nothing for a time that is no date where dates are needed. */
export type TimeAxis = (time: number) => number | undefined;

const largestUnevenness = 1e-6;

/** The axis of times in ascending order, each once. Uneven steps are #NUM!. */
export function detectAxis(times: readonly number[], system: DateSystem): TimeAxis {
  if (times.length < 2) throw ERR.num;
  const steps = times.slice(1).map((time, index) => time - times[index]);
  const step = steps.reduce((least, each) => Math.min(least, each));
  const isEven = steps.every(each => Math.abs(each / step - Math.round(each / step)) <= largestUnevenness);
  if (isEven) return time => (time - times[0]) / step;
  return monthAxis(times, system);
}

const monthOf = ({ year, month }: DateTimeParts) => year * 12 + month - 1;

function divisor(one: number, other: number): number {
  return other === 0 ? one : divisor(other, one % other);
}

function monthAxis(times: readonly number[], system: DateSystem): TimeAxis {
  const dates = times.map(time => {
    const date = Number.isInteger(time) ? datetimeFromSerial(system, time) : undefined;
    if (!date || date.day === 0) throw ERR.num;
    return date;
  });
  const lastDay = ({ year, month }: DateTimeParts) => daysInMonth(system, year, month);
  const [{ day }] = dates;
  const sameDay = dates.every(date => date.day === day);
  if (!sameDay && !dates.every(date => date.day === lastDay(date))) throw ERR.num;
  const months = dates.map(monthOf);
  const steps = months.slice(1).map((month, index) => month - months[index]);
  if (steps.some(step => step <= 0)) throw ERR.num;
  const step = steps.reduce(divisor);
  return time => {
    const date = datetimeFromSerial(system, Math.floor(time));
    if (!date || date.day === 0) return undefined;
    const length = lastDay(date);
    const anchor = sameDay ? Math.min(day, length) : length;
    const offset = (date.day - anchor + time - Math.floor(time)) / length;
    return (monthOf(date) - months[0] + offset) / step;
  };
}
