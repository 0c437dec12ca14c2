// A number as its format shows it.
import { type DateSystem, maxSerial } from '#formats/dates/serials.ts';
import { languageTag } from '#formats/locale/language-ids.ts';
import { type Punctuation, punctuationOf } from '#formats/locale/punctuation.ts';
import { regionalDate } from '#formats/locale/regional-dates.ts';
import { generalText } from './general-text.ts';
import { type FormatSection, type ParsedFormat, parseFormat } from './parse.ts';
import { isElapsed, renderDate, showsCalendar } from './render-date.ts';
import { fractionLayout, renderFraction } from './render-fraction.ts';
import { literalText, type Rendered, renderNumber } from './render-number.ts';
import type { Condition } from './tokens.ts';

export interface NumberLook {
  readonly system: DateSystem;
  /** The language of punctuation and names; en-US without one. */
  readonly locale?: string;
  readonly dateSeparator?: string;
  readonly timeSeparator?: string;
}

/** What a date that can't be shown looks like, however wide its cell is. */
export const unshowable = '########';

export interface ChosenSection {
  readonly section: FormatSection;
  /** The section tells by itself that the number is negative. */
  readonly withoutSign: boolean;
}

function holds({ operator, value }: Condition, number: number): boolean {
  switch (operator) {
    case '<':
      return number < value;
    case '<=':
      return number <= value;
    case '>':
      return number > value;
    case '>=':
      return number >= value;
    case '=':
      return number === value;
    default:
      return number !== value;
  }
}

const takesOnlyNegative = ({ operator, value }: Condition) =>
  operator === '<' ? value <= 0 : (operator === '<=' || operator === '=') && value < 0;

const takesAllPositive = ({ operator, value }: Condition) => /^(?:>=?|<>)$/.test(operator) && value <= 0;

/** The section that formats the number; nothing stands for General. */
export function chooseSection(format: ParsedFormat, value: number): ChosenSection | undefined {
  const { sections, numberSections: count } = format;
  const pick = (index: number, withoutSign: boolean) =>
    index < count ? { section: sections[index], withoutSign } : undefined;
  if (count === 0) {
    return format.textSection ? { section: format.textSection, withoutSign: false } : undefined;
  }
  const first = sections[0].condition;
  const second = count > 1 ? sections[1].condition : undefined;
  if (first || second) {
    // The sign is only left out where all numbers of the section have it.
    const isNegative = (own: Condition | undefined, ...before: readonly (Condition | undefined)[]) =>
      count > 1 &&
      ((own !== undefined && takesOnlyNegative(own)) || before.some(each => each && takesAllPositive(each)));
    if (first && holds(first, value)) return pick(0, isNegative(first));
    if (second && holds(second, value)) return pick(1, isNegative(second, first));
    if (first && second) return pick(2, isNegative(undefined, first, second));
    return first ? pick(1, isNegative(undefined, first)) : pick(0, isNegative(undefined, second));
  }
  if (value < 0 && count > 1) return pick(1, true);
  return pick(value === 0 && count > 2 ? 2 : 0, false);
}

/**
 * The text of a number, with marks for fills and for blanks as wide as digits. Nothing when the format can't show it:
 * a negative date, or one past the last day.
 */
export function formatNumber(format: ParsedFormat, value: number, look: NumberLook): string | undefined {
  const punctuation = punctuationOf(look.locale ?? 'en-US');
  const chosen = format.general ? undefined : chooseSection(format, value);
  if (!chosen) return localized(generalText(value), punctuation);
  const { section, withoutSign } = chosen;
  if (section.kind === 'text') return textSection(section, localized(generalText(value), punctuation));
  const rendered = renderSection(section, value, look, punctuation);
  if (!rendered) return undefined;
  return value < 0 && !withoutSign && !rendered.zero ? `-${rendered.text}` : rendered.text;
}

function renderSection(
  section: FormatSection,
  value: number,
  look: NumberLook,
  punctuation: Punctuation,
): Rendered | undefined {
  const size = Math.abs(value);
  if (section.kind === 'general') {
    const general = localized(generalText(size), punctuation);
    const text = section.tokens
      .map(token => (token.type === 'general' ? general : literalText(token)))
      .join('');
    return { text, zero: value === 0 };
  }
  if (section.kind === 'number') {
    const fraction = fractionLayout(section.tokens);
    return fraction
      ? renderFraction(section.tokens, fraction, size)
      : renderNumber(section.tokens, size, punctuation);
  }
  return renderDateSection(section, value, look, punctuation);
}

function renderDateSection(
  section: FormatSection,
  value: number,
  look: NumberLook,
  { decimal }: Punctuation,
): Rendered | undefined {
  const { system } = look;
  const elapsed = isElapsed(section.tokens) && !showsCalendar(section.tokens);
  if (value < 0 && !elapsed && system === 1900) return undefined;
  const size = Math.abs(value);
  if (showsCalendar(section.tokens) && size >= maxSerial(system) + 1) return undefined;
  const { tokens, language } = systemForm(section, look);
  const text = renderDate(tokens, size, { ...look, language, decimal });
  return text === undefined ? undefined : { text, zero: false };
}

const systemDate = /^(?:f800|x-sysdate)$/i;
const systemTime = /^(?:f400|x-systime)$/i;

/** A section may ask for the date or time as the system shows it, or for another language. */
function systemForm(section: FormatSection, look: NumberLook) {
  const locale = look.locale ?? 'en-US';
  const { tokens, language } = section;
  if (language === undefined) return { tokens, language: locale };
  if (systemDate.test(language)) {
    return { tokens: parseFormat(regionalDate(locale).long).sections[0].tokens, language: locale };
  }
  if (systemTime.test(language)) {
    return { tokens: parseFormat(regionalDate(locale).time).sections[0].tokens, language: locale };
  }
  return { tokens, language: languageTag(language) ?? locale };
}

/** A text through the section that is made for it. */
export function textSection(section: FormatSection, text: string): string {
  return section.tokens
    .map(token => (token.type === 'text' || token.type === 'general' ? text : literalText(token)))
    .join('');
}

function localized(text: string, { decimal }: Punctuation): string {
  return decimal === '.' ? text : text.replace('.', decimal);
}

/** Whether the code shows a date or a time in its first section. */
export function isDateFormat(code: string): boolean {
  return parseFormat(code).sections[0]?.kind === 'date';
}

/** Whether it shows a day, month or year, not just a time. */
export function isCalendarFormat(code: string): boolean {
  const [section] = parseFormat(code).sections;
  return section?.kind === 'date' && showsCalendar(section.tokens);
}

const namedColors: Readonly<Record<string, string>> = {
  black: '#000000',
  blue: '#0000FF',
  cyan: '#00FFFF',
  green: '#00FF00',
  magenta: '#FF00FF',
  red: '#FF0000',
  white: '#FFFFFF',
  yellow: '#FFFF00',
};

/** The color that the format gives this number; `paletteColor` knows the colors that codes count from 1 to 56. */
export function numberFormatColor(
  code: string,
  value: number,
  paletteColor: (index: number) => string | undefined,
): string | undefined {
  const color = chooseSection(parseFormat(code), value)?.section.color;
  if (color === undefined) return undefined;
  return namedColors[color] ?? paletteColor(Number(/\d+/.exec(color)?.[0]) + 7);
}
