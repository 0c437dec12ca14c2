// TEXT: a value by a format that the formula names, written as the user's region writes formats.
import { formatNumber, textSection } from '#formats/number-format/format-number.ts';
import { withoutMarks } from '#formats/number-format/marks.ts';
import { longestCode, parseFormat, splitSections } from '#formats/number-format/parse.ts';
import { englishFormatCode } from '#formats/number-format/regional-code.ts';
import type { Scalar } from '#xlsx/formula/values/arr.ts';
import { tryNumber } from '#xlsx/formula/values/coercion.ts';
import { ERR, FormulaError } from '#xlsx/formula/values/errors.ts';
import { formulaLocale } from '#xlsx/formula/values/formula-locale.ts';
import { scalar, text } from '#xlsx/functions/arguments.ts';
import { type FunctionTable, scalarFunction } from '#xlsx/functions/contract.ts';

export const textFormatFunctions: FunctionTable = {
  TEXT: {
    args: 'value, format_text',
    purpose: 'A value as text in a format',
    family: 'text',
    body: scalarFunction(args => textFunction(scalar(args, 0), text(args, 1))),
  },
};

/** The value by the code; throws the error of a code that can't show it. */
export function textFunction(value: Scalar, code: string): string {
  if (code.length > longestCode) throw ERR.value;
  const { tag, system } = formulaLocale();
  // Without a region the code is read as it stands; with one it is first translated to English.
  const format = parseFormat(tag === undefined ? code : formatOfRegion(code, tag));
  // Truth values skip the conversion and are shown as words, while an empty value counts as 0.
  const number =
    typeof value === 'string' ? textNumber(value) : typeof value === 'boolean' ? undefined : tryNumber(value);
  if (number instanceof FormulaError) throw number;
  if (number === undefined) {
    const shown = typeof value === 'boolean' ? (value ? 'TRUE' : 'FALSE') : String(value);
    // Text goes through the format's section for text if there is one: "<"@">" makes <abc> of abc.
    // Otherwise it stays unchanged.
    return format.textSection ? withoutMarks(textSection(format.textSection, shown)) : shown;
  }
  // An empty code shows no digits, but the minus of a negative number remains.
  if (code.trim() === '') return number < 0 ? '-' : '';
  const formatted = formatNumber(format, number, { system, locale: tag });
  // No result means that the format can't show the number, such as a date code with -1.
  if (formatted === undefined) throw ERR.value;
  return withoutMarks(formatted);
}

/** German formulas don't know the English word. */
function formatOfRegion(code: string, tag: string): string {
  const isGeneral = (section: string) => section.trim().toLowerCase() === 'general';
  // The word is looked for in each section, so it is refused behind a semicolon too.
  if (/^de\b/i.test(tag) && splitSections(code).some(isGeneral)) throw ERR.value;
  return englishFormatCode(code, tag, /^de\b/i.test(tag));
}

/** The number of a text: as typed, and times may count more than 59 minutes or seconds. Nothing for other text. */
function textNumber(value: string): number | undefined {
  const trimmed = value.trim();
  // Anything but digits, colons and points with at least one colon takes the usual conversion. Its
  // failure just means that the value is text, so no error is passed on.
  if (!/^[\d:.]+$/.test(trimmed) || !trimmed.includes(':')) {
    const number = tryNumber(value);
    return number instanceof FormulaError ? undefined : number;
  }
  const parts = trimmed.split(':');
  // Just the last part may have decimals, and the others must be plain digits, so an empty part
  // fails.
  const whole = parts.slice(0, -1).every(part => /^\d+$/.test(part));
  if (parts.length > 3 || !whole || !/^\d+(?:\.\d*)?$/.test(parts.at(-1)!)) return undefined;
  const numbers = parts.map(Number);
  if (numbers.some(part => part >= 10_000)) return undefined;
  // Two parts with a point in the last are minutes and seconds: 1:5.5 is 65.5 seconds. Without a
  // point they are hours and minutes.
  const inSeconds = parts.length === 2 && parts[1].includes('.');
  // The 0 behind stands for the seconds of a time with two parts; with three parts it is a fourth
  // value that nobody reads.
  const [hours, minutes, seconds] = inSeconds ? [0, ...numbers] : [...numbers, 0];
  // Where seconds are given, the minutes must stay below 60; just the last part may go over.
  if ((inSeconds || parts.length === 3) && minutes >= 60) return undefined;
  // An overlong last part needs fewer than 24 hours: 23:70 is 87000 seconds, a little over one
  // day, but 25:70 is no time.
  if (numbers.at(-1)! >= 60 && hours >= 24) return undefined;
  return (hours * 3600 + minutes * 60 + seconds) / 86_400;
}
