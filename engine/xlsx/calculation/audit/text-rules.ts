// Texts in cells that look as if a number or a date was meant.
import { dateNames } from '#formats/locale/date-names.ts';
import { punctuationOf } from '#formats/locale/punctuation.ts';
import { regionalDate } from '#formats/locale/regional-dates.ts';

interface Region {
  readonly number: RegExp;
  readonly date: RegExp;
  readonly dayFirst: boolean;
  /** The short names of months in English and in the region's language. */
  readonly months: ReadonlySet<string>;
}

const regionsByLocale = new Map<string, Region>();

/**
 * The number that the text is and nothing else, as it is typed in the region; one with a decimal point is a number
 * everywhere. Nothing for other texts.
 */
export function numberInText(text: string, locale: string): string | undefined {
  const trimmed = text.trim();
  if (/\d/.test(trimmed) && regionOf(locale).number.test(trimmed)) return trimmed;
  return /^[+-]?\d+\.\d+$/.test(trimmed) ? trimmed.replace('.', punctuationOf(locale).decimal) : undefined;
}

/** Whether the text is a date whose century somebody has to guess. */
export function hasShortYear(text: string, locale: string): boolean {
  const { date, dayFirst, months } = regionOf(locale);
  const trimmed = text.trim();
  const [, first, , second, year] = date.exec(trimmed) ?? [];
  if (first !== undefined) {
    const [day, month] = dayFirst ? [first, second] : [second, first];
    return isWithin(month, 12) && isWithin(day, 31) && year.length <= 2;
  }
  const named = /^(\d{1,2})([- ])([^\d\s/.-]+)\.?\2(\d{1,2})$/.exec(trimmed);
  return named !== null && isWithin(named[1], 31) && months.has(named[3].toLowerCase());
}

const isWithin = (digits: string, most: number) => Number(digits) >= 1 && Number(digits) <= most;

function regionOf(locale: string): Region {
  let region = regionsByLocale.get(locale);
  if (!region) regionsByLocale.set(locale, (region = readRegion(locale)));
  return region;
}

function readRegion(locale: string): Region {
  const { decimal, group } = punctuationOf(locale);
  // In some regions the space between groups isn't the one that keyboards have.
  const [point, between] = [`[${decimal}]`, /\s/.test(group) ? '\\s' : `[${group}]`];
  const whole = `(?:\\d+|\\d{1,3}(?:${between}\\d{3})+)`;
  const { separator, dayFirst } = regionalDate(locale);
  const names = ['en-US', locale].flatMap(tag => dateNames(tag).shortMonths);
  return {
    number: new RegExp(`^[+-]?(?:${whole}(?:${point}\\d*)?|${point}\\d+)(?:e[+-]?\\d+)?$`, 'i'),
    date: new RegExp(`^(\\d{1,2})([/${separator.trim()}-])(\\d{1,2})\\2(\\d+)$`),
    dayFirst,
    months: new Set(names.map(name => name.toLowerCase().replace(/\.$/, ''))),
  };
}
