// Writes the digits of a number into a section's places.
import { remembered } from '#core/lists/remembered.ts';
import type { Punctuation } from '#formats/locale/punctuation.ts';
import { decimalDigits, type FixedDigits, fixedFromDigits } from './digits.ts';
import { FIGURE_SPACE, FILL_MARKER } from './marks.ts';
import type { FormatToken } from './tokens.ts';

export interface Rendered {
  readonly text: string;
  /** What is shown is zero, so no minus sign belongs before it. */
  readonly zero: boolean;
}

/** Where the places of a section lie among its tokens. */
interface Layout {
  readonly whole: readonly number[];
  readonly fraction: readonly number[];
  readonly point: number;
  readonly exponent: number;
  readonly exponentDigits: readonly number[];
  readonly grouped: boolean;
  /** The power of ten by which percent signs and commas behind the digits scale the number. */
  readonly scale: number;
}

const layoutOf = remembered(findLayout);

function findLayout(tokens: readonly FormatToken[]): Layout {
  const digits = tokens.flatMap((token, index) => (token.type === 'digit' ? [index] : []));
  const marker = tokens.findIndex(token => token.type === 'exponent');
  const exponent = digits.some(index => index > marker) ? marker : -1;
  const end = exponent < 0 ? tokens.length : exponent;
  const mantissa = digits.filter(index => index < end);
  const found = tokens.findIndex(token => token.type === 'point');
  const point = found < end ? found : -1;
  const whole = mantissa.filter(index => point < 0 || index < point);
  const fraction = mantissa.filter(index => point >= 0 && index > point);
  const isComma = (index: number) => tokens[index]?.type === 'comma';
  const grouped = tokens.some(
    (_, index) => isComma(index) && index > (whole[0] ?? end) && index < (whole.at(-1) ?? 0),
  );
  const behind = (from: number | undefined) => {
    let count = 0;
    while (from !== undefined && isComma(from + count + 1)) count++;
    return count;
  };
  const thousands = behind(whole.at(-1)) + behind(fraction.at(-1));
  const percents = tokens.filter(token => token.type === 'percent').length;
  return {
    whole,
    fraction,
    point,
    exponent,
    exponentDigits: exponent < 0 ? [] : digits.filter(index => index > exponent),
    grouped,
    // Beside an exponent, percent signs and commas are only shown.
    scale: exponent < 0 ? percents * 2 - thousands * 3 : 0,
  };
}

/** The decimal places that the section shows, percent signs and scaling counted in; nothing without places. */
export function shownPlaces(tokens: readonly FormatToken[]): number | undefined {
  const layout = layoutOf(tokens);
  if (layout.exponent >= 0 || layout.whole.length + layout.fraction.length === 0) return undefined;
  return layout.fraction.length + layout.scale;
}

/** The text of a number that isn't negative. */
export function renderNumber(
  tokens: readonly FormatToken[],
  value: number,
  punctuation: Punctuation,
): Rendered {
  const layout = layoutOf(tokens);
  const { digits, power } = decimalDigits(value);
  const scaled = { digits, power: power + layout.scale };
  const texts = new Map<number, string>();
  let shown: FixedDigits;
  if (layout.exponent >= 0) {
    const step = Math.max(layout.whole.length, 1);
    let exponent = value === 0 ? 0 : Math.floor(scaled.power / step) * step;
    const mantissa = () =>
      fixedFromDigits({ digits, power: scaled.power - exponent }, layout.fraction.length);
    if (value !== 0 && mantissa().whole.length > step) exponent += step;
    shown = value === 0 ? fixedFromDigits(scaled, layout.fraction.length) : mantissa();
    const mark = tokens[layout.exponent].text;
    texts.set(layout.exponent, mark[0]);
    fillWhole(tokens, layout.exponentDigits, String(Math.abs(exponent)), '', texts);
    // The sign stands at the digits, whatever text is written between them and the letter.
    const [first] = layout.exponentDigits;
    const sign = exponent < 0 ? '-' : mark[1] === '+' ? '+' : '';
    texts.set(first, sign + texts.get(first));
  } else shown = fixedFromDigits(scaled, layout.fraction.length);
  const zero = shown.whole === '' && /^0*$/.test(shown.fraction);
  // A zero with an exponent fills all its places.
  const allZeros = zero && layout.exponent >= 0;
  const whole = allZeros ? '0'.repeat(layout.whole.length) : shown.whole;
  fillWhole(tokens, layout.whole, whole, layout.grouped ? punctuation.group : '', texts);
  fillFraction(tokens, layout.fraction, shown.fraction, texts);
  if (layout.point >= 0) {
    const before = layout.whole.length === 0 ? shown.whole : '';
    texts.set(layout.point, before + punctuation.decimal);
  }
  return { text: tokens.map((token, index) => texts.get(index) ?? literalText(token)).join(''), zero };
}

/** Deals the digits to the places from the right; the first place takes all that are left. */
export function fillWhole(
  tokens: readonly FormatToken[],
  places: readonly number[],
  whole: string,
  group: string,
  texts: Map<number, string>,
): void {
  const separator = (fromRight: number) => (fromRight > 0 && fromRight % 3 === 0 ? group : '');
  places.forEach((place, index) => {
    const fromRight = places.length - 1 - index;
    const at = whole.length - 1 - fromRight;
    if (at < 0) {
      const blank = tokens[place].text === '0' ? '0' : tokens[place].text === '?' ? FIGURE_SPACE : '';
      const gap = separator(fromRight);
      texts.set(place, blank && gap ? blank + (blank === '0' ? gap : ' ') : blank);
      return;
    }
    let text = '';
    for (let digit = index === 0 ? 0 : at; digit <= at; digit++) {
      text += whole[digit] + separator(whole.length - 1 - digit);
    }
    texts.set(place, text);
  });
}

function fillFraction(
  tokens: readonly FormatToken[],
  places: readonly number[],
  fraction: string,
  texts: Map<number, string>,
): void {
  const significant = fraction.replace(/0+$/, '').length;
  places.forEach((place, index) => {
    const mark = tokens[place].text;
    const blank = mark === '0' ? '0' : mark === '?' ? FIGURE_SPACE : '';
    texts.set(place, index < significant ? fraction[index] : blank);
  });
}

/** What a token shows where it has no special meaning. */
export function literalText(token: FormatToken): string {
  switch (token.type) {
    case 'comma':
    case 'text':
    case 'general':
      return '';
    case 'spacer':
      return ' ';
    case 'fill':
      return token.text && FILL_MARKER + token.text;
    default:
      return token.text;
  }
}
