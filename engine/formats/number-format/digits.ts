// The decimal digits that a number shows: 15 of them, rounded as spreadsheets do, and cut to a number of places.

/** `digits[0]` counts 10 to the power of `power`. */
export interface Digits {
  readonly digits: string;
  readonly power: number;
}

const fifteenZeros = '0'.repeat(15);

/** The 15 significant digits of a positive number; an exact tie behind them is rounded toward zero. */
export function decimalDigits(value: number): Digits {
  if (!(value > 0) || value === Number.POSITIVE_INFINITY) return { digits: fifteenZeros, power: 0 };
  const sixteen = value.toExponential(15);
  const last = sixteen.charCodeAt(16) - 48;
  const cut = sixteen[0] + sixteen.slice(2, 16);
  const power = Number(sixteen.slice(18));
  if (last < 5) return { digits: cut, power };
  if (last === 5 && /^0*$/.test(value.toExponential(100).slice(17, 102))) return { digits: cut, power };
  const fifteen = last === 5 ? value.toExponential(14) : undefined;
  if (fifteen) return { digits: fifteen[0] + fifteen.slice(2, 16), power: Number(fifteen.slice(17)) };
  return plusOne(cut, power);
}

function plusOne(digits: string, power: number): Digits {
  const sum = String(Number(digits) + 1);
  return sum.length > digits.length
    ? { digits: sum.slice(0, -1), power: power + 1 }
    : { digits: sum.padStart(digits.length, '0'), power };
}

export interface FixedDigits {
  /** Empty for less than one. */
  readonly whole: string;
  readonly fraction: string;
}

const mostDecimals = 400;

/** The number cut to that many places after the point, rounded half away from zero. */
export function fixedFromDigits({ digits, power }: Digits, decimals: number): FixedDigits {
  const places = Math.min(decimals, mostDecimals);
  const rounded = keepDigits(digits, power + places + 1).replace(/^0+/, '');
  const padding = '0'.repeat(decimals - places);
  if (rounded.length <= places) return { whole: '', fraction: rounded.padStart(places, '0') + padding };
  const point = rounded.length - places;
  return { whole: rounded.slice(0, point), fraction: rounded.slice(point) + padding };
}

function keepDigits(digits: string, keep: number): string {
  if (keep < 0) return '';
  if (keep >= digits.length) return digits.padEnd(keep, '0');
  const up = digits[keep] >= '5';
  const kept = digits.slice(0, keep);
  if (!up) return kept;
  return kept === '' ? '1' : String(Number(kept) + 1).padStart(keep, '0');
}
