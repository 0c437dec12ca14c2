// What becomes of the fields of a text that go into cells: read as typed, kept as texts, or read as dates in an order
// that isn't the region's, and as numbers with other signs.
import { punctuationOf } from '#formats/locale/punctuation.ts';
import { parseDatetime } from '#formats/typed/date-and-time.ts';
import { setInput, setValue } from '#xlsx/edit/cells/enter.ts';
import { formatCell } from '#xlsx/edit/cells/looks/format.ts';
import type { WorkbookEditor } from '#xlsx/edit/workbook-editor.ts';
import { parseCellInput } from '#xlsx/entry/parse-cell-input.ts';
import type { CellValue } from '#xlsx/model/cell.ts';
import type { SheetRef } from '#xlsx/model/sheet.ts';

export const dateOrders = ['MDY', 'DMY', 'YMD', 'MYD', 'DYM', 'YDM'] as const;
export type DateOrder = (typeof dateOrders)[number];

/** What becomes of a field: read as if typed, kept as text, left out, or a date in that order. */
export type FieldFormat = 'general' | 'text' | 'skip' | DateOrder;

export type EnteredFormat = Exclude<FieldFormat, 'skip'>;

export interface NumberSigns {
  /** The signs of the text where they aren't those of the region; they differ. */
  readonly separators?: { readonly decimal: string; readonly thousands: string };
  /** "5-" is -5. */
  readonly trailingMinus: boolean;
}

export const usualSigns: NumberSigns = { trailingMinus: true };

/** Call it within a step. A field is never a formula: only what somebody types is. */
export function enterField(
  editor: WorkbookEditor,
  ref: SheetRef,
  row: number,
  column: number,
  field: string,
  format: EnteredFormat = 'general',
  signs: NumberSigns = usualSigns,
): void {
  const { number, typed, numberFormat } = readField(editor, field, format, signs);
  if (numberFormat !== undefined) formatCell(editor, ref, row, column, { numberFormat });
  if (number === undefined) setInput(editor, ref, row, column, typed);
  else setValue(editor, ref, row, column, number, 'n');
}

/** What a cell holds once the field is entered. */
export function fieldValue(
  editor: WorkbookEditor,
  field: string,
  format: EnteredFormat,
  signs: NumberSigns,
): CellValue {
  const { number, typed } = readField(editor, field, format, signs);
  if (number !== undefined || format === 'text') return number ?? (field || null);
  const { locale, formulaLanguage } = editor.options;
  const input = parseCellInput(typed, editor.book.date1904, locale, formulaLanguage);
  return input.kind === 'value' ? input.value : null;
}

/** A number that is known already, or else what would be typed; and the format that the cell gets. */
interface ReadField {
  readonly number?: number;
  readonly typed: string;
  readonly numberFormat?: string;
}

