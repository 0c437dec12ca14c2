// Numbers as people type them: signs, currency, thousands separators, percent, exponents, fractions.
import { type Punctuation, plainPunctuation } from '#formats/locale/punctuation.ts';

/** What a typed text stands for, and the format that it implies; none means General. */
export interface TypedNumber {
  readonly value: number;
  readonly format?: string;
}

/** A complete decimal number, or nothing. */
export function strictNumber(text: string): number | undefined {
  if (!/^[+-]?(?:\d+\.?\d*|\.\d+)(?:e[+-]?\d+)?$/i.test(text)) return undefined;
  const value = Number(text);
  return Number.isFinite(value) ? value : undefined;
}

/**
 * A typed number keeps 15 significant digits; the later ones become zeros without rounding, as everywhere in
 * spreadsheets.
 */
function enteredNumber(text: string): number {
  const found = /^([+-]?)(\d*)\.?(\d*)((?:e[+-]?\d+)?)$/i.exec(text);
  if (!found) return Number(text);
  const [, sign, whole, fraction, exponent] = found;
  const digits = whole + fraction;
  const first = digits.search(/[1-9]/);
  if (first < 0 || digits.length - first <= 15) return Number(text);
  const kept = digits.slice(0, first + 15).padEnd(digits.length, '0');
  return Number(`${sign}${kept.slice(0, whole.length)}.${kept.slice(whole.length)}${exponent}`);
}

const currencies = /^(?:[$€£¥]|US\$)\s*|\s*[€£]$/;
const ownCurrencies = new Map<string | undefined, RegExp>([[undefined, currencies]]);

/** The signs of money that people everywhere type, and the region's own. */
function currenciesWith(own: string | undefined): RegExp {
  let found = ownCurrencies.get(own);
  if (!found) {
    const sign = own!.replace('$', '\\$');
    found = new RegExp(`^${sign}\\s*|\\s*${sign}$|${currencies.source}`);
    ownCurrencies.set(own, found);
  }
  return found;
}

/** A plain number with what may stand around it, such as the region's sign of money; nothing for other text. */
export function parsePlain(
  text: string,
  punctuation: Punctuation = plainPunctuation,
  ownCurrency?: string,
): TypedNumber | undefined {
  let rest = text.trim();
  let negative = false;
  const takeSign = () => {
    const sign = /^([+-])\s*/.exec(rest);
    if (!sign) return false;
    negative = sign[1] === '-';
    rest = rest.slice(sign[0].length);
    return true;
  };
  const signed = takeSign();
  const money = currenciesWith(ownCurrency);
  const currency = money.exec(rest)?.[0].trim();
  const isBehind = currency !== undefined && !rest.startsWith(currency);
  if (currency) {
    rest = rest.replace(money, '');
    if (!signed && rest.startsWith('-')) takeSign();
  }
  const percent = !currency && /\s*%$/.test(rest);
  if (percent) rest = rest.replace(/\s*%$/, '');
  const number = withoutGroups(rest, punctuation);
  if (!number || !/^[\d.]/.test(number.text)) return undefined;
  const plain = strictNumber(number.text);
  if (plain === undefined) return undefined;
  const size = enteredNumber(number.text) / (percent ? 100 : 1);
  const places = number.text.includes('.');
  return {
    value: negative ? -size : size,
    format: impliedFormat(number, places, percent, currency, isBehind),
  };
}

/** Languages that group with a no-break space are typed with a plain one; Swiss apostrophes are straight or curved. */
function typedGroup(group: string): string | RegExp {
  if (/\s/.test(group)) return /\s/;
  return /['’]/.test(group) ? /['’]/ : group;
}

interface Ungrouped {
  readonly text: string;
  readonly grouped: boolean;
}

/** The number with a point and without groups; nothing when the groups aren't of three digits. */
function withoutGroups(text: string, { decimal, group }: Punctuation): Ungrouped | undefined {
  // Where a comma parts the decimals, a point has no place in a number, unless it parts the groups.
  if (decimal !== '.' && group !== '.' && text.includes('.')) return undefined;
  const [whole, ...fractions] = text.split(decimal);
  if (fractions.length > 1) return undefined;
  const separator = typedGroup(group);
  const groups = whole.split(separator);
  const fits = groups.every((each, index) =>
    index === 0 ? each.length >= 1 && each.length <= 3 : /^\d{3}/.test(each) && /^\d{3}(?:e|$)/i.test(each),
  );
  if (groups.length > 1 && !fits) return undefined;
  const joined = groups.join('');
  return { text: fractions.length ? `${joined}.${fractions[0]}` : joined, grouped: groups.length > 1 };
}

function impliedFormat(
  { text, grouped }: Ungrouped,
  places: boolean,
  percent: boolean,
  currency: string | undefined,
  isBehind: boolean,
): string | undefined {
  if (currency) {
    const number = places ? '#,##0.00' : '#,##0';
    if (isBehind) return `${number} "${currency}"`;
    const space = /\p{L}$/u.test(currency) ? ' ' : '';
    return currency === '$' ? `"$"${number}` : `[$${currency}]${space}${number}`;
  }
  if (percent) return places ? '0.00%' : '0%';
  if (/e/i.test(text)) return '0.00E+00';
  if (grouped) return places ? '#,##0.00' : '#,##0';
  return undefined;
}

/** A whole number, a space and a fraction: "1 1/2". Its format has as many digits as the denominator. */
export function parseFraction(text: string): TypedNumber | undefined {
  const found = /^(-?)\s*(\d+)\s+(\d+)\s*\/\s*(\d+)$/.exec(text.trim());
  if (!found || Number(found[4]) === 0) return undefined;
  const size = Number(found[2]) + Number(found[3]) / Number(found[4]);
  const places = '?'.repeat(Math.min(found[4].length, 3));
  return { value: found[1] ? -size : size, format: `# ${places}/${places}` };
}
