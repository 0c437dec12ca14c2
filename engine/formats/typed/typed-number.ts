// The number that a typed text stands for. Formulas turn text into numbers by the same rules.
import type { DateSystem } from '#formats/dates/serials.ts';
import { plainPunctuation, punctuationOf } from '#formats/locale/punctuation.ts';
import { parseDatetime } from './date-and-time.ts';
import { parseFraction, parsePlain, type TypedNumber } from './plain-number.ts';

/** A number, fraction, date or time as typed, with the format that it implies; nothing for any other text. */
export function parseNumeric(
  text: string,
  system: DateSystem = 1900,
  locale?: string,
): TypedNumber | undefined {
  const trimmed = text.trim();
  if (trimmed === '') return undefined;
  if (trimmed.length > 1 && trimmed.startsWith('(') && trimmed.endsWith(')')) {
    const inside = parseNumeric(trimmed.slice(1, -1), system, locale);
    return inside && { ...inside, value: -inside.value };
  }
  // Most texts are no numbers at all, and all that are hold a digit.
  if (!/\d/.test(trimmed)) return undefined;
  const plain = parsePlain(trimmed, locale === undefined ? plainPunctuation : punctuationOf(locale));
  if (plain) return plain;
  const fraction = parseFraction(trimmed);
  if (fraction !== undefined) return { value: fraction, format: '# ?/?' };
  return parseDatetime(trimmed, system, locale);
}
