// The formats of dates and times that Excel has in East Asia alone. Workbooks name them by their numbers, which elsewhere
// mean something else or nothing.

const [first, second] = [27, 50];

/** From the first number on, and from the second one on. */
interface Formats {
  readonly first: readonly string[];
  readonly second: readonly string[];
}

const japan = (): Formats => {
  const [era, eraDate] = ['[$-411]ge.m.d', '[$-411]ggge"年"m"月"d"日"'];
  const [date, month, day] = ['yyyy"年"m"月"d"日"', 'yyyy"年"m"月"', 'm"月"d"日"'];
  const times = ['h"時"mm"分"', 'h"時"mm"分"ss"秒"'];
  return {
    first: [era, eraDate, eraDate, 'm/d/yy', date, ...times, month, day, era],
    second: [era, eraDate, month, day, eraDate, month, day, era, eraDate],
  };
};

const china = (): Formats => {
  const [date, month, day] = ['yyyy"年"m"月"d"日"', 'yyyy"年"m"月"', 'm"月"d"日"'];
  const times = ['h"时"mm"分"', 'h"时"mm"分"ss"秒"'];
  const halves = times.map(time => `上午/下午${time}`);
  return {
    first: [month, day, day, 'm-d-yy', date, ...times, ...halves, month],
    second: [month, day, month, day, day, ...halves, month, day],
  };
};

const taiwan = (): Formats => {
  const [era, eraDate] = ['[$-404]e/m/d', '[$-404]e"年"m"月"d"日"'];
  const times = ['hh"時"mm"分"', 'hh"時"mm"分"ss"秒"'];
  const halves = times.map(time => `上午/下午${time}`);
  return {
    first: [era, eraDate, eraDate, 'm/d/yy', 'yyyy"年"m"月"d"日"', ...times, ...halves, era],
    second: [era, eraDate, ...halves, eraDate, ...halves, era, eraDate],
  };
};

const korea = (): Formats => {
  const [date, plain, day] = ['yyyy"年" mm"月" dd"日"', 'yyyy-mm-dd', 'mm-dd'];
  const times = ['h"시" mm"분"', 'h"시" mm"분" ss"초"'];
  return {
    first: [date, day, day, 'mm-dd-yy', 'yyyy"년" mm"월" dd"일"', ...times, plain, plain, date],
    second: [date, day, plain, plain, day, plain, plain, date, day],
  };
};

/** By the numbers of telephones. */
const countries: Readonly<Record<number, () => Formats>> = { 81: japan, 82: korea, 86: china, 886: taiwan };

/** Codes by their numbers; none for other countries. */
export function regionalFormats(country: number): readonly (readonly [number, string])[] {
  const formats = countries[country]?.();
  if (!formats) return [];
  return [
    ...formats.first.map((code, at) => [first + at, code] as const),
    ...formats.second.map((code, at) => [second + at, code] as const),
  ];
}
