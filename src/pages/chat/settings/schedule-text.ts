// A schedule in words.
import type { Schedule } from '#shared/agent/automations.ts';
import { textLanguage, tr } from '#types/tr.ts';

/** From Monday on, as numbers of a schedule; 3 January 2000 was a Monday. */
export const weekDays = [1, 2, 3, 4, 5, 6, 0] as const;
export const dayName = (day: number, weekday: 'long' | 'short' = 'long'): string =>
  new Date(2000, 0, 2 + day).toLocaleDateString(textLanguage(), { weekday });

const isSame = (days: readonly number[], others: readonly number[]) =>
  days.length === others.length && others.every(day => days.includes(day));

/** "Weekdays at 07:30", "Every 2 hours". */
export function scheduleText(schedule: Schedule): string {
  if (schedule.kind === 'interval') {
    const { everyMinutes: minutes } = schedule;
    if (minutes === 60) return tr('Every hour');
    return minutes % 60 === 0
      ? tr('Every {hours} hours', { hours: minutes / 60 })
      : tr('Every {minutes} minutes', { minutes });
  }
  const { days, time } = schedule;
  if (days.length === 0 || days.length === 7) return tr('Every day at {time}', { time });
  if (isSame(days, [1, 2, 3, 4, 5])) return tr('Weekdays at {time}', { time });
  if (isSame(days, [0, 6])) return tr('Weekends at {time}', { time });
  const named = weekDays
    .filter(day => days.includes(day))
    .map(day => dayName(day, days.length > 2 ? 'short' : 'long'));
  return tr('{days} at {time}', { days: new Intl.ListFormat(textLanguage()).format(named), time });
}