function readField(
  { book, options }: WorkbookEditor,
  field: string,
  format: EnteredFormat,
  signs: NumberSigns,
): ReadField {
  if (format === 'text') return { typed: field, numberFormat: '@' };
  const asText = { typed: field && `'${field}` };
  if (format !== 'general') {
    const { date, time } = timeBehind(field);
    const day = dateIn(date, format);
    if (day === 'none') return asText;
    if (day !== undefined) {
      const number = day - (book.date1904 ? 1462 : 0) + (time ?? 0);
      return { number, typed: field, numberFormat: time === undefined ? 'm/d/yyyy' : 'm/d/yyyy h:mm' };
    }
  }
  const number = advancedNumber(field, signs, options.locale);
  if (typeof number === 'number') return { number, typed: field };
  return number === null || /^[=+@']/.test(field) ? asText : { typed: number ?? field };
}

/** A date, and the share of the day that has passed where a time stands behind it. */
function timeBehind(field: string): { readonly date: string; readonly time?: number } {
  const [, date, clock] = /^\s*(\S+)[ T]+(\d{1,2}:\d\d[^Z]*)Z?\s*$/i.exec(field) ?? [];
  const time = clock === undefined ? undefined : parseDatetime(clock.replace(',', '.'), 1900)?.value;
  return date === undefined || time === undefined || time >= 1 ? { date: field } : { date, time };
}

/** Of two digits, one near today; 0068 is no short form of 1968. */
function yearOf(written: string): number {
  const year = Number(written);
  if (written.length > 2) return year;
  return year < 30 ? 2000 + year : 1900 + year;
}

/** The serial number of a date; "none" for what is written like one but isn't, nothing for all else. */
function dateIn(field: string, order: DateOrder): number | 'none' | undefined {
  const text = field.trim();
  const parted = /^(\d{1,4})[./\- ](\d{1,2})[./\- ](\d{1,4})$/.exec(text)?.slice(1);
  const parts = parted ?? partsOfDigits(text, order);
  if (!parts) return undefined;
  const written = (part: 'Y' | 'M' | 'D') => parts[order.indexOf(part)]!;
  const [month, day] = [Number(written('M')), Number(written('D'))];
  const year = yearOf(written('Y'));
  const date = new Date(Date.UTC(year, month - 1, day));
  const isDate =
    date.getUTCFullYear() === year && date.getUTCMonth() === month - 1 && date.getUTCDate() === day;
  return isDate && year >= 1900 ? date.getTime() / 86_400_000 + 25_569 : 'none';
}

/** 20240131 and 240131 are dates too. */
function partsOfDigits(text: string, order: DateOrder): readonly string[] | undefined {
  if (!/^(?:\d{6}|\d{8})$/.test(text)) return undefined;
  let at = 0;
  return [...order].map(part => {
    const length = part === 'Y' ? text.length - 4 : 2;
    at += length;
    return text.slice(at - length, at);
  });
}

const escaped = (sign: string) => sign.replace(/[\\^$.*+?()[\]{}|]/g, '\\$&');

/**
 * A number for a field in other signs; null for one that is to stay a text, since its signs would mislead; a text to be
 * entered in its place; nothing for one that is read as usual.
 */
function advancedNumber(
  field: string,
  { separators, trailingMinus }: NumberSigns,
  locale?: string,
): number | null | string | undefined {
  const trimmed = field.trim();
  const isMarked = trailingMinus && /\d/.test(trimmed) && /^[^-]*-$/.test(trimmed);
  const text = isMarked ? trimmed.slice(0, -1).trimEnd() : trimmed;
  const isSigned = /^[+-]/.test(text);
  const isNumber = (entry: string) => {
    const read = parseCellInput(entry, false, locale);
    return read.kind === 'value' && read.valueType === 'n';
  };
  if (separators) {
    const [decimal, thousands] = [escaped(separators.decimal), escaped(separators.thousands)];
    const whole = thousands ? `(?:\\d{1,3}(?:${thousands}\\d{3})+|\\d+)` : '\\d+';
    const form = new RegExp(`^[+-]?(?:${whole}(?:${decimal}\\d*)?|${decimal}\\d+)(?:[eE][+-]?\\d+)?$`);
    if (form.test(text) && !(isMarked && isSigned)) {
      const plain = text.replaceAll(separators.thousands || '\0', '').replace(separators.decimal, '.');
      return isMarked ? -Number(plain) : Number(plain);
    }
    // Money, percents, and what is owed in brackets are entered in the region's signs.
    const [, before, digits = '', behind] = /^(\D*)(\d(?:.*\d)?)(\D*)$/s.exec(text) ?? [];
    if (form.test(digits)) {
      const plain = digits.replaceAll(separators.thousands || '\0', '');
      const regional = plain.replace(separators.decimal, punctuationOf(locale ?? 'en-US').decimal);
      const entry = `${isMarked ? '-' : ''}${before}${regional}${behind}`;
      if (isNumber(entry)) return entry;
    }
    const looksLikeDate = /^\d{1,4}([.])\d{1,2}\1\d{1,4}$/.test(text);
    if (/^[\d.,' ]*\d[\d.,' ]*$/.test(text) && !looksLikeDate) return null;
  }
  if (!isMarked || isSigned) return undefined;
  const entry = `-${text}`;
  return isNumber(entry) ? entry : undefined;
}
