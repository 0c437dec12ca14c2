// The values of a document's own properties: as files hold them, and as people of a region read and write them.
import { datetimeFromSerial } from '#formats/dates/serials.ts';
import { punctuationOf } from '#formats/locale/punctuation.ts';
import { isDateFormat } from '#formats/number-format/format-number.ts';
import { parseNumeric } from '#formats/typed/typed-number.ts';
import { UserFacingError } from '#types/errors.ts';
import { tr } from '#types/tr.ts';

/**
 * Of the other kinds, only `bool` and `filetime` are converted; the rest keep their text as typed,
 * outer blanks included.
 */
const numbers = /^(?:r[48]|u?i[1248]|u?int|decimal)$/;

export function shownProperty(kind: string, value: string, region: string): string {
  if (kind === 'bool') return /^(?:true|1)$/.test(value) ? tr('Yes') : tr('No');
  // Stored numbers have a decimal point and no grouping, so one replacement is enough: `1234.5`
  // shows as `1234,5` in `de-DE`.
  if (numbers.test(kind)) return value.replace('.', punctuationOf(region).decimal);
  if (kind !== 'filetime' || !/T00:00:00Z$/.test(value)) return value;
  // Without UTC, midnight would show as the day before in zones west of it.
  return new Date(value).toLocaleDateString(region, { timeZone: 'UTC' });
}

/** Throws a `UserFacingError` for a text that is no such value. */
export function storedProperty(kind: string, text: string, region: string): string {
  const typed = text.trim();
  if (kind === 'bool') {
    // No stands at 0 and Yes at 1, so the index is also the value.
    const found = [tr('No'), tr('Yes')].findIndex(word => word.toLowerCase() === typed.toLowerCase());
    if (found < 0) throw new UserFacingError(tr('Type Yes or No instead of “{text}”.', { text }));
    return String(found === 1);
  }
  const isDate = kind === 'filetime';
  if (!isDate && !numbers.test(kind)) return text;
  const found = parseNumeric(typed, 1900, region);
  // Dates parse to serial numbers as well, so only the format found tells `5` from `1/31/2026`.
  if (!found || isDateFormat(found.format ?? '') !== isDate)
    throw new UserFacingError(
      isDate ? tr('“{text}” is no date.', { text }) : tr('“{text}” is no number.', { text }),
    );
  if (!isDate) return String(/^u?i/.test(kind) ? Math.round(found.value) : found.value);
  // A typed time of day is dropped. `Date.UTC` counts months from 0, hence `month - 1`.
  const { year, month, day } = datetimeFromSerial(1900, found.value)!;
  return `${new Date(Date.UTC(year, month - 1, day)).toISOString().slice(0, 19)}Z`;
}
