// Rounding as worksheet functions do it, and the size of array results.
import { decimalDigits } from '#formats/number-format/digits.ts';
import { ERR } from './errors.ts';

/** Rounds half away from zero, judged by the number's 15 digits: 2.675 to two places is 2.68. */
export function roundHalfAway(value: number, decimals: number): number {
  if (!Number.isFinite(value) || value === 0) return value;
  const places = Math.min(Math.max(Math.trunc(decimals), -400), 400);
  const { digits, power } = decimalDigits(Math.abs(value));
  const keep = power + 1 + places;
  const sign = value < 0 ? '-' : '';
  if (keep >= 15) return Number(`${sign}0.${digits}E${power + 1}`);
  if (keep < 0) return 0;
  const up = digits[keep] >= '5' ? 1 : 0;
  const kept = Number(digits.slice(0, keep)) + up;
  return kept === 0 ? 0 : Number(`${sign}${kept}E${power + 1 - keep}`);
}

/** The number as its 15 significant digits tell it: without the noise of binary fractions. */
export function fifteenDigits(value: number): number {
  return Number.isInteger(value) && Math.abs(value) < 1e15 ? value : roundHalfAway(value, 400);
}

/** Whether two numbers are the same in the 15 digits that people see. */
export function sameNumber(one: number, other: number): boolean {
  if (one === other) return true;
  return Math.abs(one - other) <= Math.abs(one) * 1e-14 && fifteenDigits(one) === fifteenDigits(other);
}

/** The whole numbers of rows and columns that an array result may have; throws the error for others. */
export function checkSize(rows: number, columns: number): readonly [number, number] {
  if (!Number.isFinite(rows) || !Number.isFinite(columns) || rows < 1 || columns < 1) throw ERR.value;
  const [height, width] = [Math.trunc(rows), Math.trunc(columns)];
  if (height > 1_048_576 || width > 16_384 || height * width > 10_000_000) throw ERR.num;
  return [height, width];
}
