// The text that a value shows by its number format: in cells, chart labels and fields.
import { builtInDateCode } from '#formats/locale/regional-dates.ts';
import { formatNumber, type NumberLook, textSection, unshowable } from './format-number.ts';
import { parseFormat } from './parse.ts';
import type { FormatToken } from './tokens.ts';

export interface DisplayOptions {
  readonly date1904?: boolean;
  /** The language of the punctuation, as a BCP 47 tag; en-US without one. */
  readonly locale?: string;
  /** The id of the format when it is a built-in one: these follow the region. */
  readonly builtinNumberFormat?: number;
  /** The region whose own form the built-in dates take. */
  readonly builtinDateLocale?: string;
  readonly dateSeparator?: string;
  readonly timeSeparator?: string;
}

/**
 * The text of a value by a format's code, with the marks of `marks.ts` in it: `withoutMarks` takes them out. It never
 * fails: a date that can't be shown gives "########".
 */
export function formatNumberValueWithFill(
  value: number | string | boolean | null,
  code: string,
  options: DisplayOptions = {},
): string {
  if (value === null) return '';
  if (typeof value === 'boolean') return value ? 'TRUE' : 'FALSE';
  if (typeof value === 'string') return shownText(value, code);
  const look: NumberLook = { ...options, system: options.date1904 ? 1904 : 1900 };
  return formatNumber(parseFormat(regionalCode(code, options)), value, look) ?? unshowable;
}

function regionalCode(code: string, options: DisplayOptions): string {
  const { builtinNumberFormat: id, builtinDateLocale: region } = options;
  return (region !== undefined && builtInDateCode(id, region)) || code;
}

/** Spaces at the ends of a text section only keep the text off the cell's edges, so they aren't part of it. */
function shownText(value: string, code: string): string {
  if (code === 'General') return value;
  const section = parseFormat(code).textSection;
  if (!section) return value;
  const isSpacer = (token: FormatToken) => token.type === 'spacer';
  const first = section.tokens.findIndex(token => !isSpacer(token));
  const last = section.tokens.findLastIndex(token => !isSpacer(token));
  return textSection({ ...section, tokens: section.tokens.slice(first, last + 1) }, value);
}
