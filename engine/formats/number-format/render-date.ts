// Dates and times by a section's parts.
import { type DateSystem, type DateTimeParts, datetimeFromSerial } from '#formats/dates/serials.ts';
import { dateNames } from '#formats/locale/date-names.ts';
import { literalText } from './render-number.ts';
import type { FormatToken } from './tokens.ts';

export interface DateLook {
  readonly system: DateSystem;
  /** The language of month and day names. */
  readonly language: string;
  /** Replaces "/" and ":" between the parts. */
  readonly dateSeparator?: string;
  readonly timeSeparator?: string;
  readonly decimal: string;
}

type DateToken = Extract<FormatToken, { type: 'date' }>;

/** Whether the section only counts time on, so that it can show negative and very long times. */
export function isElapsed(tokens: readonly FormatToken[]): boolean {
  return tokens.some(token => token.type === 'date' && token.part.startsWith('elapsed'));
}

/** Whether the section shows a day of the calendar. */
export function showsCalendar(tokens: readonly FormatToken[]): boolean {
  const parts = ['year', 'buddhistYear', 'era', 'month', 'day'];
  return tokens.some(token => token.type === 'date' && parts.includes(token.part));
}

/** The text of a serial that isn't negative; nothing for one that the section can't show. */
export function renderDate(
  tokens: readonly FormatToken[],
  serial: number,
  look: DateLook,
): string | undefined {
  const places = secondPlaces(tokens);
  const shown = places === undefined ? serial : roundedTo(serial, places);
  const day = isElapsed(tokens) || !showsCalendar(tokens) ? shown % 1 : shown;
  const parts = datetimeFromSerial(look.system, day);
  if (!parts) return undefined;
  const twelveHours = tokens.some(token => token.type === 'date' && token.part === 'half');
  // Moments keep the point that ISO 8601 and all logs write; times alone follow the region.
  const point = showsCalendar(tokens) ? '.' : look.decimal;
  let text = '';
  let seconds = false;
  for (let at = 0; at < tokens.length; at++) {
    const token = tokens[at];
    if (token.type === 'point' && seconds && isZero(tokens[at + 1])) {
      let count = 0;
      while (isZero(tokens[at + 1])) {
        count++;
        at++;
      }
      // The time was rounded to these places, so only the noise of the fraction is left to round.
      const fraction = Math.round(((shown * 86_400) % 1) * 10 ** count) % 10 ** count;
      text += `${point}${String(fraction).padStart(count, '0')}`;
      continue;
    }
    if (token.type !== 'date') {
      text += between(token, look);
      continue;
    }
    seconds = token.part === 'second' || token.part === 'elapsedSecond';
    text += datePart(token, parts, shown, twelveHours, look.language);
  }
  return text;
}

function isZero(token: FormatToken | undefined): boolean {
  return token?.type === 'digit' && token.text === '0';
}

const timeParts: readonly string[] = ['hour', 'minute', 'elapsedHour', 'elapsedMinute'];

/** The decimal places to which seconds are rounded, also unseen ones; nothing when no time is shown. */
function secondPlaces(tokens: readonly FormatToken[]): number | undefined {
  const at = tokens.findLastIndex(
    token => token.type === 'date' && (token.part === 'second' || token.part === 'elapsedSecond'),
  );
  if (at < 0)
    return tokens.some(each => each.type === 'date' && timeParts.includes(each.part)) ? 0 : undefined;
  let places = 0;
  if (tokens[at + 1]?.type === 'point') while (isZero(tokens[at + 2 + places])) places++;
  return places;
}

function roundedTo(serial: number, places: number): number {
  const units = 86_400 * 10 ** Math.min(places, 3);
  return Math.round(serial * units) / units;
}

function between(token: FormatToken, { dateSeparator, timeSeparator }: DateLook): string {
  if (token.type === 'slash') return dateSeparator ?? '/';
  if (token.type === 'colon') return timeSeparator ?? ':';
  return token.type === 'comma' ? ',' : literalText(token);
}

function datePart(
  { part, width, text }: DateToken,
  parts: DateTimeParts,
  serial: number,
  twelveHours: boolean,
  language: string,
): string {
  const padded = (value: number) => String(value).padStart(Math.min(width, 2), '0');
  const counted = (unitsPerDay: number) =>
    String(Math.floor(serial * unitsPerDay + 1e-6)).padStart(width, '0');
  switch (part) {
    case 'year':
      if (text[0].toLowerCase() === 'e') return String(parts.year);
      return width <= 2 ? String(parts.year % 100).padStart(2, '0') : String(parts.year);
    case 'buddhistYear':
      return width <= 2 ? String((parts.year + 543) % 100).padStart(2, '0') : String(parts.year + 543);
    case 'era':
      return '';
    case 'month': {
      if (width <= 2) return padded(parts.month);
      const names = dateNames(language);
      if (width === 3) return names.shortMonths[parts.month - 1];
      const name = names.months[parts.month - 1];
      return width === 5 ? name.slice(0, 1) : name;
    }
    case 'day': {
      if (width <= 2) return padded(parts.day);
      const names = dateNames(language);
      return (width === 3 ? names.shortDays : names.days)[parts.weekday];
    }
    case 'hour':
      return padded(twelveHours ? parts.hour % 12 || 12 : parts.hour);
    case 'minute':
      return padded(parts.minute);
    case 'second':
      return padded(parts.second);
    case 'half': {
      const half = text.split('/')[parts.hour < 12 ? 0 : 1];
      // The long form is in capitals however it is written, the short one as it is.
      return half.length === 2 ? half.toUpperCase() : half;
    }
    case 'elapsedHour':
      return counted(24);
    case 'elapsedMinute':
      return counted(1440);
    case 'elapsedSecond':
      return counted(86_400);
  }
}
