// Dates, as the numbers that cells hold, some months or workdays further.

const dayZero = (date1904: boolean) => (date1904 ? Date.UTC(1904, 0, 1) : Date.UTC(1899, 11, 30));

/** Counts from year 0. */
export function monthOf(serial: number, date1904: boolean): number {
  const date = new Date(dayZero(date1904) + Math.floor(serial) * 86_400_000);
  return date.getUTCFullYear() * 12 + date.getUTCMonth();
}

/** The same day of a later month, or its last one. */
export function monthsLater(serial: number, months: number, date1904: boolean): number {
  const whole = Math.floor(serial);
  const date = new Date(dayZero(date1904) + whole * 86_400_000);
  const [year, month] = [date.getUTCFullYear(), date.getUTCMonth() + months];
  const lastDay = new Date(Date.UTC(year, month + 1, 0)).getUTCDate();
  const moved = Date.UTC(year, month, Math.min(date.getUTCDate(), lastDay));
  return Math.round((moved - dayZero(date1904)) / 86_400_000) + (serial - whole);
}

/** So many workdays later; weekends don't count. */
export function workday(serial: number, days: number, date1904: boolean): number {
  const weekday = (day: number) => new Date(dayZero(date1904) + Math.floor(day) * 86_400_000).getUTCDay();
  const way = days < 0 ? -1 : 1;
  const weeks = Math.trunc(days / 5);
  let day = serial + weeks * 7;
  for (let left = Math.abs(days % 5); left > 0; ) {
    day += way;
    if (weekday(day) % 6 !== 0) left--;
  }
  while (weekday(day) % 6 === 0) day += way;
  return day;
}
