// The number that a typed text stands for. Formulas turn text into numbers by the same rules.
import type { DateSystem } from '#formats/dates/serials.ts';
import { currencySign } from '#formats/locale/currencies.ts';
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
  const plain =
    locale === undefined
      ? parsePlain(trimmed, plainPunctuation)
      : parsePlain(trimmed, punctuationOf(locale), currencySign(locale));
  return plain ?? parseFraction(trimmed) ?? parseDatetime(trimmed, system, locale);
}
