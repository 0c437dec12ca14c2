// Days, months, quarters and years, as timelines divide the time. Days are milliseconds of their midnight in UTC.
import { textLanguage } from '#types/tr.ts';

export const timeLevels = ['years', 'quarters', 'months', 'days'] as const;
export type TimeLevel = (typeof timeLevels)[number];

export const dayLength = 86_400_000;

/** From the first day to the one behind the last. */
export interface Period {
  readonly start: number;
  readonly end: number;
}

export function periodAt(time: number, level: TimeLevel): Period {
  const date = new Date(time);
  const [year, month] = [date.getUTCFullYear(), date.getUTCMonth()];
  switch (level) {
    case 'years':
      return { start: Date.UTC(year, 0), end: Date.UTC(year + 1, 0) };
    case 'quarters': {
      const first = month - (month % 3);
      return { start: Date.UTC(year, first), end: Date.UTC(year, first + 3) };
    }
    case 'months':
      return { start: Date.UTC(year, month), end: Date.UTC(year, month + 1) };
    case 'days': {
      const start = Math.floor(time / dayLength) * dayLength;
      return { start, end: start + dayLength };
    }
  }
}

/** The period that lies so many steps later, or earlier below 0. */
export function periodAfter(time: number, level: TimeLevel, steps: number): Period {
  let period = periodAt(time, level);
  for (let step = 0; step < steps; step++) period = periodAt(period.end, level);
  for (let step = 0; step > steps; step--) period = periodAt(period.start - dayLength, level);
  return period;
}

const monthFormat = new Intl.DateTimeFormat(textLanguage(), { month: 'short', timeZone: 'UTC' });
const months = Array.from({ length: 12 }, (_, month) => monthFormat.format(Date.UTC(2000, month)));

/** What a period is called within its year. */
export function periodName(time: number, level: TimeLevel): string {
  const date = new Date(time);
  const month = date.getUTCMonth();
  switch (level) {
    case 'years':
      return String(date.getUTCFullYear());
    case 'quarters':
      return `Q${Math.floor(month / 3) + 1}`;
    case 'months':
      return months[month]!;
    case 'days':
      return `${date.getUTCDate()} ${months[month]}`;
  }
}

/** Such as "Jan-Jun 2025" or "Q4 2024-Q1 2025". */
export function selectionLabel({ start, end }: Period, level: TimeLevel): string {
  const last = end - dayLength;
  const [year, lastYear] = [start, last].map(time => new Date(time).getUTCFullYear());
  const [from, to] = [start, last].map(time => periodName(time, level));
  if (level === 'years') return year === lastYear ? from! : `${from}-${to}`;
  if (year !== lastYear) return `${from} ${year}-${to} ${lastYear}`;
  return from === to ? `${from} ${year}` : `${from}-${to} ${year}`;
}

export const isoDay = (time: number): string => `${new Date(time).toISOString().slice(0, 10)}T00:00:00`;

/** Nothing for a text that is no date. */
export function parseDay(text: string | undefined): number | undefined {
  const time = Date.parse(`${(text ?? '').slice(0, 10)}T00:00:00Z`);
  return Number.isNaN(time) ? undefined : time;
}
