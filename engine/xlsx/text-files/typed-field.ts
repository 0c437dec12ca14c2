// What a field of a text file means. A field becomes a number or date only where a format shows it again exactly as it
// stood, so that saving the text changes nothing that nobody edited: codes such as 007 or MAR1 stay texts.
import { builtInFormatId } from '#formats/locale/built-in-formats.ts';
import { regionalDate } from '#formats/locale/regional-dates.ts';
import { formatNumberValueWithFill } from '#formats/number-format/display-text.ts';
import { withoutMarks } from '#formats/number-format/marks.ts';
import { parseNumeric } from '#formats/typed/typed-number.ts';
import { decimals, isoDate, ownFormats } from './own-formats.ts';

export interface TypedField {
  readonly value: number | boolean;
  readonly numberFormat: string;
}

const mostDigits = 15;

/** What a text has between thousands, where that is a kind of blank. */
export const blankOf = (text: string): string | undefined => /\d([ \u00A0\u202F])\d{3}(?!\d)/.exec(text)?.[1];

/** A shown number with this blank between its thousands, where the region has one. */
export const withBlank = (shown: string, blank: string | undefined): string =>
  blank ? shown.replace(/(?<=\d)[\u00A0\u202F](?=\d{3}(?!\d))/g, blank) : shown;

/** Whether the field would become a number or date if somebody typed it. */
export const looksNumeric = (text: string, locale: string): boolean =>
  text.length <= 40 && /\d/.test(text) && parseNumeric(text, 1900, locale) !== undefined;

/**
 * Nothing for a text. `blank` is what the file has between thousands (`blankOf`). `dates` is a region whose order of days
 * and months holds instead of the person's.
 */
export function typedField(
  text: string,
  locale: string,
  blank?: string,
  dates = locale,
): TypedField | undefined {
  if (text.length > 40) return undefined;
  const [, before, field, after] = /^( *)(.*?)( *)$/s.exec(text)!;
  const typed = fieldWithoutBlanks(field, locale, blank, dates);
  return typed && (before || after) ? amongBlanks(typed, before, field, after) : typed;
}

/** Many programs write "12, 7" or numbers of equal width: the format shows their blanks. */
function amongBlanks(
  { value, numberFormat }: TypedField,
  before: string,
  field: string,
  after: string,
): TypedField | undefined {
  if (typeof value === 'boolean') return undefined;
  const own = /^-?\d+(?:[.,](\d+))?$/.exec(field);
  const code = numberFormat === 'General' && own ? `0${decimals(own[1])}` : numberFormat;
  if (code === 'General' || code.includes(';')) return undefined;
  const literal = (text: string) => (text ? `"${text}"` : '');
  const written = (sign: string) => literal(before + sign) + code + literal(after);
  return { value, numberFormat: value < 0 ? `${written('')};${written('-')}` : written('') };
}

function fieldWithoutBlanks(
  text: string,
  locale: string,
  blank: string | undefined,
  dates: string,
): TypedField | undefined {
  if (text === 'TRUE' || text === 'FALSE') return { value: text === 'TRUE', numberFormat: 'General' };
  if (!/\d/.test(text)) return undefined;
  const read = parseNumeric(text.replace(/^([\d-]{10})T(?=\d)/, '$1 '), 1900, dates);
  if (!read) return undefined;
  const { value } = read;
  if (!isoDate.test(text) && text.replace(/\D/g, '').replace(/^0+/, '').length > mostDigits) return undefined;
  const look = { locale, builtinDateLocale: locale };
  const shows = (code: string) => {
    const builtinNumberFormat = builtInFormatId(code);
    const shown = withoutMarks(formatNumberValueWithFill(value, code, { ...look, builtinNumberFormat }));
    return withBlank(shown, blank) === text;
  };
  const implied = read.format ?? 'General';
  if (shows(implied)) return { value, numberFormat: implied };
  const own = ownFormats(text, regionalDate(dates));
  // Regions write some formats their own way, unless the signs between the parts are texts.
  const fixed = dates === locale ? [] : own.map(code => code.replaceAll('/', '\\/'));
  const numberFormat = [...own, ...fixed].find(shows);
  if (numberFormat !== undefined) return { value, numberFormat };
  // Powers of ten are written in many ways; the format keeps all digits.
  const power = /^-?\d(?:[.,](\d+))?e[+-]?\d+$/i.exec(text);
  const isPower = power && (power[1] !== undefined || /e[+-]/i.test(text));
  return isPower ? { value, numberFormat: `0${decimals(power[1])}E+00` } : undefined;
}
