// Numbers as the General format writes them.
import { type Digits, decimalDigits, type FixedDigits, fixedFromDigits } from './digits.ts';

/** How many characters General uses in a column that is wide enough. */
const generalWidth = 11;

/** The General text in at most that many characters; nothing when the number doesn't fit in any way. */
export function formatGeneralFit(value: number, width: number): string | undefined {
  if (!Number.isFinite(value)) return undefined;
  if (value === 0) return width >= 1 ? '0' : undefined;
  const sign = value < 0 ? '-' : '';
  const digits = decimalDigits(Math.abs(value));
  const fixed = fixedText(digits, width, sign);
  if (fixed !== undefined && digits.power >= -4) return fixed;
  const scientific = scientificText(digits, width, sign);
  if (scientific === undefined || fixed === undefined) return scientific ?? fixed;
  const error = (text: string) => Math.abs(Number(text) - value);
  return error(fixed) <= error(scientific) ? fixed : scientific;
}

/** The General text of a number in a column that is wide enough. */
export function generalText(value: number): string {
  const text = formatGeneralFit(Math.abs(value), generalWidth) ?? '########';
  return value < 0 ? `-${text}` : text;
}

function fixedText(digits: Digits, width: number, sign: string): string | undefined {
  const whole = sign.length + Math.max(digits.power, 0) + 1;
  if (whole > width) return undefined;
  for (let decimals = Math.max(width - whole - 1, 0); decimals >= 0; decimals--) {
    const shown = fixedFromDigits(digits, decimals);
    const text = plainText(shown);
    if (text === '0') return undefined;
    if (sign.length + text.length <= width) return sign + text;
    if (digits.power < -4) return undefined;
  }
  return undefined;
}

function plainText({ whole, fraction }: FixedDigits): string {
  const places = fraction.replace(/0+$/, '');
  return (whole || '0') + (places && `.${places}`);
}

function scientificText({ digits, power }: Digits, width: number, sign: string): string | undefined {
  for (let decimals = Math.min(width, 14); decimals >= 0; decimals--) {
    const shown = fixedFromDigits({ digits, power: 0 }, decimals);
    const carried = shown.whole.length > 1;
    const exponent = carried ? power + 1 : power;
    const mantissa = plainText(carried ? { whole: '1', fraction: '' } : shown);
    const text = `${sign}${mantissa}E${exponent < 0 ? '-' : '+'}${String(Math.abs(exponent)).padStart(2, '0')}`;
    if (text.length <= width) return text;
  }
  return undefined;
}

/**
 * A number as text in a formula, with all its 15 digits: what `&` joins, and how number literals are stored. The
 * decimal separator is a point.
 */
export function numberToText(value: number): string {
  if (value === 0 || !Number.isFinite(value)) return '0';
  const sign = value < 0 ? '-' : '';
  const { digits, power } = decimalDigits(Math.abs(value));
  const shown = digits.replace(/0+$/, '');
  const exponent = `E${power < 0 ? '-' : '+'}${String(Math.abs(power)).padStart(2, '0')}`;
  const scientific = `${sign}${shown[0]}${shown.length > 1 ? `.${shown.slice(1)}` : ''}${exponent}`;
  if (power > 14) return power < 20 && shown.length > power ? sign + shown : scientific;
  if (power >= 0) return sign + plainText(fixedFromDigits({ digits, power }, Math.max(14 - power, 0)));
  const small = `${sign}0.${'0'.repeat(-power - 1)}${shown}`;
  return power >= -4 || small.length <= 20 ? small : scientific;
}
