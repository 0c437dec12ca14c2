// The order of all values: what `=` and `<`, look-ups and sorting go by.
import type { Scalar } from './arr.ts';
import { errorNumber, FormulaError } from './errors.ts';
import { sameNumber } from './rounding.ts';

const collator = new Intl.Collator('en', { sensitivity: 'accent' });

/** Negative, zero or positive; the case of letters doesn't count. */
export function compareText(one: string, other: string): number {
  if (one === other) return 0;
  if (one.length === other.length && one.toLowerCase() === other.toLowerCase()) return 0;
  return collator.compare(one, other) || (one.toLowerCase() < other.toLowerCase() ? -1 : 1);
}

const isPrintable = (code: number) => code >= 32 && code < 127;
const inSmall = (code: number) => (code >= 65 && code <= 90 ? code + 32 : code);

/** Whether `compareText` gives 0, told by the first letters that differ wherever the alphabet allows it. */
function isSameText(one: string, other: string): boolean {
  if (one === other) return true;
  const shorter = Math.min(one.length, other.length);
  for (let at = 0; at < shorter; at++) {
    const [a, b] = [one.charCodeAt(at), other.charCodeAt(at)];
    if (!isPrintable(a) || !isPrintable(b)) return compareText(one, other) === 0;
    if (a !== b && inSmall(a) !== inSmall(b)) return false;
  }
  return one.length === other.length || compareText(one, other) === 0;
}

/** Whether `compare` gives 0. */
export function isEqual(one: Scalar, other: Scalar): boolean {
  if (typeof one === 'string' && typeof other === 'string') return isSameText(one, other);
  return compare(one, other) === 0;
}

/** Numbers that people see as the same are equal: 1.1+2.2 is 3.3, whatever is left of it in binary fractions. */
export function compareNumbers(one: number, other: number): number {
  return sameNumber(one, other) ? 0 : one - other;
}

/** Numbers come before texts, texts before truth values, these before errors. */
function kindOf(value: Scalar): number {
  if (typeof value === 'number') return 0;
  if (typeof value === 'string') return 1;
  return typeof value === 'boolean' ? 2 : 3;
}

/** Negative, zero or positive. An empty value is like 0, like the empty text and like FALSE. */
export function compare(one: Scalar, other: Scalar): number {
  if (typeof one === 'number' && typeof other === 'number') return compareNumbers(one, other);
  if (one === null) return other === null ? 0 : -compare(other, null);
  if (other === null) {
    const empty = typeof one === 'number' ? 0 : typeof one === 'string' ? '' : false;
    return one instanceof FormulaError ? 1 : compare(one, empty);
  }
  const kinds = kindOf(one) - kindOf(other);
  if (kinds !== 0) return kinds;
  if (typeof one === 'string') return compareText(one, other as string);
  if (one instanceof FormulaError) return errorNumber(one) - errorNumber(other as FormulaError);
  return Number(one) - Number(other);
}
