// Number formats as people choose them: a kind, decimals, a currency, and how negative numbers look.
import { accountingCode, type RegionalMoney } from '#formats/locale/regional-money.ts';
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

/** Formats that are chosen from a list. */
export const listed: Readonly<Partial<Record<NumberCategory, readonly string[]>>> = {
  date: [
    'm/d/yyyy',
    '[$-F800]dddd, mmmm dd, yyyy',
    'yyyy-mm-dd',
    'd-mmm',
    'd-mmm-yy',
    'mmm-yy',
    'mmmm yyyy',
    'mmmm d, yyyy',
    'd/m/yyyy',
    'dd.mm.yyyy',
    'm/d/yyyy h:mm',
  ],
  time: ['h:mm:ss AM/PM', 'h:mm AM/PM', 'h:mm', 'h:mm:ss', '[h]:mm:ss', 'mm:ss.0', 'm/d/yyyy h:mm'],
  fraction: ['# ?/?', '# ??/??', '# ???/???', '# ?/2', '# ?/4', '# ?/8', '# ??/16', '# ?/10', '# ??/100'],
};

const zeros = (decimals: number) => (decimals > 0 ? `.${'0'.repeat(decimals)}` : '');

/** The code that a choice stands for; `before` where the kind leaves it to a list or to the person. */
export function codeOf(
  { category, decimals, thousands, symbol, negative }: NumberChoice,
  before: string,
  money: RegionalMoney,
): string {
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
      const codes = listed[category]!;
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
export function choiceOf(code: string, money: RegionalMoney): NumberChoice {
  if (code === 'General') return firstChoice;
  if (code === '@') return { ...firstChoice, category: 'text' };
  const list = (Object.keys(listed) as NumberCategory[]).find(each => listed[each]!.includes(code));
  if (list) return { ...firstChoice, category: list };
  const decimals = /\.(0+)/.exec(code)?.[1].length ?? 0;
  const thousands = code.includes('#,##0');
  for (const [category] of categories) {
    if (category === 'custom' || listed[category]) continue;
    for (const [symbol] of symbolsFor(money)) {
      for (const negative of negatives.keys()) {
        const choice = { category, decimals, thousands, symbol, negative };
        const chosen = codeOf(choice, code, money);
        if (chosen === code || canonicalNumberFormat(chosen).code === code) return choice;
      }
    }
  }
  return { ...firstChoice, category: 'custom' };
}
