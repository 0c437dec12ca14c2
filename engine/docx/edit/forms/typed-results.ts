// What a text field of an older form makes of what was typed, when it is left.
import { fieldDatePicture } from '#docx/edit/references/fields/date-language.ts';
import { formatDateTime } from '#docx/edit/references/fields/date-picture.ts';
import { numberText } from '#docx/read/fields/values/formula.ts';
import { typedDate, typedNumber } from '#docx/read/fields/values/typed-values.ts';
import { UserFacingError } from '#types/errors.ts';
import { tr } from '#types/tr.ts';
import { type FormTextType, isEmptyResult } from './form-fields.ts';

export interface TypedResult {
  readonly text: string;
  readonly type: FormTextType;
  readonly format: string;
}

/** Of the document that holds the field. */
export interface TypedIn {
  readonly language?: string;
  /** The sign before a fraction. */
  readonly decimal?: string;
}

const cases: Readonly<Record<string, (text: string) => string>> = {
  uppercase: text => text.toUpperCase(),
  lowercase: text => text.toLowerCase(),
  'first capital': text => text.replace(/^./su, letter => letter.toUpperCase()),
  'title case': text =>
    text.replace(/(^|\s)(\S)/gu, (_, blank: string, letter: string) => blank + letter.toUpperCase()),
};

/** Fails with what to do where a number or date is asked for and something else stands there. */
export function settledText(
  { text, type, format }: TypedResult,
  now: Date,
  { language = '', decimal }: TypedIn = {},
): string {
  if (type === 'currentDate') return formatDateTime(now, format || 'M/d/yyyy', language);
  if (type === 'currentTime') return formatDateTime(now, format || 'h:mm am/pm', language);
  if (isEmptyResult(text) || type === 'calculated') return text;
  if (type === 'number') {
    const value = typedNumber(text, decimal);
    if (value === undefined) throw new UserFacingError(tr('A number is required.'));
    return format ? numberText(value, format, decimal) : text;
  }
  if (type === 'date') {
    // Without a format of its own, a field reads dates as its language writes them.
    const date = typedDate(text, format || (language && fieldDatePicture('date', language)), language);
    if (!date) throw new UserFacingError(tr('A valid date is required.'));
    return format ? formatDateTime(date, format, language) : text;
  }
  return cases[format.toLowerCase()]?.(text) ?? text;
}
