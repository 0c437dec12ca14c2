// Numbers and dates as people type them.
import { usualNumbers } from './number-marks.ts';

/** With signs of currencies and thousands; one in parentheses is negative. */
export function typedNumber(text: string, decimal?: string): number | undefined {
  const plain = usualNumbers(text, decimal).replace(/[$€£¥%\s,]/gu, '');
  const [, inside] = /^\((.*)\)$/.exec(plain) ?? [];
  const digits = inside ?? plain;
  if (!/^[-+]?(?:\d+\.?\d*|\.\d+)(?:e[-+]?\d+)?$/i.test(digits)) return undefined;
  const value = Number(digits) * (inside === undefined ? 1 : -1);
  return Number.isFinite(value) ? value : undefined;
}

const MONTHS = 'jan feb mar apr may jun jul aug sep oct nov dec'.split(' ');

/**
 * The day comes first where the field's format has it so, and before a point: 10.03.2020 is a day in March in every region.
 * Months have English names, and those of the language.
 */
export function typedDate(text: string, format = '', language = ''): Date | undefined {
  const typed = text.trim();
  const iso = /^(\d{4})-(\d{1,2})-(\d{1,2})$/.exec(typed);
  if (iso) return dateOf(iso[1]!, Number(iso[2]), iso[3]!);
  const numbers = /^(\d{1,2})([./-])(\d{1,2})[./-](\d{4}|\d\d)$/.exec(typed);
  if (numbers) {
    const [, one, sign, other, year] = numbers;
    const [day, month] = [format.indexOf('d'), format.indexOf('M')];
    const asDayFirst = () => dateOf(year!, Number(other), one!);
    if (day >= 0 && month > day) return asDayFirst();
    const hasPoints = sign === '.' && !/M\.d/.test(format);
    return (hasPoints ? asDayFirst() : undefined) ?? dateOf(year!, Number(one), other!);
  }
  const dayFirst = /^(\d{1,2})\.?\s+(\p{L}{3,})\.?,?\s+(\d{4}|\d\d)$/u.exec(typed);
  if (dayFirst) return dateOf(dayFirst[3]!, monthOf(dayFirst[2]!, language), dayFirst[1]!);
  const monthFirst = /^(\p{L}{3,})\.?\s+(\d{1,2}),?\s+(\d{4}|\d\d)$/u.exec(typed);
  return monthFirst ? dateOf(monthFirst[3]!, monthOf(monthFirst[1]!, language), monthFirst[2]!) : undefined;
}

const monthOf = (name: string, language: string): number =>
  MONTHS.indexOf(name.slice(0, 3).toLowerCase()) + 1 || monthsIn(language)(name.toLowerCase()) + 1;

const monthsByLanguage = new Map<string, readonly string[]>();

/** Finds a month by its name in a language, or by so much of it as no other one has. */
function monthsIn(language: string): (name: string) => number {
  let months = monthsByLanguage.get(language);
  if (!months) monthsByLanguage.set(language, (months = monthNames(language)));
  return name => {
    const found = months.filter(month => month.startsWith(name));
    return found.length === 1 ? months.indexOf(found[0]!) : -1;
  };
}

function monthNames(language: string): readonly string[] {
  try {
    const { format } = new Intl.DateTimeFormat(language, { month: 'long' });
    return language === '' ? [] : MONTHS.map((_, at) => format(new Date(2021, at, 15)).toLowerCase());
  } catch {
    return [];
  }
}

function dateOf(typedYear: string, month: number, typedDay: string): Date | undefined {
  const [short, day] = [Number(typedYear), Number(typedDay)];
  const year = typedYear.length > 2 ? short : short + (short < 30 ? 2000 : 1900);
  const date = new Date(2000, 0, 1);
  date.setFullYear(year, month - 1, day);
  const isReal = date.getFullYear() === year && date.getMonth() === month - 1 && date.getDate() === day;
  return isReal ? date : undefined;
}
