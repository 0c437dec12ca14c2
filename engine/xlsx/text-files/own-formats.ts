// Formats that may show a number, date or time as a text file writes it. Whoever asks for them looks whether they do.
import type { RegionalDate } from '#formats/locale/regional-dates.ts';

/** With parts of a second to the thousandth, such as measuring instruments write. */
const isoTimes = ['', '.0', '.00', '.000'].flatMap(parts =>
  [' ', '"T"'].map(between => `yyyy-mm-dd${between}hh:mm:ss${parts}`),
);
const isoDates = ['yyyy-mm-dd', 'yyyy-mm-dd hh:mm', ...isoTimes];
export const isoDate = /^\d{4}-\d\d-\d\d/;

export const decimals = (digits = '') => (digits ? `.${'0'.repeat(digits.length)}` : '');

/** Every sign stands for itself. */
const literal = (text: string) => text.replace(/[^%]/gu, '\\$&');

export function ownFormats(text: string, region: RegionalDate): readonly string[] {
  if (isoDate.test(text)) return isoDates;
  for (const form of [amount, power, fraction, time, dateInNumbers, namedDate]) {
    const codes = form(text, region);
    if (codes.length > 0) return codes;
  }
  return [];
}

/** A number with its money or percent, as books write it: "1234,50 €", ".5", and "(12.00)" for what is owed. */
function amount(text: string): readonly string[] {
  const inside = /^\((.+)\)$/.exec(text)?.[1];
  const found = /^-?(\D*?)(\d*|\d{1,3}(?:[.,’'\s]\d{3})+)(?:[.,](\d+))?(\D*)$/.exec(inside ?? text);
  if (!found) return [];
  const [, before, whole, places, behind] = found;
  const digits = /\D/.test(whole) ? '#,##0' : whole ? '0' : '#';
  const code = literal(before) + digits + decimals(places) + literal(behind);
  return [inside === undefined ? code : `${code};(${code})`];
}

/** "1.5E-7", with as many digits behind the E. */
function power(text: string): readonly string[] {
  const found = /^-?\d(?:[.,](\d+))?E[+-](\d+)$/.exec(text);
  return found ? [`0${decimals(found[1])}E+${'0'.repeat(found[2].length)}`] : [];
}

/** "1 5/16" */
function fraction(text: string): readonly string[] {
  const found = /^-?\d+ (\d+)\/(\d+)$/.exec(text);
  return found ? [`# ${'?'.repeat(found[1].length)}/${'?'.repeat(found[2].length)}`] : [];
}

const clock = String.raw`(\d+):\d\d(:\d\d)?( [AP]M)?`;

const clockCode = (hours: string, seconds: string | undefined, half: string | undefined) =>
  `${'h'.repeat(Math.min(hours.length, 2))}:mm${seconds ? ':ss' : ''}${half ? '\\ AM/PM' : ''}`;

const timeAlone = new RegExp(`^${clock}$`);

/** "09:30", "36:15" hours, and minutes with parts of a second. */
function time(text: string): readonly string[] {
  const lap = /^(\d\d?):\d\d[.,](\d+)$/.exec(text);
  if (lap) return [`${'m'.repeat(lap[1].length)}:ss${decimals(lap[2])}`];
  const found = timeAlone.exec(text);
  if (!found) return [];
  const [, hours, seconds, half] = found;
  return [clockCode(hours, seconds, half), `[h]:mm${seconds ? ':ss' : ''}`];
}

const numbers = new RegExp(String.raw`^(\d+)([./-])(\d+)\2(\d+)(?: ${clock})?$`);

/** A date in the region's order or from the year on, with as many digits as the text gives each part, and maybe a time. */
function dateInNumbers(text: string, { order, separator }: RegionalDate): readonly string[] {
  const found = numbers.exec(text);
  if (!found || found[2] !== separator[0]) return [];
  const [, first, mark, second, third, hours, seconds, half] = found;
  const letters = first.length > 2 ? 'ymd' : order;
  const parts = [first, second, third].map(({ length }, at) => letters[at].repeat(length));
  const behind = hours === undefined ? '' : `\\ ${clockCode(hours, seconds, half)}`;
  return [parts.join(mark === '/' ? mark : `\\${mark}`) + behind];
}

const dayFirst = new RegExp(String.raw`^(\d\d?)(\P{L}+)(\p{L}+\.?)(\P{L}+?)(\d\d|\d{4})(?: ${clock})?$`, 'u');
const monthFirst = new RegExp(String.raw`^(\p{L}+\.?)( )(\d\d?)(\D+)(\d{4})(?: ${clock})?$`, 'u');

/** "05-Jan-2024" or "January 5, 2024", in the region's language or in English. */
function namedDate(text: string): readonly string[] {
  const found = dayFirst.exec(text) ?? monthFirst.exec(text);
  if (!found) return [];
  const [, first, gap, second, nextGap, year, hours, seconds, half] = found;
  const behind = hours === undefined ? '' : `\\ ${clockCode(hours, seconds, half)}`;
  return ['mmm', 'mmmm'].flatMap(month => {
    const part = (each: string) => (/\d/.test(each) ? 'd'.repeat(each.length) : month);
    const code = `${part(first)}${literal(gap)}${part(second)}${literal(nextGap)}${'y'.repeat(year.length)}${behind}`;
    return [code, `[$-409]${code}`];
  });
}
