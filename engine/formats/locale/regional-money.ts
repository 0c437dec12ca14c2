// How a region writes amounts of money: its sign, and its own codes for the built-in formats that are about money.
import { builtInFormatCode } from './built-in-formats.ts';
import { currencySign } from './currencies.ts';

export interface RegionalMoney {
  readonly sign: string | undefined;
  /** What a code has around the number of an amount: dollars where the region's money isn't known. */
  readonly before: string;
  readonly behind: string;
  /** By the form of the en-US code (`formOf`): the region's code for it, and the id of a built-in format. */
  readonly formats: ReadonlyMap<string, { readonly id?: number; readonly code: string }>;
}

/** Codes that differ in escapes alone have the same form. */
export const formOf = (code: string): string => code.replaceAll('\\', '');

const moneyByLocale = new Map<string, RegionalMoney>();

export function regionalMoney(locale: string): RegionalMoney {
  let money = moneyByLocale.get(locale);
  if (!money) moneyByLocale.set(locale, (money = moneyOf(locale)));
  return money;
}

function moneyOf(locale: string): RegionalMoney {
  const sign = currencySign(locale);
  const formats = new Map<string, { id?: number; code: string }>();
  const { before, behind } = around(sign ?? '$', locale);
  if (sign !== undefined) {
    for (const number of ['#,##0', '#,##0.00']) {
      formats.set(`"$"${number}`, { code: `${before}${number}${behind}` });
    }
    for (const [id, code] of codesWith(sign, locale))
      formats.set(formOf(builtInFormatCode(id)!), { id, code });
  }
  return { sign, before, behind, formats };
}

function codesWith(sign: string, locale: string): readonly (readonly [id: number, code: string])[] {
  if (new Intl.Locale(locale).maximize().region === 'US') {
    return [5, 6, 7, 8, 42, 44].map(id => [id, builtInFormatCode(id)!]);
  }
  const { before, behind } = around(sign, locale);
  const plain = (number: string, negative: string) => {
    const amount = `${before}${number}${behind}`;
    return `${amount};${negative}\\-${amount}`;
  };
  const accounting = (number: string, none: string) => accountingCode({ before, behind }, number, none);
  return [
    [5, plain('#,##0', '')],
    [6, plain('#,##0', '[Red]')],
    [7, plain('#,##0.00', '')],
    [8, plain('#,##0.00', '[Red]')],
    [42, accounting('#,##0', '"-"')],
    [44, accounting('#,##0.00', '"-"??')],
  ];
}

/** Amounts one below the other, their signs and points in line; `none` stands for zero. */
export function accountingCode(
  { before, behind }: Pick<RegionalMoney, 'before' | 'behind'>,
  number: string,
  none: string,
): string {
  const amount = (digits: string) => `${before}* ${digits}${behind}_-`;
  return `_-${amount(number)};\\-${amount(number)};_-${amount(none)};_-@_-`;
}

/** The sign stands before or behind the number, in some regions apart from it. */
function around(sign: string, locale: string): { readonly before: string; readonly behind: string } {
  const parts = new Intl.NumberFormat(locale, { style: 'currency', currency: 'EUR' }).formatToParts(1);
  const space = parts.some(({ type, value }) => type === 'literal' && /\s/.test(value)) ? '\\ ' : '';
  const place = (type: string) => parts.findIndex(part => part.type === type);
  return place('currency') < place('integer')
    ? { before: `"${sign}"${space}`, behind: '' }
    : { before: '', behind: `${space}"${sign}"` };
}
