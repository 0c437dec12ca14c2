// What the date and time fields of slides show, in the language of their text.
import { regionalDate } from '#formats/locale/regional-dates.ts';

type Format = Intl.DateTimeFormatOptions;

const day: Format = { year: 'numeric', month: 'numeric', day: 'numeric' };
const time: Format = { hour: 'numeric', minute: '2-digit' };

/** By the number behind `datetime`; the plain field shows the short date. */
const formats: Readonly<Record<string, Format>> = {
  1: day,
  2: { weekday: 'long', year: 'numeric', month: 'long', day: 'numeric' },
  3: { year: 'numeric', month: 'long', day: 'numeric' },
  4: { year: 'numeric', month: 'long', day: 'numeric' },
  5: { year: '2-digit', month: 'short', day: '2-digit' },
  6: { year: '2-digit', month: 'long' },
  7: { year: '2-digit', month: 'short' },
  8: { ...day, ...time },
  9: { ...day, ...time, second: '2-digit' },
  10: { ...time, hourCycle: 'h23' },
  11: { ...time, second: '2-digit', hourCycle: 'h23' },
  12: { ...time, hourCycle: 'h12' },
  13: { ...time, second: '2-digit', hourCycle: 'h12' },
};

/** What a field's type may be, in the order in which people choose. */
export const dateFieldTypes: readonly string[] = Object.keys(formats).map(number => `datetime${number}`);

export interface DateFieldChoice {
  readonly value: string;
  readonly label: string;
}

/** Each type as it shows on this date, with `own` among them; languages that write two alike have one of them. */
export function dateFieldChoices(
  language: string | undefined,
  date: Date,
  own: string = dateFieldTypes[0]!,
): readonly DateFieldChoice[] {
  const types = dateFieldTypes.includes(own) ? dateFieldTypes : [own, ...dateFieldTypes];
  const choices = types.map(value => ({ value, label: dateFieldText(value, language, date) }));
  const shown = Map.groupBy(choices, ({ label }) => label);
  return [...shown.values()].map(alike => alike.find(({ value }) => value === own) ?? alike[0]!);
}

export const isDateField = (type: string | undefined): boolean =>
  type?.toLowerCase().startsWith('datetime') === true;

/** A language tag that nobody knows is read as British English. */
export function dateFieldText(type: string, language: string | undefined, date: Date): string {
  const format = formats[type.slice('datetime'.length)] ?? day;
  try {
    const locale = regional(type, language);
    return new Intl.DateTimeFormat(locale, {
      ...format,
      ...(format.month === 'numeric' && digitsIn(locale)),
    }).format(date);
  } catch {
    return new Intl.DateTimeFormat('en-GB', format).format(date);
  }
}

/** Many regions write the short date with two digits each: 01.04.2026. */
const digitsIn = (locale = new Intl.DateTimeFormat().resolvedOptions().locale): Format =>
  /\bdd\b/.test(regionalDate(locale).date) ? { day: '2-digit', month: '2-digit' } : {};

/** One kind of field writes the date as the region does, whatever language the text is in. */
function regional(type: string, language: string | undefined): string | undefined {
  const region = language && new Intl.Locale(language).region;
  if (type !== 'datetimefigureout' || !region) return language;
  return `${new Intl.Locale(`und-${region}`).maximize().language}-${region}`;
}
