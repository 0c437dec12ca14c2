// When a schedule fires next.
import { type Schedule, SHORTEST_INTERVAL } from '#shared/agent/automations.ts';

const minute = 60_000;

/** Always later than `after`. A time of day stays the same when the clocks change. */
export function nextRun(schedule: Schedule, after: number): number {
  if (schedule.kind === 'interval')
    return after + Math.max(schedule.everyMinutes, SHORTEST_INTERVAL) * minute;
  const [hours = 0, minutes = 0] = schedule.time.split(':').map(Number);
  const { days } = schedule;
  for (let ahead = 0; ahead <= 7; ahead++) {
    const time = new Date(after);
    time.setDate(time.getDate() + ahead);
    time.setHours(hours, minutes, 0, 0);
    const isChosen = days.length === 0 || days.includes(time.getDay());
    if (isChosen && time.getTime() > after) return time.getTime();
  }
  return after + 24 * 60 * minute;
}
