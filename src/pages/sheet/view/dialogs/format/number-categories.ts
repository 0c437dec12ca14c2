// Number formats as people choose them: a kind, decimals, a currency, and how negative numbers look.
import { regionalDate } from '#formats/locale/regional-dates.ts';
import { accountingCode, type RegionalMoney, regionalMoney } from '#formats/locale/regional-money.ts';
import { canonicalNumberFormat } from '#formats/number-format/stored-code.ts';
import { accountingFormat } from '#pages/sheet/view/dialogs/number-formats.ts';
import { tr } from '#types/tr.ts';

export type NumberCategory =
  | 'general'
  | 'number'
  | 'currency'
  | 'accounting'
  | 'date'
  | 'time'
  | 'percentage'
  | 'fraction'
  | 'scientific'
  | 'text'
  | 'custom';

export interface NumberChoice {
  readonly category: NumberCategory;
  readonly decimals: number;
  readonly thousands: boolean;
  readonly symbol: string;
  /** A place in `negatives`. */
  readonly negative: number;
}

export const categories: readonly (readonly [NumberCategory, string])[] = [
  ['general', tr('General')],
  ['number', tr('Number')],
  ['currency', tr('Currency')],
  ['accounting', tr('Accounting')],
  ['date', tr('Date')],
  ['time', tr('Time')],
  ['percentage', tr('Percentage')],
  ['fraction', tr('Fraction')],
  ['scientific', tr('Scientific')],
  ['text', tr('Text')],
  ['custom', tr('Custom')],
];

/** Stands for the money of the person's region, which may have its sign behind the number. */
const ownMoney = '$';

/** As they stand in a format's code, before the number. */
const otherMoney: readonly (readonly [code: string, sign: string])[] = [
  ['"$"', '$'],
  ['[$€-2] ', '€'],
  ['[$£-809]', '£'],
  ['[$¥-411]', '¥'],
  ['[$CHF] ', 'CHF'],
  ['[$kr] ', 'kr'],
  ['[$₹] ', '₹'],
];

/** The region's own money comes first; where another form has the same sign, it shows its place. */
export function symbolsFor({ sign = '$' }: RegionalMoney): readonly (readonly [string, string])[] {
  const others = otherMoney
    .filter(([code]) => code !== `"${sign}"`)
    .map(([code, other]) => [code, other === sign ? `${other} 1` : other] as const);
  return [['', tr('None')], [ownMoney, sign], ...others];
}

/** What stands behind a plain number for negative ones; `N` is the number. */
const negativeForms = ['', ';[Red]N', '_);(N)', '_);[Red](N)'] as const;
export const negatives = ['-1234.10', '1234.10', '(1234.10)', '(1234.10)'] as const;

const fractions = [
  '# ?/?',
  '# ??/??',
  '# ???/???',
  '# ?/2',
  '# ?/4',
  '# ?/8',
  '# ??/16',
  '# ?/10',
  '# ??/100',
];
const times = ['h:mm', 'h:mm:ss', '[h]:mm:ss', 'mm:ss.0', 'm/d/yyyy h:mm'];
const halfDays = ['h:mm:ss AM/PM', 'h:mm AM/PM'];
const anyDates = ['m/d/yyyy', '[$-F800]dddd, mmmm dd, yyyy', 'yyyy-mm-dd', 'd-mmm', 'd-mmm-yy', 'mmm-yy'];

/** Formats that are chosen from a list: those that the region writes come first. */
export function listedCodes(category: NumberCategory, locale: string): readonly string[] | undefined {
  return codesOf(category, locale)?.map(code => canonicalNumberFormat(code).code);
}

function codesOf(category: NumberCategory, locale: string): readonly string[] | undefined {
  const { order, separator } = regionalDate(locale);
  switch (category) {
    case 'fraction':
      return fractions;
    case 'time':
      return order === 'mdy' ? [...halfDays, ...times] : [...times, ...halfDays];
    case 'date':
      return [...anyDates, 'mmmm yyyy', ...numericDates(order, separator), 'm/d/yyyy h:mm'];
    default:
      return undefined;
  }
}

function numericDates(order: string, separator: string): readonly string[] {
  if (order === 'mdy') return ['mmmm d, yyyy', 'd/m/yyyy', 'dd.mm.yyyy'];
  const mark = separator === '/' ? '/' : `\\${separator[0]}`;
  if (order !== 'dmy') return [`yy${mark}mm${mark}dd`, `m${mark}d`];
  const isPoint = separator.startsWith('.');
  const [short, long] = isPoint ? [`d${mark}m${mark}`, 'd\\. mmmm yyyy'] : [`d${mark}m`, 'd mmmm yyyy'];
  return [long, `d${mark}m${mark}yyyy`, `dd${mark}mm${mark}yy`, short];
}

const zeros = (decimals: number) => (decimals > 0 ? `.${'0'.repeat(decimals)}` : '');

/** The code that a choice stands for; `before` where the kind leaves it to a list or to the person. */
export function codeOf(
  { category, decimals, thousands, symbol, negative }: NumberChoice,
  before: string,
  locale: string,
): string {
  const money = regionalMoney(locale);
  const isOwn = symbol === ownMoney;
  const signed = (number: string) => number + negativeForms[negative].replace('N', number);
  switch (category) {
    case 'general':
      return 'General';
    case 'text':
      return '@';
    case 'number':
      return signed(`${thousands ? '#,##0' : '0'}${zeros(decimals)}`);
    case 'currency':
      return signed(
        isOwn ? `${money.before}#,##0${zeros(decimals)}${money.behind}` : `${symbol}#,##0${zeros(decimals)}`,
      );
    case 'accounting':
      if (isOwn && money.before !== '"$"')
        return accountingCode(money, `#,##0${zeros(decimals)}`, `"-"${'?'.repeat(decimals)}`);
      return accountingFormat
        .replaceAll('$', () => (isOwn ? money.before : symbol.trim()))
        .replaceAll('0.00', `0${zeros(decimals)}`)
        .replace('??', '?'.repeat(decimals));
    case 'percentage':
      return `0${zeros(decimals)}%`;
    case 'scientific':
      return `0${zeros(decimals)}E+00`;
    case 'custom':
      return before;
    default: {
      const codes = listedCodes(category, locale)!;
      return codes.includes(before) ? before : codes[0];
    }
  }
}

export const firstChoice: NumberChoice = {
  category: 'general',
  decimals: 2,
  thousands: false,
  symbol: ownMoney,
  negative: 0,
};

/** The choice that gives the code; a code that nobody can choose is a custom one. */
export function choiceOf(code: string, locale: string): NumberChoice {
  if (code === 'General') return firstChoice;
  if (code === '@') return { ...firstChoice, category: 'text' };
  const list = categories.find(([each]) => listedCodes(each, locale)?.includes(code));
  if (list) return { ...firstChoice, category: list[0] };
  const decimals = /\.(0+)/.exec(code)?.[1].length ?? 0;
  const thousands = code.includes('#,##0');
  const money = regionalMoney(locale);
  for (const [category] of categories) {
    if (category === 'custom' || listedCodes(category, locale)) continue;
    for (const [symbol] of symbolsFor(money)) {
      for (const negative of negatives.keys()) {
        const choice = { category, decimals, thousands, symbol, negative };
        const chosen = codeOf(choice, code, locale);
        if (chosen === code || canonicalNumberFormat(chosen, money).code === code) return choice;
      }
    }
  }
  return { ...firstChoice, category: 'custom' };
}
