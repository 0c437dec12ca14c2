// Axes whose categories are dates: they stand at their true distances, counted in days, months or years.
import type { ChartAxis, TimeStep, TimeUnit } from '#charts/model/axis.ts';
import type { Values } from '#charts/model/series.ts';
import { type DateSystem, datetimeFromSerial, maxSerial, serialFromYmd } from '#formats/dates/serials.ts';

export interface DateScale {
  readonly unit: TimeUnit;
  /** The dates with which the first and the last period begin. */
  readonly min: number;
  readonly max: number;
  /** How many periods the axis has; each is a slot. */
  readonly count: number;
  /** The slot of each category; nothing for one without a date. */
  readonly slots: readonly (number | undefined)[];
  /** What has a label: slots, and the dates with which they begin. */
  readonly ticks: readonly DateTick[];
  readonly minorTicks: readonly number[];
}

export interface DateTick {
  readonly slot: number;
  readonly serial: number;
}

/** More slots than that are no axis. */
const mostSlots = 400_000;

/** Nothing for categories without dates. */
export function dateScale(
  axis: Pick<ChartAxis, 'baseUnit' | 'min' | 'max' | 'majorStep' | 'minorStep'>,
  values: Values,
  room: number,
  system: DateSystem,
): DateScale | undefined {
  const isDate = (value: number | undefined): value is number =>
    value !== undefined && value >= 0 && value <= maxSerial(system);
  const dates = values.filter(isDate);
  if (dates.length === 0) return undefined;
  const unit = axis.baseUnit ?? automaticUnit(dates);
  const [low, high] = [
    dates.reduce((one, other) => Math.min(one, other)),
    dates.reduce((one, other) => Math.max(one, other)),
  ];
  const first = periodOf(isDate(axis.min) ? axis.min : low, unit, system);
  const last = Math.max(periodOf(isDate(axis.max) ? axis.max : high, unit, system), first);
  const count = last - first + 1;
  if (!(count <= mostSlots)) return undefined;
  const slots = values.map(value => {
    const slot = isDate(value) ? periodOf(value, unit, system) - first : -1;
    return slot >= 0 && slot < count ? slot : undefined;
  });
  const ticksBy = (step: TimeStep) => ticksOf(first, last, unit, step, system);
  const major = axis.majorStep ?? automaticStep(unit, count, room);
  const minorTicks = axis.minorStep ? ticksBy(axis.minorStep).map(({ slot }) => slot) : [];
  const [min, max] = [startOf(first, unit, system), startOf(last, unit, system)];
  return { unit, min, max, count, slots, ticks: ticksBy(major), minorTicks };
}

/** The smallest distance tells; two points of one date need days. */
function automaticUnit(dates: readonly number[]): TimeUnit {
  const sorted = dates.toSorted((one, other) => one - other);
  let least = Number.POSITIVE_INFINITY;
  for (let index = 1; index < sorted.length; index++) {
    least = Math.min(least, sorted[index]! - sorted[index - 1]!);
  }
  if (sorted.length < 2 || least < 28) return 'days';
  return least < 365 ? 'months' : 'years';
}

/** The number of the day, month or year that holds a date. */
function periodOf(serial: number, unit: TimeUnit, system: DateSystem): number {
  if (unit === 'days') return Math.floor(serial);
  const { year = 1900, month = 1 } = datetimeFromSerial(system, serial) ?? {};
  return unit === 'months' ? year * 12 + month - 1 : year;
}

function startOf(period: number, unit: TimeUnit, system: DateSystem): number {
  if (unit === 'days') return period;
  const [year, month] = unit === 'months' ? [Math.floor(period / 12), (period % 12) + 1] : [period, 1];
  return serialFromYmd(system, year, month, 1) ?? 0;
}

const counts: Readonly<Record<TimeUnit, readonly number[]>> = {
  days: [30, 60, 90, 180, 365],
  months: [1, 2, 3, 4, 6, 12, 24, 36, 60, 120],
  years: [1, 2, 5, 10, 20, 50, 100],
};

/** The smallest usual step whose labels have room. */
function automaticStep(unit: TimeUnit, count: number, room: number): TimeStep {
  const least = count / Math.max(room, 1);
  // Beyond weeks, the first of each month reads better than any number of days.
  if (unit === 'days' && least <= 5 + 1e-9)
    return { count: least <= 1 + 1e-9 ? 1 : least <= 2 + 1e-9 ? 2 : 7, unit };
  const usual = counts[unit];
  const largest = usual.at(-1)!;
  const step = usual.find(each => each >= least - 1e-9) ?? Math.ceil(least / largest) * largest;
  if (unit === 'days') {
    return step >= 365
      ? { count: Math.ceil(least / 365), unit: 'years' }
      : { count: Math.round(step / 30), unit: 'months' };
  }
  return { count: step, unit };
}

const mostTicks = 5000;

/** From the first date on, in steps of the calendar. */
function ticksOf(
  first: number,
  last: number,
  unit: TimeUnit,
  step: TimeStep,
  system: DateSystem,
): DateTick[] {
  const start = startOf(first, unit, system);
  const months = step.unit === 'years' ? step.count * 12 : step.count;
  const ticks: DateTick[] = [];
  for (let index = 0; index < mostTicks; index++) {
    const serial =
      step.unit === 'days' ? start + index * step.count : monthsLater(start, index * months, system);
    if (serial === undefined) break;
    const slot = periodOf(serial, unit, system) - first;
    if (slot > last - first) break;
    if (slot !== ticks.at(-1)?.slot) ticks.push({ slot, serial });
  }
  return ticks;
}

/** On the same day of the month, as far as the month has it. */
function monthsLater(serial: number, months: number, system: DateSystem): number | undefined {
  const { year = 1900, month = 1, day = 1 } = datetimeFromSerial(system, serial) ?? {};
  const beginning = serialFromYmd(system, year, month + months, 1);
  const next = serialFromYmd(system, year, month + months + 1, 1);
  if (beginning === undefined) return undefined;
  return Math.min(beginning + Math.max(day, 1) - 1, next === undefined ? Number.POSITIVE_INFINITY : next - 1);
}
