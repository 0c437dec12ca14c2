// What a field of a text file means. A field becomes a number or date only where a format shows it again exactly as it
// stood, so that saving the text changes nothing that nobody edited: codes such as 007 or MAR1 stay texts.
import { formatNumberValueWithFill } from '#formats/number-format/display-text.ts';
import { withoutMarks } from '#formats/number-format/marks.ts';
import { parseNumeric } from '#formats/typed/typed-number.ts';

export interface TypedField {
  readonly value: number | boolean;
  readonly numberFormat: string;
}

const isoDates = ['yyyy-mm-dd', 'yyyy-mm-dd hh:mm', 'yyyy-mm-dd hh:mm:ss', 'yyyy-mm-dd"T"hh:mm:ss'];
const mostDigits = 15;

/** Nothing for a text. */
export function typedField(text: string, locale: string): TypedField | undefined {
  if (text === 'TRUE' || text === 'FALSE') return { value: text === 'TRUE', numberFormat: 'General' };
  if (!/\d/.test(text) || text.length > 40) return undefined;
  const read = parseNumeric(text, 1900, locale);
  if (!read) return undefined;
  const { value } = read;
  if (text.replace(/\D/g, '').replace(/^0+/, '').length > mostDigits) return undefined;
  const candidates = [read.format ?? 'General', ...ownFormats(text)];
  const shows = (code: string) => withoutMarks(formatNumberValueWithFill(value, code, { locale })) === text;
  const numberFormat = candidates.find(shows);
  if (numberFormat !== undefined) return { value, numberFormat };
  // Powers of ten are written in many ways; the format keeps all digits.
  const power = /^-?\d(?:[.,](\d+))?e[+-]?\d+$/i.exec(text);
  const isPower = power && (power[1] !== undefined || /e[+-]/i.test(text));
  return isPower ? { value, numberFormat: `0${decimals(power[1])}E+00` } : undefined;
}

const decimals = (digits = '') => (digits ? `.${'0'.repeat(digits.length)}` : '');

function ownFormats(text: string): readonly string[] {
  if (/^\d{4}-\d\d-\d\d/.test(text)) return isoDates;
  const plain = /^-?\d+(?:[.,](\d+))?$/.exec(text);
  return plain ? [`0${decimals(plain[1])}`] : [];
}
